/** Which sections are searched, and which matches stay as they are. */
import { trackedSet } from '@ember/reactive/collections';
import type { Match } from './find-text.ts';
import type { SearchedSection } from './search-frame.gts';

export class SearchChoice {
  private readonly skipped = trackedSet<string>();
  private readonly unticked = trackedSet<string>();

  /** Without a list, all sections are searched. */
  constructor(sections: readonly SearchedSection[], searchedIds: readonly string[] | undefined) {
    if (searchedIds) for (const { id } of sections) if (!searchedIds.includes(id)) this.skipped.add(id);
  }

  get isAnySkipped(): boolean {
    return this.skipped.size > 0;
  }
  isSearched = ({ id }: SearchedSection): boolean => !this.skipped.has(id);
  setSearched = ({ id }: SearchedSection, isOn: boolean): void => void (isOn ? this.skipped.delete(id) : this.skipped.add(id));
  toggleAll = (sections: readonly SearchedSection[]): void => {
    if (this.skipped.size) this.skipped.clear();
    else for (const { id } of sections) this.skipped.add(id);
  };

  isTicked = (match: Match): boolean => !this.unticked.has(keyOf(match));
  setTicked = (matches: readonly Match[], isOn: boolean): void => {
    for (const match of matches) this.unticked[isOn ? 'delete' : 'add'](keyOf(match));
  };
  tickAll(): void {
    this.unticked.clear();
  }
}

/** Matches are found anew at every change of a text: a tick belongs to the place. */
const blockIds = new WeakMap<object, string>();
function keyOf({ block, start }: Match): string {
  if (!blockIds.has(block)) blockIds.set(block, crypto.randomUUID());
  return `${blockIds.get(block)}:${start}`;
}
