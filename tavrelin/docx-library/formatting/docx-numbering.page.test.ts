import { expect, test } from 'vitest';
import { loadFixture, makeDocx, openDocx, p } from '../testing/make-docx.ts';

/** Levels 0 to 3 read "1.", "1.1." and so on; `changes` add to or replace markup of single levels. */
function list(id: number, changes: Readonly<Record<number, string>> = {}): string {
  const levels = [0, 1, 2, 3].map((level) => {
    const text = Array.from({ length: level + 1 }, (_, index) => `%${index + 1}.`).join('');
    const usual = `<w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/>`;
    const changed = changes[level] ?? '';
    return `<w:lvl w:ilvl="${level}">${changed.includes('lvlText') ? changed : changed + usual}</w:lvl>`;
  });
  return `<w:abstractNum w:abstractNumId="${id}">${levels.join('')}</w:abstractNum>`;
}
const num = (numId: number, abstractId: number, overrides = '') =>
  `<w:num w:numId="${numId}"><w:abstractNumId w:val="${abstractId}"/>${overrides}</w:num>`;
const startAt = (level: number, start: number) => `<w:lvlOverride w:ilvl="${level}"><w:startOverride w:val="${start}"/></w:lvlOverride>`;
const item = (level: number, numId = 1, mark = '') =>
  p('x', `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="${numId}"/></w:numPr>${mark && `<w:rPr><w:${mark} w:id="1"/></w:rPr>`}`);

function numbers(body: string, numbering: string): string {
  const docx = makeDocx(body, { numbering });
  return docx
    .getParagraphs()
    .map((paragraph) => docx.getNumberText(paragraph))
    .join(' ');
}

test.each([
  ['one level', [0, 0, 0], {}, '1. 2. 3.'],
  ['two levels', [0, 0, 1, 1, 0], {}, '1. 2. 2.1. 2.2. 3.'],
  ['a deeper level first', [0, 2, 2, 1, 2, 0, 1], {}, '1. 1.1.1. 1.1.2. 1.2. 1.2.1. 2. 2.1.'],
  [
    'a deeper level first, in a list that begins at 3',
    [1, 0, 1, 0],
    { 0: '<w:start w:val="3"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/>' },
    '3.1. 4. 4.1. 5.',
  ],
  ['a level that never restarts', [0, 1, 1, 0, 1], { 1: '<w:lvlRestart w:val="0"/>' }, '1. 1.1. 1.2. 2. 2.3.'],
  ['a list that begins at 0', [0, 0], { 0: '<w:start w:val="0"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%1)"/>' }, '0) 1)'],
  [
    'a start that is no number',
    [0, 0],
    { 0: '<w:start w:val="20.5"/><w:numFmt w:val="cardinalText"/><w:lvlText w:val="%1"/>' },
    'Twenty Twenty-one',
  ],
  ['a level named twice', [0, 0], { 0: '<w:numFmt w:val="upperLetter"/><w:lvlText w:val="%1%1"/>' }, 'AA BB'],
  ['a bullet of a symbol font', [0], { 0: '<w:numFmt w:val="bullet"/><w:lvlText w:val="\uf0b7"/>' }, '•'],
  [
    'Arabic numbers under Roman ones',
    [0, 1],
    {
      0: '<w:numFmt w:val="lowerRoman"/><w:lvlText w:val="%1."/>',
      1: '<w:numFmt w:val="decimal"/><w:isLgl/><w:lvlText w:val="%1-%2"/>',
    },
    'i. 1-1',
  ],
  [
    'a format that only newer programs know',
    [0, 0],
    {
      0:
        '<mc:AlternateContent><mc:Choice Requires="w14"><w:numFmt w:val="custom" w:format="0001, 0002, 0003, ..."/></mc:Choice>' +
        '<mc:Fallback><w:numFmt w:val="decimal"/></mc:Fallback></mc:AlternateContent><w:lvlText w:val="[%1]"/>',
    },
    '[0001] [0002]',
  ],
])('%s', (_name, levels, changes, expected) => {
  expect(numbers(levels.map((level) => item(level)).join(''), list(0, changes) + num(1, 0))).toBe(expected);
});

test('lists of one definition count on, unless one has start numbers of its own', () => {
  const body = [item(0), item(0, 2), item(0, 3), item(0, 3), item(0, 2), item(0, 4), item(1, 4)].join('');
  const definitions = list(0) + num(1, 0) + num(2, 0) + num(3, 0, startAt(0, 5)) + list(1) + num(4, 1, startAt(0, 0) + startAt(1, 7));
  expect(numbers(body, definitions)).toBe('1. 2. 5. 6. 7. 1. 1.7.');
});

test('a paragraph whose mark is deleted and the next one have one number', () => {
  expect(numbers([item(0), item(0, 1, 'del'), item(0), item(0)].join(''), list(0) + num(1, 0))).toBe('1. 2.  3.');
});

test('lists by styles: the style names the list, the list the level', () => {
  const numPr = '<w:numPr><w:numId w:val="1"/></w:numPr>';
  const styles = `<w:style w:styleId="A"><w:pPr>${numPr}</w:pPr></w:style><w:style w:styleId="B"><w:basedOn w:val="A"/><w:pPr>${numPr}</w:pPr></w:style>`;
  const numbering = list(0, { 1: '<w:pStyle w:val="B"/>' }) + num(1, 0);
  const off = '<w:numPr><w:numId w:val="0"/></w:numPr>';
  const body = p('x', '<w:pStyle w:val="A"/>') + p('x', '<w:pStyle w:val="B"/>') + p('x', `<w:pStyle w:val="A"/>${off}`);
  const docx = makeDocx(body, { styles, numbering });
  expect(docx.text()).toBe('1.\tx\n1.1.\tx\nx');
  expect(docx.stylex.inspectParagraphStyle(docx.getParagraphs()[2]!).getAttr('listLevelText')).toBeNull();
});

test('a style that names only its level has the list of the style it is based on', () => {
  const level = (index: number, numId = '') => `<w:pPr><w:numPr><w:ilvl w:val="${index}"/>${numId}</w:numPr></w:pPr>`;
  const styles =
    `<w:style w:styleId="A">${level(1, '<w:numId w:val="1"/>')}</w:style>` +
    `<w:style w:styleId="B"><w:basedOn w:val="A"/>${level(2)}</w:style>`;
  const docx = makeDocx(item(0) + p('x', '<w:pStyle w:val="A"/>') + p('x', '<w:pStyle w:val="B"/>'), {
    styles,
    numbering: list(0) + num(1, 0),
  });
  expect(docx.text()).toBe('1.\tx\n1.1.\tx\n1.1.1.\tx');
});

test('a number left of the page is not printed, but counts', () => {
  const numbering =
    list(0, { 0: '<w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/><w:pPr><w:ind w:left="0" w:hanging="800"/></w:pPr>' }) + num(1, 0);
  const docx = makeDocx(item(0) + '<w:sectPr><w:pgMar w:left="700"/></w:sectPr>', { numbering });
  const [paragraph] = docx.getParagraphs();
  expect([docx.getNumberText(paragraph!), docx.isNumbered(paragraph!)]).toEqual(['', true]);
});

test('links between lists that lead back to themselves end', () => {
  const styles = '<w:style w:styleId="L"><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style>';
  const numbering = '<w:abstractNum w:abstractNumId="0"><w:numStyleLink w:val="L"/></w:abstractNum>' + num(1, 0);
  expect(makeDocx(item(0) + item(0, 9), { styles, numbering }).text()).toBe('\tx\n\tx');
});

test('ten thousand items are numbered in line with their number', { retry: 3 }, () => {
  const docx = makeDocx(Array.from({ length: 10_000 }, (_, index) => item(index % 4)).join(''), { numbering: list(0) + num(1, 0) });
  const start = performance.now();
  expect(docx.getNumberText(docx.getParagraphs().at(-2)!)).toBe('2500.1.1.');
  expect(performance.now() - start).toBeLessThan(2000);
});

test('a real file has the numbers that LibreOffice prints', async () => {
  const { docx } = await openDocx(await loadFixture('licence.docx'));
  const found = docx.getParagraphs().map((paragraph) => docx.getNumberText(paragraph));
  expect(found.filter(Boolean).join(' ')).toBe('1. a. 1.1 1.2 1.3 1.4 1.5 1.6 2. 2.2 (i) (ii) (iii) 2.3 (a) (b) (c) (d) b.');
});
