import { expect, test } from 'vitest';
import { fuzzyFind } from './fuzzy-find.ts';

test.each([
  ['the expected place', 'ab', 'ab ab', 3, {}, 3],
  ['no part of a longer word', 'widget', 'widgets', 1, {}, undefined],
  ['part of a word when allowed', 'widget', 'widgets', 1, { wholeWords: false }, 0],
  ['other white space', 'a b', '- a\n b', 0, {}, 2],
  ['the earlier of two equally near places', 'x', 'x  x', 1.5, {}, 0],
  ['other case only when allowed', 'ab', 'AB', 1, { caseSensitive: false }, 0],
  ['signs as they are', 'a.(b)', 'axb a.(b)', 0, {}, 4],
])('finds %s', (_name, needle, haystack, start, options, found) => {
  expect(fuzzyFind(needle, haystack, { start, end: start + needle.length }, options)?.start).toBe(found);
});
