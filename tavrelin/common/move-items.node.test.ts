import { expect, test } from 'vitest';
import { moveItems } from './move-items.ts';

test.each<[moved: number[], after: number | null, order: number[]]>([
  [[5, 3], 1, [1, 3, 5, 2, 4]],
  [[4, 2], null, [2, 4, 1, 3, 5]],
  [[2, 3], 3, [1, 2, 3, 4, 5]],
  [[2, 9], 4, [1, 3, 4, 2, 5]],
  [[2], 9, [1, 2, 3, 4, 5]],
])('%j moved behind %j', (moved, after, order) => {
  expect(moveItems([1, 2, 3, 4, 5], moved, (one, other) => one - other, after)).toEqual(order);
});
