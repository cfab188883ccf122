import { captureException } from './report.ts';

/** The moved items stand together, in the given order, behind the anchor, or at the front without one. */
export function moveItems<Item>(
  all: readonly Item[],
  moved: readonly Item[],
  compare: (one: Item, other: Item) => number,
  after?: Item | null,
): readonly Item[] {
  if (after != null && !all.includes(after)) {
    captureException('spliceAfterItem not included in the allItems array.');
    return [...all];
  }
  const known = new Set(moved.filter((item) => all.includes(item)));
  for (const item of moved) if (!known.has(item)) captureException('item to move not included in the allItems array.');
  const stays = (item: Item) => !known.has(item);
  const place = after == null ? 0 : all.indexOf(after) + 1;
  return [...all.slice(0, place).filter(stays), ...[...known].sort(compare), ...all.slice(place).filter(stays)];
}
