import { expect, test } from 'vitest';
import { repairRecognisedText } from './ocr-repair.ts';
import { makeDocx, p, r } from '../testing/make-docx.ts';

const struck = (text: string) => r(text, '<w:rStyle w:val="deleted"/>');
const repair = (body: string) => {
  const docx = makeDocx(body);
  repairRecognisedText(docx);
  return docx;
};

test.each([
  ['page numbers', ['- 12 -', 'Page 2 of 5', '[4]', '3. A method', '3/10'], ['3. A method']],
  [
    'broken lines',
    ['1. A device comprising:', 'a fastener', 'attached to the frame;', 'a sub-', 'frame; and', 'a hinge', '2. (Canceled)'],
    ['1. A device comprising:', 'a fastener attached to the frame;', 'a sub-frame; and', 'a hinge', '2. (Canceled)'],
  ],
  [
    'the letter l for the first claim',
    ['l. (Original) A lid.', '2. (New) The lid of claim l, being a sheet I.'],
    ['1. (Original) A lid.', '2. (New) The lid of claim 1, being a sheet I.'],
  ],
  ['brackets', ['1. A [[abJJ [[abH [[all]] hinge;'], ['1. A [[ab]] [[ab]] [[all]] hinge;']],
])('recognised text: %s', (_name, lines, expected) => {
  expect(
    repair(lines.map((line) => p(line)).join(''))
      .text()
      .split('\n'),
  ).toEqual(expected);
});

test('a page break inside a claim becomes a space', () => {
  expect(repair(p('<w:r><w:t>a</w:t><w:br w:type="page"/><w:t>b</w:t><w:softHyphen/></w:r>')).text()).toBe('a b-');
});

test.each([
  ['a letter after it', struck('hes') + r('t'), '[hest]'],
  ['a letter and more text after it', struck('th') + r('e rest'), '[the] rest'],
  ['a run of several texts', struck('th') + '<w:r><w:t>e r</w:t><w:t>est</w:t></w:r>', '[the] rest'],
  ['a letter before it', r('we le') + struck('aves'), 'we [leaves]'],
  ['letters of a word that is not struck', struck('t') + r('he lid'), 'the lid'],
])('struck-through text and %s', (_name, content, expected) => {
  const docx = repair(p(content));
  const text = docx
    .getRuns(docx.body)
    .map((run) => (docx.getWrStyle(run).runStyleName === 'deleted' ? `[${run.textContent}]` : run.textContent));
  expect(text.join('').replaceAll('][', '')).toBe(expected);
});
