import { expect, test } from 'vitest';
import { placeNotes } from './place-notes.ts';

test.each([
  ['level with their words where there is room', [10, 100], -1, [10, 100]],
  ['pushed down by those above', [10, 20, 30], -1, [10, 68, 126]],
  ['the active one in its place, those above pushed up', [110, 120, 130], 2, [14, 72, 130]],
  ['but not out of reach', [10, 20, 30], 2, [0, 58, 116]],
  ['only as far as needed', [0, 130, 140, 230], 2, [0, 82, 140, 230]],
])('%s', (_, tops, active, placed) => {
  expect(
    placeNotes(
      tops.map((top) => ({ top, height: 50 })),
      active,
    ),
  ).toEqual(placed);
});
