/** Moves clauses one level in or out. A list moves as a whole, by its first item. */
import { Command, type Editor, type ModelElement } from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE, CLAIM_PREAMBLE_ATTRIBUTE, claimLevels } from '../claim-editing.ts';
import { isListItem, levelOf, listFrom, setLevel, startsList } from './claim-blocks.ts';

export class ClaimIndentCommand extends Command {
  private readonly step: 1 | -1;

  constructor(editor: Editor, step: 1 | -1) {
    super(editor);
    this.step = step;
  }

  private get blocks(): ModelElement[] {
    return [...this.editor.model.document.selection.getSelectedBlocks()];
  }

  override refresh(): void {
    const [first] = this.blocks;
    this.isEnabled = !!first && this.nextLevel(first) !== undefined;
  }

  override execute(): void {
    this.editor.model.change((writer) => {
      for (const block of this.blocks) {
        const level = this.nextLevel(block);
        if (level === undefined) continue;
        for (const each of isListItem(block) ? listFrom(block) : [block]) setLevel(writer, each, level);
      }
    });
  }

  /** Undefined where the block cannot move. */
  private nextLevel(block: ModelElement): number | undefined {
    const canMove =
      this.editor.model.schema.checkAttribute(block, CLAIM_LEVEL_ATTRIBUTE) &&
      !block.hasAttribute(CLAIM_PREAMBLE_ATTRIBUTE) &&
      (!isListItem(block) || startsList(block)) &&
      !block.findAncestor('table');
    const level = levelOf(block) + this.step;
    return canMove && level >= 0 && level <= claimLevels.length ? level : undefined;
  }
}
