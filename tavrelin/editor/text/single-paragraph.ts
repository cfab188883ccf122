/** Keeps the content one paragraph, whatever is typed, pasted or loaded. */
import { Plugin, type ModelElement, type ModelWriter } from 'ckeditor5';

export class SingleParagraph extends Plugin {
  static get pluginName() {
    return 'SingleParagraph' as const;
  }

  init(): void {
    this.editor.model.document.registerPostFixer((writer) => this.joinBlocks(writer));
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
