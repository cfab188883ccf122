import { expect, test } from 'vitest';
import { OoxmlClaimTags } from './claim-tags.ts';
import { DecoratedDocx, type DecorationOptions } from './decorated-docx.ts';
import { ooxmlLibraryConfig } from '../package/library-config.ts';
import { findFaults } from '../testing/check-docx.ts';
import { makeDocx, makePackage, openDocx, p, r } from '../testing/make-docx.ts';

const strike = (text: string) => r(text, '<w:strike/>');
const decorate = (paragraphs: readonly string[], options?: DecorationOptions) =>
  new DecoratedDocx(makeDocx(paragraphs.map((text) => (text.startsWith('<w:p>') ? text : p(text))).join('')), options);
const sections = (document: DecoratedDocx) =>
  document.getVisibleParagraphs().map((paragraph) => {
    const isHeading = document.getBoolProperty(paragraph, 'isSectionHeading', 'specSection');
    return `${document.getSectionKey(paragraph) ?? '-'}${isHeading ? '!' : ''}`;
  });

const patent = [
  'Application Number: 16/123,456',
  'Inventors: see attached',
  'TITLE',
  'Widget with a hinge',
  'BACKGROUND',
  'Widgets are known.',
  'DEFINITIONS',
  'A hinge bends.',
  'CLAIMS',
  '1. (Currently Amended) A device comprising:',
  `<w:p>${r('a ')}${strike('big')}${r(', red hinge; and a [[bad]]')}${r(' widget.')}</w:p>`,
  '2. (Original) The device of claim 1, wherein the hinge is red.',
  '3-4. (Canceled)',
  'ABSTRACT',
  'A widget is described.',
];

test('the sections of a specification', () => {
  const document = decorate(patent);
  expect(sections(document)).toEqual([
    ...['-', '-', 'title!', 'title', 'background!', 'background'],
    ...['office-action!', 'office-action'], // a heading that is none of a specification, beside claims with statuses
    ...['claims!', 'claims', 'claims', 'claims', 'claims', 'abstract!', 'abstract'],
  ]);
  expect(document.getTextBySection('background')).toBe('Widgets are known.');
  expect(document.getContentParagraphsBySection(['claims'], { includeHeadings: true })).toHaveLength(5);
  const [first] = document.getVisibleParagraphs();
  expect(document.getParagraph(document.getParagraphId(first!)!)).toBe(first);
});

test.each([
  ['a short first line is no title', ['A widget', 'BACKGROUND', 'Text.'], 'unknown background! background'],
  ['a title needs no heading', ['Method and apparatus for aligning widgets', 'FIELD', 'Text.'], 'title field! field'],
  [
    'a sub-heading of ours is content',
    ['Method for aligning widgets', 'BACKGROUND', p('SUMMARY', '<w:pStyle w:val="KelvoHeading2"/>')],
    'title background! background',
  ],
])('%s', (_name, lines, expected) => {
  expect(sections(decorate(lines)).join(' ')).toBe(expected);
});

test('claims become HTML claims', () => {
  const html = decorate(patent).extractClaimsHtml().split('\n');
  const parts = (label: string, status: string, body: string) =>
    `<span class="js-claim-label">${label}</span> <span class="js-claim-status">${status}</span> <span class="js-claim-body">${body}</span></p>`;
  expect(html).toEqual([
    `<p class="js-claim js-claim-1">${parts('1.', '(Currently Amended)', 'A device comprising:')}`,
    '<p class="js-claim js-claim-1"><span class="js-claim-body">a <del>big</del>, red hinge; and a <del class="bracket">[[bad]]</del> widget.</span></p>',
    `<p class="js-claim js-claim-2">${parts('2.', '(Original)', 'The device of <span class="js-claim-ref">claim 1</span>, wherein the hinge is red.')}`,
    `<p class="js-claim js-claim-3 js-claim-4">${parts('3-4.', '(Canceled)', '')}`,
  ]);
});

test('a claim of links and moved text', () => {
  const moved = `<w:moveTo w:id="1">${r('2. The device of ')}<w:hyperlink>${r('claim 1, wherein')}</w:hyperlink></w:moveTo>`;
  const gone = `<w:moveFrom w:id="2">${r('2. The device of claim 1, wherein')}</w:moveFrom>`;
  const document = decorate(['CLAIMS', '1. A device comprising a hinge.', `<w:p>${gone}${moved}${r(' the hinge is red.')}</w:p>`]);
  expect(document.extractClaimsHtml().split('\n')[1]).toBe(
    '<p class="js-claim js-claim-2"><del>2. The device of claim 1, wherein</del><span class="js-claim-label">2.</span> ' +
      '<span class="js-claim-status"></span> <span class="js-claim-body"><ins>The device of </ins><span class="js-claim-ref"><ins>claim 1</ins></span>' +
      '<ins>, wherein</ins> the hinge is red.</span></p>',
  );
});

test('claims numbered by a list', () => {
  const item = (text: string) => p(text, '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>');
  const numbering =
    '<w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum>' +
    '<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num>';
  const body =
    p('What is claimed is:') + item('A device comprising a widget and a hinge.') + item('The device of claim 1, wherein the hinge is red.');
  const document = new DecoratedDocx(makeDocx(body, { numbering }));
  const labels = document.annotator.getAnnotations(OoxmlClaimTags.label);
  expect(labels.map((label) => [label.placeholderText, label.contents().length])).toEqual([
    ['1.', 0],
    ['2.', 0],
  ]);
  expect(document.extractClaimsHtml()).toContain(
    '<span class="js-claim-label">2.</span> <span class="js-claim-status"></span> <span class="js-claim-body">The',
  );
});

test('lines joined by breaks become paragraphs where claims begin or go on', () => {
  const lines = ['1. A method comprising:', 'a step of cutting, and', 'sewing.', '2. The method of claim 1, further comprising a pause.'];
  const run = `<w:r><w:rPr><w:b/></w:rPr>${lines.map((line) => `<w:t>${line}</w:t>`).join('<w:br/>')}</w:r>`;
  const document = decorate(['CLAIMS', `<w:p>${run}</w:p>`]);
  expect(document.docx.text().split('\n')).toEqual(['CLAIMS', lines[0], `${lines[1]}\r${lines[2]}`, lines[3]]);
  expect(document.annotator.getAnnotations(OoxmlClaimTags.claim).map(({ tagsArray }) => tagsArray[2])).toEqual(['claim-1', 'claim-2']);
});

test.each([
  ['a widget [[foo]], and', 'a widget, and'],
  ['a widget [[foo]] and', 'a widget  and'],
  ['a [[[foo]]]', 'a [[[foo]]]'],
  ['[[a]]b [[c]][[d]] e[[f]]', 'b  e'],
])('short deletions in "%s"', (text, kept) => {
  const document = decorate([text], { doNotDecorate: true });
  const [paragraph] = document.getParagraphs();
  document.handleDoubleBracketDeletions(paragraph!);
  expect(document.getNonDeletedText(paragraph!)).toBe(kept);
});

test('a decorated document is saved, recognised, and cleaned again', async () => {
  const body = patent.map((text) => (text.startsWith('<w:p>') ? text : p(text))).join('');
  const opened = await openDocx(await makePackage(body));
  const text = opened.docx.text();
  const decorated = new DecoratedDocx(opened.docx);
  const [html, keys] = [decorated.extractClaimsHtml(), sections(decorated)];
  decorated.serialize();
  opened.updateZip();
  const saved = await opened.generateAsync();
  expect(await findFaults(saved)).toEqual([]);

  const again = await openDocx(saved);
  const known = new DecoratedDocx(again.docx);
  known.deserialize();
  expect([known.extractClaimsHtml(), sections(known)]).toEqual([html, keys]);
  expect(known.getTextBySection('claims')).toBe(decorated.getTextBySection('claims'));

  known.undecorate();
  expect(new XMLSerializer().serializeToString(again.docx.documents.document)).not.toMatch(/qv|w:sdt/);
  expect(again.docx.text()).toBe(text);
});

test('runs are cut so that they cover a text', () => {
  const document = decorate([`<w:p>${r('one two ')}${strike('three')}${r(' four')}</w:p>`], { doNotDecorate: true });
  const [paragraph] = document.getParagraphs();
  const read = (runs: readonly Element[]) => runs.map((run) => document.docx.getTextOfRuns([run]));
  expect(read(document.ensureRunBoundsForText(paragraph!, 'two'))).toEqual(['two']);
  expect(read(document.ensureRunBoundsForNonDeletedOffsets(paragraph!, 4, 10))).toEqual(['two', ' ', ' f']);
  expect(document.ensureRunBoundsForText(paragraph!, 'five')).toEqual([]);
  expect(() => document.decorateHtml('<p></p><p></p>')).toThrow('expected 2 visible paragraphs, but found 1');
});

test('controls carry tags, and bookmarks lead to text', () => {
  const document = decorate(
    ['a', 'b', 'c', `<w:p><w:bookmarkStart w:id="12" w:name="x"/><w:bookmarkEnd w:id="12"/>${r('one two')}</w:p>`],
    { doNotDecorate: true },
  );
  const [a, b, c, d] = document.getParagraphs() as [Element, Element, Element, Element];
  const outer = document.annotator.applyTag([a, b, c], 'alpha')!;
  expect(document.annotator.applyTag([a, b, c], 'beta')).toStrictEqual(outer);
  const inner = document.annotator.applyTag([a, b], 'gamma,alpha')!;
  expect([outer.tagString, inner.tagString, outer.contents().length]).toEqual(['qv alpha beta', 'qv gamma alpha', 2]);
  expect(document.annotator.getAnnotationForElement(c, ['x', 'beta'])?.annotation).toBe(outer.annotation);
  expect(document.annotator.getAnnotations('alpha, x')).toHaveLength(2);

  const marked = document.bookmarkManager.bookmarkRuns(d, { text: 'two', start: 0 });
  const again = document.bookmarkManager.bookmarkRuns(d, { text: 'two', start: 4 });
  expect([marked.text, marked.bookmarkStart.getAttribute('w:name'), again.bookmarkStart]).toEqual(['two', 'qv_13', marked.bookmarkStart]);
  const link = document.bookmarkManager.makeHyperlink(marked.bookmarkStart, { anchorText: 'there', tooltip: '“word”  '.repeat(40) });
  expect(link.getAttribute('w:anchor')).toBe('qv_13');
  expect(link.getAttribute('w:tooltip')).toMatch(/^("word" )+"word"?…$/);

  const messages: string[] = [];
  ooxmlLibraryConfig.logger = (message) => messages.push(message);
  const lost = document.bookmarkManager.bookmarkRuns(d, { text: 'three' });
  ooxmlLibraryConfig.reset();
  expect(messages).toEqual(['Could not fuzzily bookmark "three" in "one two"']);
  expect(d.lastElementChild).toBe(lost.bookmarkEnd);
});
