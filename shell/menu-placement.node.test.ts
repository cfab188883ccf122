import { expect, test } from 'vitest';
import { placeMenuItems, type PlacedMenuItem } from './menu-placement.ts';

/** "a b | c" are items with these ids, "|" a separator. */
const menu = (text: string, hints: Record<string, PlacedMenuItem> = {}): PlacedMenuItem[] =>
  text.split(' ').map((id) => (id === '|' ? { type: 'separator' } : { id, ...hints[id] }));
const text = (items: PlacedMenuItem[]) => items.map(({ id }) => id ?? '|').join(' ');

test.each<[string, Record<string, PlacedMenuItem>, string]>([
  ['a b | c', {}, 'a b | c'],
  ['a | | b |', {}, 'a | b'],
  ['a b | c', { c: { after: ['a'] } }, 'a c b'],
  ['a b | c', { a: { before: ['c'] } }, 'b | a c'],
  ['a | b | c | d', { c: { afterGroupContaining: ['a'] }, d: { afterGroupContaining: ['a'] } }, 'a | c | d | b'],
  ['a | b | c | d', { c: { beforeGroupContaining: ['a'] }, d: { beforeGroupContaining: ['a'] } }, 'c | d | a | b'],
  ['a b', { b: { before: ['unknown'], afterGroupContaining: ['unknown', 'b'] } }, 'a b'],
])('%s with %j becomes %s', (before, hints, after) => {
  expect(text(placeMenuItems(menu(before, hints)))).toBe(after);
});
