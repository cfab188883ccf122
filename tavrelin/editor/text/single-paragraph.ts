/** Keeps the content one paragraph, whatever is typed, pasted or loaded. */
import { ClipboardPipeline, Plugin, type ClipboardContentInsertionEvent, type ModelElement, type ModelWriter } from 'ckeditor5';

export class SingleParagraph extends Plugin {
  static get pluginName() {
    return 'SingleParagraph' as const;
  }

  init(): void {
    const { commands, model, plugins } = this.editor;
    // a break that goes at once would still be an undo step and a tracked change
    commands.get('enter')!.forceDisabled('SingleParagraph');
    model.document.registerPostFixer((writer) => this.joinBlocks(writer));
    // the last word of a pasted line must not run into the first of the next
    const separate = (_event: unknown, { content }: ClipboardContentInsertionEvent['args'][0]) =>
      model.change((writer) => {
        for (const block of [...content.getChildren()].slice(0, -1))
          if (block.is('element') && model.schema.isBlock(block)) writer.appendText(' ', block);
      });
    this.listenTo<ClipboardContentInsertionEvent>(plugins.get(ClipboardPipeline), 'contentInsertion', separate, { priority: 'high' });
  }

  private joinBlocks(writer: ModelWriter): boolean {
    const root = this.editor.model.document.getRoot()!;
    const first = root.getChild(0) as ModelElement | null;
    if (!first || (root.childCount === 1 && first.name === 'paragraph')) return false;
    while (root.childCount > 1) writer.merge(writer.createPositionAfter(first));
    if (first.name !== 'paragraph') writer.rename(first, 'paragraph');
    return true;
  }
}
