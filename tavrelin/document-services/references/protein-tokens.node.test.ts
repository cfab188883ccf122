/*
 * Checks that typed sequences split into codes at the offsets where they were typed, and that with
 * spaces kept the joined pieces give back the whole text.
 */
import { expect, test } from 'vitest';
import { tokenizeProteinSequence } from './protein-tokens.ts';

test.each([
  ['AlaGly', 'Ala0 Gly3'],
  ['A G', 'A0 G2'],
  ['ala MNP 1', 'ala0 M4 N5 P6 !1@8'],
  ['XyzA', '!Xyz0 A3'],
])('%s is %s', (text, expected) => {
  const tokens = tokenizeProteinSequence(text);
  expect(
    tokens
      .map(({ text: code, index, isValidProtein }) => (isValidProtein ? code + index : `!${code}${/\d/.test(code) ? '@' : ''}${index}`))
      .join(' '),
  ).toBe(expected);
  expect(tokenizeProteinSequence(text, true).map((token) => token.text).join('')).toBe(text); // prettier-ignore
});
