import { expect, test } from 'vitest';
import { parse } from '../../docx-library/dom/dom-nodes.ts';
import { p, part } from '../../docx-library/testing/make-docx.ts';
import { fillClaimsBookmark } from './fill-claims.ts';

const field = (name: string) => `<w:fldSimple w:instr="MERGEFIELD ${name}"><w:r><w:t>x</w:t></w:r></w:fldSimple>`;
const block = (first: string, second: string) =>
  p(`<w:bookmarkStart w:id="1" w:name="claims"/>${field('claim.number')}${field('claim.status')}${field('claim.preamble')}`) +
  p(field('claim.indent1'), `<w:ind ${first}/>`) +
  p(field('claim.indent2'), `<w:ind ${second}/>`) +
  p('<w:bookmarkEnd w:id="1"/>');
const paragraphs = ['A lid:', 'a', 'b', 'c'].map((html, index) => ({ html, listLevel: index - 1 }));

test.each([
  ['w:left="720"', 'w:left="1440"', ['left=720', 'left=1440', 'left=2160']],
  ['', 'w:firstLine="360"', ['firstLine=0', 'firstLine=360', 'firstLine=720']],
])('clauses are indented by two models: %s, %s', (first, second, indents) => {
  const template = parse(part('w:body', block(first, second)), 'text/xml');
  const filled = fillClaimsBookmark(template, [{ number: '1', displayStatus: '(Original) ', paragraphs }]);
  expect(filled.map(({ textContent }) => textContent).filter(Boolean)).toEqual(['1(Original) A lid:', 'a', 'b', 'c']);
  const indented = filled.flatMap((paragraph) => [...paragraph.querySelectorAll('*|ind')]);
  expect(indented.map((each) => Array.from(each.attributes, ({ localName, value }) => `${localName}=${value}`).join())).toEqual(indents);
});
