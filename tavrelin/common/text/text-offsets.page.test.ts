/*
 * Checks how character offsets map to text nodes, and how nodes are split to insert or replace at
 * them. Each case parses its own paragraph, since the functions change the tree they are given.
 */
import { expect, test } from 'vitest';
import { getNodeAtTextOffset, getTrimmedText, insertAtTextOffset, replaceTextRange } from './text-offsets.ts';

function read(html: string): Element {
  return new DOMParser().parseFromString(`<p>${html}</p>`, 'text/html').querySelector('p')!;
}

// A no-break space counts as text, so offset 1 lies behind it. The end of the last node is still a
// place and gives an empty node; one further there is none.
test.each([
  ['\n    abc', 0, 'abc'],
  ['\n    abc\n  ', 1, 'bc'],
  ['ab<b>cd</b>', 2, 'cd'],
  ['ab<b>cd</b>', 3, 'd'],
  ['\n\u00a0ab', 1, 'ab'],
  ['ab', 2, ''],
  ['ab', 3, undefined],
])('%j at %i starts with %j', (html, offset, text) => {
  const node = getNodeAtTextOffset(read(html), offset);
  expect(node ? getTrimmedText(node) : undefined).toBe(text);
});

// At 4 the place is inside "de", so both `i` and `b` are split around the new node. Offset 9 lies
// past the 3 characters: the node is appended and 3 reported.
test.each([
  ['a<b>bc<i>de</i></b>f', 4, 'a<b>bc<i>d</i></b>*<b><i>e</i></b>f', 4],
  ['a<b>bc</b>', 1, 'a*<b>bc</b>', 1],
  ['a<b>bc</b>', 9, 'a<b>bc</b>*', 3],
])('%s with a node at %i is %s', (html, offset, result, insertedOffset) => {
  const element = read(html);
  expect(insertAtTextOffset(element, new Text('*'), offset)).toMatchObject({ insertedOffset, requestedOffset: offset });
  expect(element.innerHTML).toBe(result);
});

test('the caller may keep an ancestor whole', () => {
  const element = read('a<a>bcd</a>');
  // Answering with the ancestor itself moves the place to before the whole `a`, though offset 2
  // lies inside it.
  insertAtTextOffset(element, new Text('*'), 2, { callback: (ancestor) => ancestor });
  expect(element.innerHTML).toBe('a*<a>bcd</a>');
});

// A length of 0 removes no text and only inserts. Elements emptied by the range go too, and a line
// break amid text counts like other characters: "\n  cd" is 5.
test.each([
  ['a<b>bcd</b>e', 2, 1, 'a<b>b</b>*<b>d</b>e'],
  ['ab<i>cd</i>ef', 1, 4, 'a*f'],
  ['a<b>bc</b>', 0, 3, '*'],
  ['abc', 1, 0, 'a*bc'],
  ['ab\n  cd ef', 2, 5, 'ab* ef'],
])('%s with %i and %i more replaced is %s', (html, start, length, result) => {
  expect(replaceTextRange(read(html), start, length, new Text('*')).innerHTML).toBe(result);
});
