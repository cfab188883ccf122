/*
 * Checks which article a phrase gets when a later claim refers to it, and that a second run leaves
 * the result alone.
 */
import { expect, test } from 'vitest';
import { withArticles } from './phrase-article.ts';

test.each([
  ['a widget', 'the widget'],
  ['first gear', 'the first gear'],
  ['one or more processors', 'the one or more processors'],
  ['at least one sensor', 'the at least one sensor'],
  ['a plurality of gears', 'the plurality of gears'],
  ['said widget', 'said widget'],
  ['each gear', 'each gear'],
  ['rotating the gear', 'rotating the gear'],
  ['gears and shafts', 'the gears and shafts'],
  ['a gear, an arm, and a shaft', 'the gear, the arm, and the shaft'],
  ['a lever', 'said lever'],
])('%s is referred to as %s', (phrase, expected) => {
  // Has "said lever" but never "the lever", so only the lever gets "said".
  const claims = 'A device comprising a widget and a lever, wherein said lever turns the gear.';
  expect(withArticles(phrase, claims)).toBe(expected);
  expect(withArticles(expected, claims)).toBe(expected);
});
