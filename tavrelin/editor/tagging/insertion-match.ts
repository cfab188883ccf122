/** Entries of the insertions menu at the place where they were asked for. */
import type { Editor, ModelRange, ViewElement } from 'ckeditor5';
import type { InsertedPart } from '../editor-config.ts';
import type { MatchingAlternative } from '../taggable.ts';

interface InsertionMatchOptions<Inserted extends unknown[]> {
  readonly editor: Editor;
  /** The slash and what was typed behind it. */
  readonly range: ModelRange;
  readonly uiString: string;
  readonly dataString: string;
  readonly alternative?: MatchingAlternative;
  readonly onMatchApplied?: (...inserted: Inserted) => void;
}

export abstract class InsertionMatch<Inserted extends unknown[] = never> {
  abstract readonly matchType: 'label' | 'part';
  readonly editor: Editor;
  readonly range: ModelRange;
  readonly uiString: string;
  readonly dataString: string;
  readonly alternative: MatchingAlternative | undefined;
  readonly onMatchApplied: ((...inserted: Inserted) => void) | undefined;

  constructor({ editor, range, uiString, dataString, alternative, onMatchApplied }: InsertionMatchOptions<Inserted>) {
    this.editor = editor;
    this.range = range;
    this.uiString = uiString;
    this.dataString = dataString;
    this.alternative = alternative;
    this.onMatchApplied = onMatchApplied;
  }

  get html(): string {
    return this.uiString;
  }
  abstract apply(): void;
}

export class LabelInsertionMatch extends InsertionMatch<[label: ViewElement]> {
  override readonly matchType = 'label';

  override apply(): void {
    const { editor, dataString: name, range } = this;
    const label = editor.execute('insertLabel', { name, id: crypto.randomUUID() }, range);
    const view = editor.editing.mapper.toViewElement(label);
    if (view) this.onMatchApplied?.(view);
  }
}

export class PartInsertionMatch extends InsertionMatch<[range: ModelRange, part: InsertedPart]> {
  override readonly matchType = 'part';

  override apply(): void {
    const { range, newPart } = this.editor.execute('createAndInsertNewPart', { range: this.range });
    if (range && newPart) this.onMatchApplied?.(range, newPart);
  }
}
