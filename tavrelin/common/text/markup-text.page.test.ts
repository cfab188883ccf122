/*
 * Searches, replaces and trims text that markup cuts into several text nodes. The cases for
 * searching and replacing build a detached `div` from their HTML, as ranges and replacements need
 * live nodes; trimming takes and returns a string.
 */
import { expect, test } from 'vitest';
import { matchInElementText, replaceInElementText } from './element-text.ts';
import { trimHtmlWhitespace } from './trim-html-whitespace.ts';

function element(html: string): HTMLElement {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  return holder;
}

test('matches become ranges that begin in the later and end in the earlier text node of a border', () => {
  const places = (html: string, pattern: string | RegExp) =>
    matchInElementText(element(html), pattern).map(({ range: { startContainer, startOffset, endContainer, endOffset } }) => [
      startContainer.textContent,
      startOffset,
      endContainer.textContent,
      endOffset,
    ]);
  // The match starts at offset 4, where "one " ends and the bold "two" begins. A string finds its
  // first place only, so the last "two" gives no range.
  expect(places('one <b>two</b> two', 'two')).toEqual([['two', 0, 'two', 3]]);
  expect(places('a<b>b</b>c ab', /ab/g)).toEqual([
    ['a', 0, 'b', 1],
    ['c ab', 2, 'c ab', 4],
  ]);
  // An empty element has no text node to point into; its one empty match gets a range over the
  // element's contents.
  expect(places('', /x*/g)).toHaveLength(1);
});

test('text is replaced inside its markup', () => {
  // A group that took no part, as $2 here, becomes nothing, while $9 stays as written because the
  // expression has no such group. "bcd" runs out of the `b`, yet its replacement lands inside,
  // where the match began.
  const cases: [string, string | RegExp, string | ((text: string) => string), string][] = [
    ['see <b>claim 1</b> and claim 2', /claim (\d)(x)?/g, '<i>no. $1$2$9</i>', 'see <b><i>no. 1$9</i></b> and <i>no. 2$9</i>'],
    ['a <b>bc</b>d', 'bcd', '$0!', 'a <b>bcd!</b>'],
    ['one', /o/, (text) => text.toUpperCase(), 'One'],
    ['x &lt;img src=x&gt;', /<.*>/, '[$0]', 'x [&lt;img src=x&gt;]'],
  ];
  for (const [html, pattern, replacement, result] of cases)
    expect(replaceInElementText(element(html), pattern, replacement).innerHTML).toBe(result);
  // One node cannot stand in several places, so the call throws before it searches.
  expect(() => replaceInElementText(element('a'), /a/g, document.createElement('i'))).toThrow('must be strings or functions');
});

test('whitespace around paragraphs, and paragraphs without text, go', () => {
  const cases = [
    ['<p> <b> a </b>b&nbsp;</p><p>&nbsp; </p><p><img></p>', '<p><b>a </b>b</p>'],
    ['  a <i> b </i> ', 'a <i> b</i>'],
  ];
  for (const [html, trimmed] of cases) expect(trimHtmlWhitespace(html!)).toBe(trimmed);
});
