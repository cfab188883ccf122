/** "a, b, c, or any combination thereof": several things in one of the forms that claims and descriptions need. */

export interface CombinationWording {
  readonly name: string;
  /** With {items}, or with {combinations} for each selection of them. */
  readonly text: string;
  readonly join: string;
  readonly last: string;
  readonly lastOfTwo: string;
  /** Within one of the {combinations}. */
  readonly itemJoin?: string;
  readonly itemLast?: string;
  readonly itemLastOfTwo?: string;
}

/** Five things have 31 combinations. */
export const MOST_COMBINED = 5;

export const listsCombinations = ({ text }: CombinationWording): boolean => text.includes('{combinations}');

export function combinationText(wording: CombinationWording, items: readonly string[]): string {
  const { text, join, last, lastOfTwo, itemJoin = ', ', itemLast = ', and ', itemLastOfTwo = ' and ' } = wording;
  // "water, hot" would read as two things
  const hasCommas = items.some((item) => item.includes(', '));
  const separate = (separator: string) => (hasCommas ? separator.replace(',', ';') : separator);
  const list = () => joinAll(items, separate(join), separate(last), separate(lastOfTwo));
  const all = () =>
    joinAll(
      selectionsOf(items).map((some) => joinAll(some, itemJoin, itemLast, itemLastOfTwo)),
      join,
      last,
      lastOfTwo,
    );
  return text.replaceAll('{items}', list).replaceAll('{combinations}', all);
}

function joinAll(texts: readonly string[], between: string, last: string, lastOfTwo: string): string {
  if (texts.length < 2) return texts.join('');
  return texts.slice(0, -1).join(between) + (texts.length === 2 ? lastOfTwo : last) + texts.at(-1);
}

/** Singles, pairs and so on up to all, each in the order of the items. */
function selectionsOf(items: readonly string[]): string[][] {
  const selections = Array.from({ length: 2 ** items.length - 1 }, (_, index) =>
    items.filter((_item, place) => (index + 1) & (1 << place)),
  );
  const placeOf = (some: readonly string[]) => some.map((item) => items.indexOf(item)).join('');
  return selections.sort((one, other) => one.length - other.length || placeOf(one).localeCompare(placeOf(other)));
}
