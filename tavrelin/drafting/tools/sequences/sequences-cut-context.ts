/** Sequences on their way to another place in the list. All selected ones go together. */
import { ClickOrDragContext } from '../../../../tolvenic/click-or-drag.ts';
import type { Sequence } from '../../../document-services/references/sequence.ts';
import { numbersOf } from './sequence-names.ts';

export interface SequencePlace {
  /** Without it: the top. */
  readonly afterSequence?: Sequence | undefined;
}

export class SequencesCutContext extends ClickOrDragContext<Sequence, SequencePlace> {
  private readonly getSelectedWith: (sequence: Sequence) => readonly Sequence[];

  /** `getSelectedWith` selects the sequence if it is not, and gives all that are selected. */
  constructor(getSelectedWith: (sequence: Sequence) => readonly Sequence[]) {
    super('x-qv-sequence');
    this.getSelectedWith = getSelectedWith;
  }

  override updateSelectionBeforeCut(sequence: Sequence): void {
    this.setCutItems(this.getSelectedWith(sequence));
  }
  /** The last one first: each in turn is put right behind the same place. */
  override itemSortFn(one: Sequence, other: Sequence): number {
    return other.number - one.number;
  }
  override getDragData(): string {
    return JSON.stringify(this.cutItems.map(({ id }) => id));
  }
  override getDragImageText(): string {
    const { cutItems } = this;
    return `${cutItems.length === 1 ? 'Sequence' : 'Sequences'} ${numbersOf(cutItems)}`;
  }
  override isTargetEnabled(): boolean {
    return this.isInCutMode;
  }
}
