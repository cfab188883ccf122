/** Which sections are searched, and which matches stay as they are. */
import { trackedMap, trackedSet } from '@ember/reactive/collections';
import type { Match } from './find-text.ts';
import type { SearchedSection } from './search-frame.gts';

export class SearchChoice {
  /** Those that the user, or the address of the page, has decided about. */
  private readonly decided = trackedMap<string, boolean>();
  private readonly isOnByDefault: boolean;
  private readonly unticked = trackedSet<string>();

  /** Without a list, all sections are searched. */
  constructor(searchedIds: readonly string[] | undefined) {
    this.isOnByDefault = !searchedIds;
    for (const id of searchedIds ?? []) this.decided.set(id, true);
  }

  isSearched = ({ id }: SearchedSection): boolean => this.decided.get(id) ?? this.isOnByDefault;
  isAllSearched = (sections: readonly SearchedSection[]): boolean => sections.every(this.isSearched);
  setSearched = ({ id }: SearchedSection, isOn: boolean): void => void this.decided.set(id, isOn);
  toggleAll = (sections: readonly SearchedSection[]): void => {
    const isOn = !this.isAllSearched(sections);
    for (const section of sections) this.setSearched(section, isOn);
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
