/** A new comment never begins or ends inside a tag. */
import { Plugin, type ModelNode } from 'ckeditor5';
import { isTagText, Tag } from '../tagging/tag.ts';

export class TagProtection extends Plugin {
  static get pluginName() {
    return 'TagProtection' as const;
  }

  afterInit(): void {
    const command = this.editor.commands.get('addCommentThread');
    if (command) this.listenTo(command, 'execute', () => this.widenSelection(), { priority: 'high' });
  }

  private widenSelection(): void {
    const { model } = this.editor;
    const range = model.document.selection.getFirstRange();
    if (!range || range.isCollapsed) return;
    // a tag with subscripts or other formats has several text nodes
    const tagOf = (node: ModelNode | null) => (isTagText(node) ? new Tag(node).createRange(model) : undefined);
    const start = tagOf(range.start.textNode ?? range.start.nodeAfter)?.start ?? range.start;
    const end = tagOf(range.end.textNode ?? range.end.nodeBefore)?.end ?? range.end;
    const widened = model.createRange(start, end);
    if (!widened.isEqual(range)) model.change((writer) => writer.setSelection(widened));
  }
}
