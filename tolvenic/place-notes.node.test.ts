import { expect, test } from 'vitest';
import { placeNotes } from './place-notes.ts';

test.each([
  ['level with their words where there is room', [10, 100], -1, [10, 100]],
  ['pushed down by those above', [10, 20, 30], -1, [10, 68, 126]],
  ['the active one in its place, those above pushed up', [10, 20, 30], 2, [-86, -28, 30]],
  ['only as far as needed', [-20, 100, 110, 200], 2, [-20, 52, 110, 200]],
])('%s', (_, tops, active, placed) => {
  expect(
    placeNotes(
      tops.map((top) => ({ top, height: 50 })),
      active,
    ),
  ).toEqual(placed);
});
