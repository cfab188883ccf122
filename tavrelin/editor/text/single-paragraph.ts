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
    // neighbours first: adding thousands of blocks to one, each after the other, takes minutes
    while (root.childCount > 1) {
      for (let at = 0; at < root.childCount - 1; at++) {
        const [block, next] = [root.getChild(at), root.getChild(at + 1)] as [ModelElement, ModelElement];
        // the last word of a line must not run into the first of the next
        if (!block.isEmpty && !next.isEmpty) writer.appendText(' ', block);
        writer.merge(writer.createPositionAfter(block));
      }
    }
    if (first.name !== 'paragraph') writer.rename(first, 'paragraph');
    return true;
  }
}
