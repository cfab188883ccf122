/*
 * Checks `routeAt` with plain numbers, without a page or a paper.
 */
import { expect, test } from 'vitest';
import { routeAt } from './route-handle.ts';

/**
 * The lowest edge is 300 + 40 = 340: a pointer at 500 gives 160, and one at 900 stops at the
 * page's 800, giving 460.
 */
const ends = [
  { x: 100, y: 300, width: 60, height: 40 },
  { x: 300, y: 320 },
];

test.each([
  ['beyond the page', 900, 'oneSideBottom', 460],
  ['at the pointer', 500, 'oneSideBottom', 160],
  ['no nearer than 40', 350, 'oneSideBottom', 40],
  ['on the other side past the middle', 300, 'oneSideTop', 40],
  ['at the pointer there', 200, 'oneSideTop', 100],
])('a route below its ends runs %s', (_, pointer, routing, padding) => {
  expect(routeAt('bottom', ends, { width: 600, height: 800 }, pointer)).toEqual({ routing, routerArgs: { padding } });
});
