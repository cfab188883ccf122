import { expect, test } from 'vitest';
import { Docx } from './docx.ts';
import { findSideTexts } from './side-texts.ts';
import { w } from './dom/selector-makers.ts';
import { makeDocx, p, part, r } from './testing/make-docx.ts';

const ins = (content: string) => `<w:ins w:id="1" w:author="A" w:date="2024-01-01T00:00:00Z">${content}</w:ins>`;
const del = (text: string) => `<w:del w:id="2" w:author="B"><w:r><w:delText>${text}</w:delText></w:r></w:del>`;
const box = (content: string) =>
  `<w:r><w:pict><w:txbxContent>${content.startsWith('<') ? content : p(content)}</w:txbxContent></w:pict></w:r>`;
const wrap = (name: string) => `<w:${name}>${r('a')}</w:${name}>`;
const either = (choice: string, fallback: string) =>
  `<mc:AlternateContent><mc:Choice Requires="wps">${choice}</mc:Choice><mc:Fallback>${fallback}</mc:Fallback></mc:AlternateContent>`;
const deletedMark = '<w:rPr><w:del w:id="3" w:author="B"/></w:rPr>';

test.each([
  ['tabs and breaks', '<w:r><w:t>a</w:t><w:tab/><w:br/><w:noBreakHyphen/></w:r>', 'a\t\r\u2011'],
  ['lost and kept blanks', '<w:r><w:t> a </w:t><w:t xml:space="preserve"> b </w:t></w:r>', 'a b '],
  ['capitals', r('straße', '<w:caps/>'), 'STRASSE'],
  ['hidden text', r('a') + r('b', '<w:vanish/>'), 'a'],
  ['changes', ins(r('a')) + del('b') + r('c'), 'ac'],
  ['content controls and fields', `<w:sdt><w:sdtContent><w:fldSimple>${r('a')}</w:fldSimple></w:sdtContent></w:sdt>`, 'a'],
  ['links, and of text that only has marks around it', ['hyperlink', 'customXml', 'bdo', 'dir', 'smartTag'].map(wrap).join(''), 'aaaaa'],
  ['moved text, at its new place', `<w:moveFrom w:id="1">${r('a')}</w:moveFrom>${r('b')}<w:moveTo w:id="2">${r('a')}</w:moveTo>`, 'ba'],
  ['text deleted in an insertion', `<w:moveFrom w:id="1">${ins(r('a'))}</w:moveFrom>${ins(del('b'))}${r('c')}`, 'c'],
  [
    'one of two branches',
    either(r('a'), r('a')) + either('<w:r/>', r('b')) + `<w:r>${either('<w:t>c</w:t>', '<w:t>c</w:t>')}</w:r>`,
    'abc',
  ],
  ['annotated characters', `<w:r><w:ruby><w:rt>${r('a')}</w:rt><w:rubyBase>${r('漢')}</w:rubyBase></w:ruby></w:r>`, '漢'],
  ['a formula', '<m:oMathPara><m:oMath><m:r><m:t>x</m:t></m:r><m:r><m:t>y</m:t></m:r></m:oMath></m:oMathPara>', 'xy'],
  ['symbol fonts', r('\uf061', '<w:rFonts w:ascii="Symbol"/>') + r('\uf061', '<w:rFonts w:ascii="Arial"/>'), 'α?'],
  ['boxes and arrows', '<w:r><w:sym w:font="Wingdings 2" w:char="F0A3"/><w:sym w:font="Wingdings" w:char="F0E0"/></w:r>', '☐→'],
  ['symbols', '<w:r><w:sym w:font="Symbol" w:char="F0B7"/><w:sym w:font="Wingdings" w:char="F0B7"/><w:sym w:char="41"/></w:r>', '∙?A'],
  ['numbers of fields', '<w:r><w:instrText>AUTONUM</w:instrText></w:r><w:r><w:instrText>LISTNUM</w:instrText></w:r>', '1.2.'],
])('the text of %s', (_name, content, text) => {
  const docx = makeDocx(p(content));
  const runs = docx.getRuns(docx.body);
  expect([docx.text(), docx.getTextOfRuns(runs)]).toEqual([text, text]);
});

test('paragraphs in tables and content controls count, those in text boxes stand beside', () => {
  const table = `<w:tbl><w:tr><w:tc><w:sdt><w:sdtContent>${p('cell')}</w:sdtContent></w:sdt></w:tc></w:tr></w:tbl>`;
  const docx = makeDocx(p(box('box')) + table + p('hidden', '<w:rPr/>').replace('<w:t', '<w:rPr><w:vanish/></w:rPr><w:t') + p(''));
  expect(docx.getParagraphs()).toHaveLength(4);
  expect(docx.getVisibleParagraphs().map((paragraph) => docx.text(paragraph))).toEqual(['', 'cell', '']);
});

const note = (kind: string, id: number, text: string) => `<w:${kind} w:id="${id}">${p(`<w:r><w:${kind}Ref/></w:r>${r(text)}`)}</w:${kind}>`;

test('text boxes and notes follow the paragraph that they belong to', () => {
  const inner = box(p(r('inner') + box('innermost')));
  const body =
    p(r('lever 12') + '<w:r><w:footnoteReference w:id="7"/></w:r>' + either(inner, box('copy'))) +
    p('<w:r><w:endnoteReference w:id="7"/></w:r><w:r><w:footnoteReference w:customMarkFollows="1" w:id="8"/><w:t>*</w:t></w:r>');
  const docx = makeDocx(body, {
    footnotesXml: part(
      'w:footnotes',
      note('footnote', 7, ' a').replace('</w:p>', '<w:r><w:footnoteReference w:id="7"/></w:r></w:p>') +
        `<w:footnote w:id="8">${p('* b')}</w:footnote>`,
    ),
    endnotesXml: part('w:endnotes', note('endnote', 7, ' c')),
  });
  const read = (paragraph: Element) => [
    docx.text(paragraph),
    ...findSideTexts(docx, paragraph).map(({ kind, paragraphs }) => `${kind}: ${docx.text(paragraphs)}`),
  ];
  expect(docx.getParagraphs().map(read)).toEqual([
    ['lever 12¹', 'footnote: ¹ a¹', 'textBox: inner', 'textBox: innermost'],
    ['²*', 'endnote: ² c', 'footnote: * b'],
  ]);
});

test('a paragraph of 20,000 runs is read in line with their number', { retry: 3 }, () => {
  const docx = makeDocx(p(r('a').repeat(20_000)));
  const start = performance.now();
  expect(docx.text()).toHaveLength(20_000);
  expect(performance.now() - start).toBeLessThan(2000);
});

test('runs are split where their text is', () => {
  const docx = makeDocx(p(r('ab') + '<w:r><w:rPr><w:caps/></w:rPr><w:t>ßc</w:t><w:tab/><w:t>d</w:t></w:r>'));
  const texts = () => docx.getRuns(docx.body).map((run) => docx.getTextOfRuns([run]));
  docx.splitWr(1);
  docx.splitWr(4);
  docx.splitWr(5);
  expect(texts()).toEqual(['a', 'b', 'SS', 'C', '\tD']);
  expect([docx.splitWr(2), docx.splitWr(7)]).toEqual([docx.getRuns(docx.body)[2], undefined]);
});

test('a run tells of its tracked change', () => {
  const docx = makeDocx(p(ins(r('a')) + del('b')));
  const [inserted, deleted] = docx.getRuns(docx.body).map((run) => docx.inspectRun(run));
  expect(inserted).toMatchObject({ text: 'a', tagName: 'w:r', changeAttrs: { author: 'A', type: 'insertion' } });
  expect(deleted).toMatchObject({ text: 'b', changeAttrs: { author: 'B', date: null, type: 'deletion' } });
});

test('sections end with the paragraph that holds their properties', () => {
  const section = (width: number) => `<w:sectPr><w:pgSz w:w="${width}" w:h="9"/><w:pgMar w:left="${width + 1}"/></w:sectPr>`;
  const docx = makeDocx(p('a') + p('b', section(1)) + p('c') + section(2));
  expect(docx.getParagraphs().map((paragraph) => docx.getPageSize(paragraph).width)).toEqual([1, 1, 2]);
  expect(docx.getPageMargins(docx.body)).toMatchObject({ left: 2, top: 0 });
});

const movedMark = (name: string) => `<w:rPr><w:${name} w:id="5"/></w:rPr>`;
const moved =
  p(`<w:moveFrom w:id="6">${r('a')}</w:moveFrom>`, movedMark('moveFrom')) +
  p('b') +
  p(`<w:moveTo w:id="7">${r('a')}</w:moveTo>`, movedMark('moveTo')) +
  p('c');

test.each([
  ['joins paragraphs', p(r('a') + del('x'), deletedMark) + p(ins(r('b')), deletedMark) + p('c') + p('d'), 'abc\nd'],
  ['drops a paragraph of deleted text', p(del('x'), deletedMark) + p('b', '<w:jc w:val="center"/>'), 'b'],
  ['keeps a paragraph before a table', `${p('a', deletedMark)}<w:tbl><w:tr><w:tc>${p('b')}</w:tc></w:tr></w:tbl>`, 'a\nb'],
  ['keeps links', p(`<w:hyperlink>${r('a')}</w:hyperlink>`, deletedMark) + p(`<w:hyperlink>${r('b')}</w:hyperlink>`), 'ab'],
  ['leaves moved paragraphs at their new place', moved, 'b\na\nc'],
  [
    'takes a table with its last row',
    `<w:tbl><w:tr><w:trPr><w:del w:id="1" w:author="B"/></w:trPr><w:tc>${p('a')}</w:tc></w:tr></w:tbl>${p('b')}`,
    'b',
  ],
])('accepting all changes %s', (_name, body, text) => {
  const docx = makeDocx(body);
  docx.acceptAllChanges();
  expect(docx.text()).toBe(text);
  expect(docx.wDocument.querySelector(w`ins, del, moveFrom, moveTo, tbl:not(:has(tr))`)).toBeNull();
  expect(docx.wDocument.querySelectorAll(w`hyperlink`)).toHaveLength(body.split('</w:hyperlink>').length - 1);
});

test('rejecting all changes takes inserted paragraphs away and leaves moved ones at their old place', () => {
  const inserted = p(ins(r('x')), deletedMark.replace('w:del', 'w:ins'));
  const docx = makeDocx(moved + inserted + p('d'));
  docx.rejectAllChanges();
  expect(docx.text()).toBe('a\nb\nc\nd');
});

test('rejecting all changes brings deleted text back', () => {
  const field = '<w:del w:id="4"><w:r><w:delInstrText>AUTONUM</w:delInstrText></w:r></w:del>';
  const docx = makeDocx(p(ins(r('a')) + del(' b') + r('c') + field));
  docx.rejectAllChanges();
  expect(docx.text()).toBe('bc1.');
  expect(docx.wDocument.querySelector(w`ins, del, delText`)).toBeNull();
});

test.each([
  ['Unknown namespace: urn:x', '<w:document xmlns:w="urn:x"><w:body/></w:document>'],
  ["can't find body in document", part('w:document', '')],
  ['The part "document" of the Word document is damaged', part('w:document', '<w:body>').slice(0, -5)],
  ['document types are not allowed', `<!DOCTYPE a [<!ENTITY b "bb">]>${part('w:document', '<w:body/>')}`],
])('a document is refused: %s', (message, docXml) => expect(() => Docx.loadFromXml({ docXml })).toThrow(message));
