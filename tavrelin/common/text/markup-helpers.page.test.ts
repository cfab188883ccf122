/*
 * Feeds small pieces of markup to two helpers and compares what they give back, letter for letter.
 * The first reduces HTML to text with its sub and sup elements, the second changes a parsed SVG in
 * place.
 */
import { expect, test } from 'vitest';
import { stripHtmlExceptSubSup } from './strip-html.ts';
import { uniquifySvgMarkerIds } from './unique-svg-markers.ts';

// Outside of sub and sup a `b` leaves only its content; inside a kept `sup` it stays, but loses
// its id.
test.each([
  ['H<sub>2</sub><b>O <i>a</i></b><!-- x -->&amp;', 'H<sub>2</sub>O a&amp;'],
  ['<p>x<sup onclick="run()"><b id="y">2</b><!-- x --></sup></p>', 'x<sup><b>2</b></sup>'],
  ['a &lt;b', 'a &lt;b'],
])('%s is the text %s', (html, text) => expect(stripHtmlExceptSubSup(html)).toBe(text));

test('two copies of one drawing keep their own arrow heads', () => {
  const source = `<svg xmlns="http://www.w3.org/2000/svg"><style>.a{marker-end:url(#tip)}</style><marker id="tip"/>
    <path class="a" marker-start="url(#tip)" marker-mid="url(#tip)" style='marker-end: url("#tip")'/></svg>`;
  const ids = [1, 2].map(() => {
    const svg = new DOMParser().parseFromString(source, 'image/svg+xml').documentElement;
    uniquifySvgMarkerIds(svg);
    const id = svg.querySelector('marker')!.id;
    const path = svg.querySelector('path')!;
    expect([path.getAttribute('marker-start'), path.getAttribute('marker-mid')]).toEqual([`url(#${id})`, 'url(#tip)']);
    expect(path.style.markerEnd).toBe(`url("#${id}")`);
    // The sheet is written anew from its parsed rules, hence blanks and quotes that the source
    // lacks.
    expect(svg.querySelector('style')!.textContent).toBe(`.a { marker-end: url("#${id}"); }`);
    return id;
  });
  // Both passes parse the same source, so only the suffix drawn in each call can tell the ids
  // apart.
  expect(new Set(ids).size).toBe(2);
});
