import { expect, test } from 'vitest';
import type { UnderstoodContent } from '../../../lib/service-interfaces/content-understanding.ts';
import { boxOf, fixOcrErrors, readRunningText } from './running-text.ts';

type Row = readonly [text: string, left: number, top: number];
interface Paragraph {
  readonly page: number;
  readonly rows: readonly Row[];
  readonly role?: string;
}
const at = (page: number, ...rows: readonly Row[]): Paragraph => ({ page, rows });

/** Letters are a tenth of an inch wide and high. Words that "_" parts touch each other. */
function understood(paragraphs: readonly Paragraph[]): UnderstoodContent {
  let offset = 0;
  const pages = [1, 2].map((pageNumber) => ({ pageNumber, width: 8, height: 11, lines: [] as any[], words: [] as any[] }));
  const place = (text: string, page: number, left: number, top: number, from = offset) => ({
    content: text,
    source: `D(${page},${left},${top},${left + text.length / 10},${top + 0.1})`,
    span: { offset: from, length: text.length },
  });
  const placed = paragraphs.map(({ page, rows, role }) => {
    const start = offset;
    for (const [text, left, top] of rows) {
      pages[page - 1]!.lines.push(place(text, page, left, top));
      for (const { 0: word, index } of text.matchAll(/[^ _]+/g))
        pages[page - 1]!.words.push(place(word, page, left + index / 10, top, offset + index - text.slice(0, index).split('_').length + 1));
      offset += text.length + 1;
    }
    return { ...place('', page, 0, 0, start), span: { offset: start, length: offset - start - 1 }, ...(role && { role }) };
  });
  return { pages, paragraphs: placed };
}

const read = (...paragraphs: readonly Paragraph[]) => readRunningText(understood(paragraphs));

test('line numbers go, and a section number 5 stays', () => {
  const numbers = ['5', '10', '15'].map((number, index) => at(1, [number, 0.5, 2 + index]));
  const text = at(1, ['A valve (5)', 1, 2], ['with 10 springs', 1, 2.2]);
  expect(read(...numbers, text)).toEqual({
    text: 'A valve (5)\nwith 10 springs',
    skipped: [{ page: 1, content: '5 10 15', reason: 'left margin/line-number' }],
  });
  expect(read(at(1, ['5', 0.5, 2], ['Novelty', 1, 2])).text).toBe('5 Novelty');
});

test('a paragraph goes on on the next page, around header and footer', () => {
  const full = 'x'.repeat(60);
  const footer = { ...at(1, ['EPO Form', 1, 10.5]), role: 'pageFooter' };
  const head = [at(2, ['Datum', 1, 0.3]), at(2, ['Date', 1, 0.5]), at(2, ['05.01.2024', 2, 0.5])];
  const next = (left: number) => read(at(1, ['2', 0.5, 9], [full, 1, 9]), footer, ...head, at(2, ['and on', left, 2]));
  expect(next(1).text).toBe(`2 ${full}\nand on`);
  expect(next(0.5).text).toBe(`2 ${full}\n\nand on`);
  expect(next(1).skipped.map(({ reason, content }) => `${reason}: ${content}`)).toEqual([
    'page footer role: EPO Form',
    'top margin: Datum Date 05.01.2024',
  ]);
});

test('words that touch are one, and misread letters are mended', () => {
  expect(read(at(1, ['3_. The', 1, 2])).text).toBe('3. The');
  const cases = [
    ['see claim1 and page 4, I.2', 'see claim 1 and page 4, l.2'],
    ['col. 3, 1. 25', 'col. 3, l. 25'],
    ['(see page 5).\n\n1.2 Claims1-3', '(see page 5).\n\n1.2 Claims1-3'],
  ];
  for (const [text, mended] of cases) expect(fixOcrErrors(text!)).toBe(mended);
});

test('a region has two or four corners; of text on several pages the first counts', () => {
  const box = { page: 2, left: 1, top: 2, right: 3, bottom: 4 };
  for (const source of ['D(2,1,2,3,4)', 'D(2,1,2,3,2,3,4,1,4)', 'D(2,1,2,3,4);D(3,1,1,2,2)']) expect(boxOf({ source })).toEqual(box);
  expect(() => boxOf({ source: 'page 2' })).toThrow("Expected to start with 'D('.");
  expect(() => boxOf({ source: 'D(2,1,2)' })).toThrow('Expected 4 or 8 coordinates.');
});
