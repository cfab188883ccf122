/** A new comment never begins or ends inside a tag. */
import { Plugin, type ModelPosition } from 'ckeditor5';
import { isTagText } from '../tagging/tag.ts';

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
    const tagAt = ({ textNode }: ModelPosition) => (isTagText(textNode) ? textNode : undefined);
    const [first, last] = [tagAt(range.start), tagAt(range.end)];
    if (!first && !last) return;
    model.change((writer) => {
      const start = first ? writer.createPositionBefore(first) : range.start;
      writer.setSelection(writer.createRange(start, last ? writer.createPositionAfter(last) : range.end));
    });
  }
}
