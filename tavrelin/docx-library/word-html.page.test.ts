import { expect, test } from 'vitest';
import { loadFixture, makeDocx, openDocx, p, part, r } from './testing/make-docx.ts';
import { extractHtml, isComment, wpToHtml, type WordHtmlOptions } from './word-html.ts';

const convert = (content: string, properties = '', options?: WordHtmlOptions, numbering = '') => {
  const docx = makeDocx(p(content, properties), { numbering });
  return wpToHtml(docx, docx.getParagraphs()[0]!, 4, options);
};
const [bold, italic] = ['<w:b/>', '<w:i/>'];
const list = (text: string, type = 'decimal') =>
  `<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="${type}"/><w:lvlText w:val="${text}"/></w:lvl></w:abstractNum>` +
  '<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
const numbered = '<w:numPr><w:numId w:val="1"/></w:numPr>';
const number = (text: string, more = '') => `<span class="autoNumbered"${more}>${text}</span>`;

test.each([
  ['runs of one look', r('a', bold) + r('b', bold) + r('c', bold + italic) + r('d', italic), '<b>ab<i>c</i></b><i>d</i>'],
  [
    'looks inside each other',
    r('a', `${bold}${italic}<w:strike/><w:vertAlign w:val="superscript"/>`),
    '<b><i><del><sup>a</sup></del></i></b>',
  ],
  [
    'small letters that are moved up or down',
    r('H') + r('2', '<w:position w:val="-2"/><w:sz w:val="19"/>') + r('O', '<w:position w:val="1"/>'),
    'H<sub>2</sub>O',
  ],
  [
    'marked text',
    r('a', '<w:highlight w:val="red"/>') + r('b', '<w:highlight w:val="none"/>'),
    '<mark data-oox-highlight-color="red">a</mark>b',
  ],
  ['breaks', '<w:r><w:t>a</w:t><w:br/><w:t>b</w:t></w:r>', 'a<br>b'],
  [
    'a note, whose mark is raised once',
    '<w:r><w:rPr><w:vertAlign w:val="superscript"/></w:rPr><w:footnoteReference w:id="1"/></w:r>',
    '<mark data-oox-highlight-color="blue">¹</mark>',
  ],
  ['a drawing of text boxes, which are read beside it', `<w:r><w:drawing><w:txbxContent>${p('a')}</w:txbxContent></w:drawing></w:r>`, ''],
  ['foreign markup', r('&lt;img src=x onerror=alert(1)&gt;'), '&lt;img src=x onerror=alert(1)&gt;'],
  ['short deletions', r('a widget [[fo') + r('o]], and', bold), 'a widget <del class="bracket">[[foo]]</del><b>, and</b>'],
  [
    'tracked changes',
    `<w:ins w:id="1">${r('a')}</w:ins><w:del w:id="2"><w:r><w:delText>b</w:delText></w:r></w:del>`,
    '<ins>a</ins><del>b</del>',
  ],
])('%s', (_name, content, html) => expect(convert(content).p.innerHTML).toBe(html));

test.each([
  ['a space after the number', 'A device', '%1.', `${number('1. ')}A device`],
  ['the number ends where the text begins', '. A device', '%1', `${number('1.')} A device`],
  ['a character of two halves moves as one', '😀 A device', '%1', `${number('1😀')} A device`],
  ['a quotation mark stays at its word', '“Device” means', '%1', `${number('1 ')}“Device” means`],
  ['letters of other languages stay', 'Élan', '%1', `${number('1 ')}Élan`],
])('list numbers: %s', (_name, text, level, html) => {
  expect(convert(text, numbered, {}, list(level)).p.innerHTML).toBe(html);
});
test('bullets are told from numbers', () => {
  expect(convert('a', numbered, {}, list('\uf0b7', 'bullet')).p.innerHTML).toBe(`${number('• ', ' data-is-bullet="true"')}a`);
});

test.each([
  ['tabs at the start', '<w:r><w:tab/><w:tab/><w:t>a</w:t><w:tab/><w:t>b</w:t></w:r>', '', 'text-indent:72px;', 'a b'],
  ['indents', r('a'), '<w:ind w:left="720" w:hanging="360"/>', 'margin-left:36px; text-indent:-18px;', 'a'],
  ['nothing worth an indent', r('a'), '<w:ind w:left="60"/>', null, 'a'],
])('%s', (_name, content, properties, style, text) => {
  const { p: html } = convert(content, properties);
  expect([html.getAttribute('style'), html.textContent]).toEqual([style, text]);
});

test('marks stand for what HTML cannot carry', () => {
  const equation = '<m:oMath><m:r><m:t>x</m:t></m:r></m:oMath>';
  const textBox = `<w:drawing><w:txbxContent>${p('<w:r><w:drawing/></w:r>')}</w:txbxContent></w:drawing>`;
  const content = `<w:r>${textBox}<w:drawing/></w:r><w:r>${textBox}</w:r>${equation}${equation}<w:r><w:object><v:shape/><o:OLEObject ProgID="x"/></w:object></w:r><m:oMath/>`;
  const { p: html, missing } = convert(content);
  expect(html.textContent).toBe('MISSING DRAWINGxxMISSING OBJECTMISSING EQUATION');
  expect(missing.map(({ selector }) => selector.replace(/_4_.*/, ''))).toEqual(
    ['r', 'oMath', 'oMath', 'OLEObject', 'oMath'].map((name) => `mark.missing${name === 'OLEObject' ? 'oleobject' : 'content'}__p`),
  );
  for (const { selector, wr } of missing) {
    const mark = html.querySelector(selector)!;
    expect(mark.textContent).toContain(wr.textContent);
    mark.remove(); // equal content has equal marks, which are replaced one by one
  }
  expect(html.textContent).toBe('');
});

test('tracked changes become records, and the text is that before them', () => {
  const change = (kind: 'ins' | 'del', text: string, author = 'A') =>
    `<w:${kind} w:id="7" w:author="${author}" w:date="D"><w:r><w:${kind === 'del' ? 'delText' : 't'}>${text}</w:${kind === 'del' ? 'delText' : 't'}></w:r></w:${kind}>`;
  const content = r('one ') + change('ins', 'two') + change('ins', 'three') + change('del', 'four', 'B') + r(' five');
  const { p: html, annotations } = convert(content, numbered, { trackChanges: true }, list('%1.'));
  expect(html.textContent).toBe('1. one four five');
  const common = { date: 'D', selector: '*|ins[*|id="7"]' };
  expect(annotations).toEqual([
    { ...common, type: 'insertion', author: 'A', text: 'twothree', locator: { index: 4, offset: 7, text: '', locatorText: 'four five' } },
    {
      ...common,
      selector: '*|del[*|id="7"]',
      type: 'deletion',
      author: 'B',
      locator: { index: 4, offset: 15, text: 'four', locatorText: 'four five' },
    },
  ]);
});

test('moved text is deleted at its old place and inserted at the new one', () => {
  const move = (name: string) => `<w:${name} w:id="7" w:author="A"><w:hyperlink>${r('moved')}</w:hyperlink></w:${name}>`;
  const { p: html, annotations } = convert(`${move('moveFrom')}${r(' and ')}${move('moveTo')}`, '', { trackChanges: true });
  expect(html.textContent).toBe('moved and ');
  expect(annotations.map(({ type, selector, locator }) => [type, selector, locator.offset])).toEqual([
    ['deletion', '*|moveFrom[*|id="7"]', 0],
    ['insertion', '*|moveTo[*|id="7"]', 10],
  ]);
});

test('a comment without a range stands where the text refers to it', () => {
  const comment = (id: number) => `<w:comment w:id="${id}">${p(`comment ${id}`)}</w:comment>`;
  const refer = (id: number) => `<w:r><w:commentReference w:id="${id}"/></w:r>`;
  const range = (edge: string) => `<w:commentRange${edge} w:id="1"/>`;
  const docx = makeDocx(p(r('a') + refer(0) + range('Start') + r('b')) + p(r('c') + range('End') + refer(1)), {
    commentsXml: part('w:comments', comment(0) + comment(1)),
  });
  const found = docx.getParagraphs().flatMap((paragraph, index) => wpToHtml(docx, paragraph, index).annotations.filter(isComment));
  expect(found.map(({ ooxCommentId, locator }) => [ooxCommentId, locator])).toEqual([
    ['0', { index: 0, offset: 1, text: '', locatorText: 'b' }],
    ['1', { index: 0, offset: 1, text: 'b', locatorText: 'b' }],
    ['1', { index: 1, offset: 0, text: 'c', locatorText: '' }], // where it ends
  ]);
});

test('a crafted id does not become part of a selector', () => {
  const { annotations } = convert(`<w:ins w:id="&quot;], *">${r('a')}</w:ins>`, '', { trackChanges: true });
  expect(annotations[0]!.selector).toBe('*|ins[*|id=""]');
});

test('comments with their replies, dates and places', async () => {
  const { docx } = await openDocx(await loadFixture('comments.docx'));
  const found = docx.getParagraphs().flatMap((paragraph, index) => wpToHtml(docx, paragraph, index).annotations);
  const comments = found.filter(isComment);
  const ids = new Set(comments.map(({ ooxCommentId }) => ooxCommentId));
  const replies = comments.filter(({ ooxParentCommentId }) => ooxParentCommentId);
  expect([found.length, ids.size, replies.length]).toEqual([20, 20, 8]);
  expect(replies.every(({ ooxParentCommentId }) => ids.has(ooxParentCommentId!))).toBe(true);
  for (const { locator } of comments) expect(docx.getParagraphs()[locator.index]!.textContent).toContain(locator.text);
});

test('hidden paragraphs are left out, claims are marked', () => {
  const docx = makeDocx(p(r('a', '<w:vanish/>')) + p('CLAIMS') + p('1. A device comprising a hinge.'), { headerXml: part('w:hdr', '') });
  expect(extractHtml(docx)).toBe(
    '<p>CLAIMS</p>\n<p class="js-claim js-claim-1"><span class="js-claim-label">1.</span> <span class="js-claim-status"></span> ' +
      '<span class="js-claim-body">A device comprising a hinge.</span></p>',
  );
});
