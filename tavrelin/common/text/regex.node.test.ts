/*
 * Compares built expressions with literals, by source and flags, and checks the cleaning of text
 * for XML.
 */
import { expect, test } from 'vitest';
import { replaceInvalidXmlCharacters } from './invalid-xml-characters.ts';
import { regex } from './regex.ts';

test('patterns are written over several lines, with comments and inserted parts', () => {
  const dot = '1.5-a';
  // One inserted u expression makes the whole a u expression. Of the plain values 0 is written
  // out, while null, undefined, false, NaN and '' add nothing.
  const cases: [RegExp, RegExp][] = [
    [
      regex`/ claims? \s+   // the word
              (\d+) \/ \\ [a b]
           /gi`,
      /claims?\s+(\d+)\/\\[ab]/gi,
    ],
    [regex`/a\ b//c/`, /a\ b\/\/c/],
    [regex`/^${dot}$/E`, /^1\.5\-a$/],
    [regex`/^${dot}$/`, /^1.5-a$/],
    [regex`/${/\p{L}/u}+ \ ${0}${null}${undefined}${false}${NaN}${''}/g`, /\p{L}+ 0/gu],
    [regex`/${/\p{L}/u}${'-'}/E`, /\p{L}\x2d/u],
    [regex`a / b`, /a\/b/],
  ];
  for (const [built, plain] of cases) expect(built).toEqual(plain);
});

test('characters that XML cannot hold are replaced', () => {
  // The whole surrogate pair of U+1F600 stays, its lone halves before and after each become a
  // blank, and the tab is allowed.
  expect(replaceInvalidXmlCharacters('a\f\t\uD800b\u{1F600}\uDC00\uFFFF', ' ')).toBe('a \t b\u{1F600}  ');
});
