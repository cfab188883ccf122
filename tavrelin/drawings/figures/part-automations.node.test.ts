/*
 * Checks that part series follow their figures when figures are added, deleted, grouped and
 * ungrouped. A string describes the figures, and a plain parts list holds the real parts and
 * series. The tests replace the groups by hand, before or after a call depending on which state
 * that handler expects. Results are compared as one text, with commas between parts and bars
 * between series, so order and numbers are checked together.
 */
import { expect, test } from 'vitest';
import { PartAutomations } from './part-automations.ts';
import { PlainPartsList } from './plain-parts-list.ts';

/** Figures in groups, "a+b c"; each shows the parts with its letter in their names. */
function makeDrawings(text: string, seriesCount: number) {
  const list = Object.assign(new PlainPartsList(), { withoutDirty: <Result>(run: () => Result) => run() });
  for (let count = 0; count < seriesCount; count++) list.createSeries();
  const drawings = {
    groups: text.split(' ').map((group) => group.split('+')),
    figure(id: string) {
      const group = drawings.groups.find((ids) => ids.includes(id))!;
      return {
        id,
        rootFigureId: group[0]!,
        // A getter, because a group contains the figure itself: building it at once would recurse
        // without end.
        get figureGroup() {
          return group.map((other) => drawings.figure(other));
        },
        cells: list.parts.filter(({ name }) => name.includes(id)).map((part) => ({ partId: part.id })),
      };
    },
    // Read anew on each access, so that the automations see groups a test has replaced.
    get rootFigures(): ReturnType<typeof drawings.figure>[] {
      return drawings.groups.map(([root]) => drawings.figure(root!));
    },
  };
  const automations = new PartAutomations(list, drawings);
  automations.initialize();
  const addParts = (root: string, names: string) => {
    for (const name of names.split(' ')) automations.rootFigureIdToSeries.get(root)!.createPart().name = name;
  };
  const show = () => list.seriesList.map(({ parts }) => parts.map(({ reference }) => reference).join(', ')).join(' | ');
  return { list, drawings, automations, addParts, show };
}

test('a document with too few series gets the missing ones', () => {
  const { list, automations } = makeDrawings('a+b c d', 2);
  expect(['a', 'c', 'd'].map((id) => automations.rootFigureIdToSeries.get(id))).toEqual(list.seriesList);
  expect(list.seriesList).toHaveLength(3);
});

test('the series follow their figures', () => {
  const { drawings, automations, addParts, show } = makeDrawings('a+b c', 2);
  addParts('a', 'a1 b1');
  addParts('c', 'c1');

  // The new order has to stand before the call, which sorts the series by it. The series of n is
  // still empty, hence nothing before the first bar.
  drawings.groups = [['n'], ['c'], ['a', 'b']];
  automations.onNewRootFigure(drawings.figure('n'));
  expect(show()).toBe(' | c1 202 | a1 302, b1 304');

  // The group still holds b here, so b inherits the whole series, including a1. Figure n has no
  // heir, and its empty series is deleted.
  automations.onDeleteRootFigure(drawings.figure('a'));
  automations.onDeleteRootFigure(drawings.figure('n'));
  drawings.groups = [['c'], ['b']];
  automations.syncOrder();
  expect(show()).toBe('c1 102 | a1 202, b1 204');
});

test('parts go along when figures join and part', () => {
  const { list, drawings, automations, addParts, show } = makeDrawings('a b', 2);
  addParts('a', 'a1');
  addParts('b', 'b1 b2 ab');
  // Index 2 is b2, after a1 and b1. It joins b1, and as a subnumbered group they share one number,
  // 104a and 104b.
  list.parts[2]!.isGroupedWithPrevious = true;
  list.parts[1]!.group.numberingMode = 'subnumbered';
  // The check comes before any part is moved, so the valid call below starts from unchanged
  // series.
  expect(() => automations.onGroupFigureWith({ ...drawings.figure('b'), rootFigureId: 'a' }, drawings.figure('a'))).toThrow(
    'Cannot group a non-root figure',
  );
  automations.onGroupFigureWith(drawings.figure('b'), drawings.figure('a'));
  drawings.groups = [['a', 'b']];
  expect(show()).toBe('a1 102, b1 104a, b2 104b, ab 106');

  drawings.groups = [['a'], ['b']];
  automations.onUngroupFigure(drawings.figure('b'), drawings.figure('a'));
  // Figure a shows ab too, so it stays in the old series, while b1 and b2 move as one group.
  expect(show()).toBe('a1 102, ab 104 | b1 202a, b2 202b');
});

test('parts of a deleted figure stay while another figure shows them', () => {
  const { drawings, automations, addParts, show } = makeDrawings('a b', 2);
  addParts('a', 'a1 ab a2');
  addParts('b', 'b1');
  automations.onDeleteRootFigure(drawings.figure('a'));
  // Only ab is shown by b, so it goes to the end of b's series; a1 and a2 disappear with their
  // own.
  expect(show()).toBe('b1 102, ab 104');
});

test('typed numbers stay, and parts that join them keep theirs', () => {
  const { list, drawings, automations, addParts, show } = makeDrawings('a b', 2);
  list.seriesList[0]!.numberingScheme = 'manual';
  addParts('a', 'a1 a2');
  addParts('b', 'b1 b2');
  automations.onGroupFigureWith(drawings.figure('b'), drawings.figure('a'));
  drawings.groups = [['a'], ['b']];
  // The numbers 202 and 204 are read before the move and then stored as typed ones; counting by
  // place would not keep them.
  expect(show()).toBe('a1 2, a2 4, b1 202, b2 204');
  automations.onUngroupFigure(drawings.figure('b'), drawings.figure('a'));
  // The new series takes over the manual scheme, so b1 and b2 are not counted again.
  expect(show()).toBe('a1 2, a2 4 | b1 202, b2 204');
});
