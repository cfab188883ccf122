/** Keeps the content one paragraph, whatever is typed, pasted or loaded. */
import { Plugin, type ModelElement, type ModelWriter } from 'ckeditor5';

export class SingleParagraph extends Plugin {
  static get pluginName() {
    return 'SingleParagraph' as const;
  }

  init(): void {
    const { commands, model } = this.editor;
    // a break that goes at once would still be an undo step and a tracked change
    commands.get('enter')!.forceDisabled('SingleParagraph');
    model.document.registerPostFixer((writer) => this.joinBlocks(writer));
  }

  private joinBlocks(writer: ModelWriter): boolean {
    const root = this.editor.model.document.getRoot()!;
    const first = root.getChild(0) as ModelElement | null;
    if (!first || (root.childCount === 1 && first.name === 'paragraph')) return false;
    while (root.childCount > 1) {
      // the last word of a line must not run into the first of the next
      if (!first.isEmpty && !(first.nextSibling as ModelElement).isEmpty) writer.appendText(' ', first);
      writer.merge(writer.createPositionAfter(first));
    }
    if (first.name !== 'paragraph') writer.rename(first, 'paragraph');
    return true;
  }
}
