import { expect, test } from 'vitest';
import { findPrefixMatches, isSentenceStart } from './prefix-matches.ts';

const candidates = [
  { matchingText: 'Widget' },
  { matchingText: 'first and second arm' },
  { matchingText: 'gear', matchingAlternatives: [{ text: '' }, { text: '10' }] },
];

test.each([
  ['the wid', 'Widget 0 3'],
  ['wi', ''],
  ['the wid ', ''],
  ['an and', ''],
  ['and second', 'first and second arm 6 10'],
  ['a second ', 'first and second arm 10 7'],
  ['a second a', 'first and second arm 10 8'],
  ['first and ', 'first and second arm 0 10'],
  ['"(first and s', 'first and second arm 0 11'],
  ['a (sec', 'first and second arm 10 3'],
  ['x(sec', ''],
  ['no 10', 'gear 0 2 10'],
  ['no 1', ''],
])('typing "%s" finds %s', (typed, expected) => {
  const found = findPrefixMatches(candidates, typed, 3).filter(({ capitalizeFirstChar }) => !capitalizeFirstChar);
  const shown = found.map(({ candidate, offset, length, alternative }) =>
    [candidate.matchingText, offset, length, alternative?.text].join(' ').trim(),
  );
  expect(shown.join()).toBe(expected);
});

test.each([
  ['', true],
  ['. ', true],
  ['It ends. ', true],
  ['(It ends.) ', true],
  ['It goes on ', false],
  ['e.g. ', false],
  ['the U.S. ', false],
])('a sentence begins behind "%s": %s', (before, isStart) => {
  expect(isSentenceStart(before)).toBe(isStart);
  expect(findPrefixMatches(candidates, `${before}wid`, 3).length).toBe(isStart ? 2 : 1);
});
