import { expect, test } from 'vitest';
import { ommlToMathML } from '../docx-library/omml-to-mathml.ts';
import { makeDocx, p } from '../docx-library/testing/make-docx.ts';
import { makeLists } from './word/import-lists.ts';
import { findImageWidthInWordNode } from './word-pictures.ts';
import { convertWordTable } from './word/word-tables.ts';

const cell = (text: string, properties = '') => `<w:tc><w:tcPr>${properties}</w:tcPr>${p(text)}</w:tc>`;
const row = (...cells: string[]) => `<w:tr>${cells.join('')}</w:tr>`;
const grid = (...widths: number[]) => `<w:tblGrid>${widths.map((width) => `<w:gridCol w:w="${width}"/>`).join('')}</w:tblGrid>`;

function convert(content: string): string {
  const docx = makeDocx(`<w:tbl>${content}</w:tbl>`);
  const { table, cellFor } = convertWordTable(docx.body.querySelector('*|tbl')!, 10_000, docx);
  for (const wordCell of docx.body.querySelectorAll('*|tc')) cellFor(wordCell)!.append(wordCell.textContent);
  return table.outerHTML.replaceAll('border: 1px solid rgb(0, 0, 0); ', '').replaceAll(' border: 1px solid rgb(0, 0, 0);', '');
}

test.each([
  [
    'columns without widths',
    grid(0, 0) + row(cell('a'), cell('b')),
    '<table><tbody><tr><td style="width: 50%;">a</td><td style="width: 50%;">b</td></tr></tbody></table>',
  ],
  [
    'a cell over two columns, and the width of the table',
    `<w:tblPr><w:tblW w:w="5000" w:type="dxa"/></w:tblPr>${grid(30, 20, 50)}${row(cell('a', '<w:gridSpan w:val="2"/>'), cell('b'))}`,
    '<table style="width: 50%;"><tbody><tr><td colspan="2" style="width: 50%;">a</td><td style="width: 50%;">b</td></tr></tbody></table>',
  ],
  [
    'cells merged from top to bottom, with what stands in them',
    grid(1) + row(cell('a', '<w:vMerge w:val="restart"/>')) + row(cell('b', '<w:vMerge/>')) + row(cell('c')),
    '<table><tbody><tr><td rowspan="2" style="width: 100%;">ab</td></tr><tr></tr><tr><td style="width: 100%;">c</td></tr></tbody></table>',
  ],
  [
    'a row that begins later, and a border',
    `${grid(1, 1)}<w:tr><w:trPr><w:gridBefore w:val="1"/></w:trPr>${cell('a', '<w:tcBorders><w:top w:val="dotDash" w:sz="16" w:color="auto"/></w:tcBorders>')}</w:tr>`,
    '<table><tbody><tr><td style="width: 50%;"></td><td style="width: 50%; border: 2px dashed rgb(0, 0, 0);">a</td></tr></tbody></table>',
  ],
  [
    'a heading row',
    grid(1) + row(`<w:tc>${p('a', '<w:pStyle w:val="KelvoTableHeader"/>')}</w:tc>`) + row(cell('b')),
    '<table><thead><tr><th style="width: 100%;">a</th></tr></thead><tbody><tr><td style="width: 100%;">b</td></tr></tbody></table>',
  ],
])('a table with %s', (_, content, expected) => {
  expect(convert(content)).toBe(expected);
});

const run = (text: string, properties = '') => `<m:r>${properties && `<m:rPr>${properties}</m:rPr>`}<m:t>${text}</m:t></m:r>`;
const part = (name: string, content: string) => `<m:${name}>${content}</m:${name}>`;

test.each([
  [run('2x+1'), '<mn>2</mn><mi>x</mi><mo>+</mo><mn>1</mn>'],
  [run('sin', '<m:sty m:val="p"/>'), '<mi>sin</mi>'],
  [part('f', part('num', run('a')) + part('den', run('b'))), '<mfrac><mi>a</mi><mi>b</mi></mfrac>'],
  [part('rad', part('radPr', '<m:degHide m:val="1"/>') + part('deg', '') + part('e', run('a'))), '<msqrt><mi>a</mi></msqrt>'],
  [
    part('nary', part('naryPr', '<m:chr m:val="∑"/>') + part('sub', run('i')) + part('sup', run('n')) + part('e', run('a'))),
    '<mrow><munderover><mo>∑</mo><mi>i</mi><mi>n</mi></munderover><mi>a</mi></mrow>',
  ],
  [
    part('d', part('dPr', '<m:begChr m:val="["/><m:endChr m:val=""/>') + part('e', run('a')) + part('e', run('b'))),
    '<mrow><mo fence="true">[</mo><mi>a</mi><mo>|</mo><mi>b</mi></mrow>',
  ],
  [part('unknown', part('e', run('a'))), '<mi>a</mi>'],
])('the formula %s', (omml, mathml) => {
  const formula = makeDocx(p(part('oMath', omml))).body.querySelector('*|oMath')!;
  expect(ommlToMathML(formula)!.innerHTML).toBe(mathml);
});

test.each([
  ['<v:shape style="height:1in;width:2in"/>', '192.0px'],
  ['<wp:extent cx="914400"/>', '96.0px'],
  ['<w:t/>', undefined],
])('the width of the picture in %s', (content, width) => {
  expect(findImageWidthInWordNode(makeDocx(`<w:p><w:r>${content}</w:r></w:p>`).body.querySelector('*|r')!)).toBe(width);
});

test('our own lists come back with their numbers', () => {
  const item = (list: string, number: number, text: string, margin = 0) =>
    `<p style="margin-left:${margin}px"><span class="autoNumbered" data-list="${list}" data-number="${number}">${number}. </span>${text}</p>`;
  const items = [item('ol', 3, 'a'), item('ul', 0, 'b', 18), item('ol', 4, 'c'), item('ol', 1, 'd')];
  const { body } = new DOMParser().parseFromString(items.join(''), 'text/html');
  makeLists(body);
  expect(body.innerHTML).toBe('<ol start="3"><li>a<ul><li>b</li></ul></li><li>c</li></ol><ol><li>d</li></ol>');
});

test('bullets become lists, one in the other', () => {
  const bullet = (text: string, margin: number) =>
    `<p data-do-not-number="true" style="margin-left:${margin}px"><span class="autoNumbered" data-is-bullet="true">• </span>${text}</p>`;
  const { body } = new DOMParser().parseFromString(`${bullet('a', 18)}${bullet('b', 36)}${bullet('c', 18)}<p>d</p>`, 'text/html');
  makeLists(body);
  expect(body.innerHTML).toBe('<ul><li>a<ul><li>b</li></ul></li><li>c</li></ul><p>d</p>');
});
