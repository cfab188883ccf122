/**
 * Counts the list items of a document in one pass, as Word does: lists with the same abstract definition count on,
 * until a list comes that has start numbers of its own.
 */

/** One level of a list, as it stands before a paragraph. */
export interface LevelCounter {
  readonly start: number;
  readonly count: number;
  /** Items of this level since it began; later ones follow after the first `count`. */
  readonly members: Element[];
  /** A higher level has begun anew. */
  readonly isRestarted: boolean;
  /** A deeper level was used first, which takes this level's first number. */
  readonly isImplied: boolean;
}

export interface ListItem {
  readonly paragraph: Element;
  readonly abstractId: string;
  readonly numId: string;
  readonly level: number;
  /** Levels with a start number in this `w:num`. */
  readonly overriddenLevels: readonly number[];
  getStart(level: number): number;
  /** 1-based level whose use begins the level anew; 0 when nothing does. */
  getRestart(level: number): number;
}

const LEVELS = [0, 1, 2, 3, 4, 5, 6, 7, 8];

interface ListState {
  counters: readonly (LevelCounter | undefined)[];
  readonly begun: Set<string>;
}

export class ListCounters {
  readonly #lists = new Map<string, ListState>();

  /** Gives the counters that the item's marker is made of. */
  add(item: ListItem): readonly (LevelCounter | undefined)[] {
    let list = this.#lists.get(item.abstractId);
    if (!list) this.#lists.set(item.abstractId, (list = { counters: [], begun: new Set() }));

    let before = list.counters;
    if (!list.begun.has(item.numId)) {
      list.begun.add(item.numId);
      before = LEVELS.map((level) => (item.overriddenLevels.includes(level) ? undefined : before[level]));
    }
    list.counters = LEVELS.map((level) => advance(before[level], level, item));
    return before;
  }
}

function advance(counter: LevelCounter | undefined, level: number, item: ListItem): LevelCounter | undefined {
  if (level === item.level) {
    const known = counter?.count || counter?.isImplied ? counter : undefined;
    const members = known?.members ?? [];
    members.push(item.paragraph);
    return {
      start: known?.start ?? item.getStart(level),
      count: (known?.count ?? 0) + 1,
      members,
      isRestarted: counter?.isRestarted ?? false,
      isImplied: known?.isImplied ?? false,
    };
  }
  if (level > item.level) {
    if (item.level > item.getRestart(level) - 1) return counter;
    return { start: 0, count: 0, members: [], isRestarted: true, isImplied: false };
  }
  if (!counter?.count && !counter?.isImplied) {
    return { members: [], isRestarted: false, ...counter, count: 0, start: item.getStart(level), isImplied: true };
  }
  return counter;
}
