import { expect, test } from 'vitest';
import { findDifferences } from '../common/text/differences.ts';
import { fixtureNames, loadFixture, makePackage, openDocx, p, part, r } from '../docx-library/testing/make-docx.ts';
import { blockText, listBlocks } from './html-blocks.ts';
import { fromDocxZip, type DocxImportResult } from './import-word-document.ts';
import { getMissingContentHandlers } from './missing-content.ts';

async function importFile(bytes: Uint8Array): Promise<DocxImportResult> {
  const docxZip = await openDocx(bytes);
  return fromDocxZip(docxZip, { trackChanges: true, missingContentHandlers: getMissingContentHandlers(docxZip) });
}

/** The kind of each entry, then its blocks. */
async function readDocument({ qvZip }: DocxImportResult): Promise<string[]> {
  const map = await qvZip.getDocumentMap();
  const texts = map.map(async ({ path }) => {
    const blocks = listBlocks((await qvZip.loadHtml(path)).body).map((block) => `${block.localName}:${blockText(block)}`);
    return [path.replace(/\/.*(?=\/)|[\da-f-]{36}/g, '').replace('.html', ''), ...blocks].join('|');
  });
  return Promise.all(texts);
}

const wordsOf = (text: string) => text.match(/[\p{L}\p{N}]+/gu) ?? [];

test.each(fixtureNames)('every word of %s arrives once, in its order', async (name) => {
  const bytes = await loadFixture(name);
  const { docx } = await openDocx(bytes);
  const runs = docx.getVisibleParagraphs().map((paragraph) => docx.getRuns(paragraph).map((run) => docx.inspectRun(run).text));
  const expected = wordsOf(runs.map((texts) => texts.join('')).join('\n')).join('');
  const result = await importFile(bytes);
  const title = new DOMParser().parseFromString(await result.qvZip.getTitle(), 'text/html').body.textContent;
  const found = wordsOf(
    [title, ...(await readDocument(result)).map((entry) => entry.replace(/(^|\|)[\w-]+(?=[:|]|$):?/g, '\n'))].join('\n'),
  ).join('');
  // list numbers are no text in Word
  const lost = findDifferences([...expected], [...found]).filter(({ from, to }) => to > from);
  expect(lost.map(({ from, to }) => expected.slice(from, to))).toEqual([]);
});

const comment = (id: number, text: string) =>
  `<w:comment w:id="${id}" w:author="KV: Ines" w:date="2024-03-05T10:00:00Z"><w:p w14:paraId="0000000${id}">${r(text)}</w:p></w:comment>`;
const commented = (id: number, text: string) =>
  `<w:commentRangeStart w:id="${id}"/>${r(text)}<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r>`;
const by = 'w:author="Ada" w:date="2024-03-05T10:00:00Z"';
const inserted = (text: string) => `<w:ins w:id="90" ${by}>${r(text)}</w:ins>`;
const deleted = (text: string) => `<w:del w:id="91" ${by}><w:r><w:delText xml:space="preserve">${text}</w:delText></w:r></w:del>`;

const patent = [
  p(commented(1, 'Shutter with a guide rail')),
  p('TECHNICAL FIELD'),
  p('[0001] This is about shutters.'),
  p('BRIEF DESCRIPTION OF THE DRAWINGS'),
  p('FIG. 1 is a view of a shutter.'),
  p('FIGS. 2A and 2B are views of a guide rail.'),
  p('DETAILED DESCRIPTION'),
  p('Shutters are known.'),
  p('FIG. 1 shows a shutter 100 with a slat 102.'),
  p('<m:oMath><m:sSup><m:e><m:r><m:t>x</m:t></m:r></m:e><m:sup><m:r><m:t>2</m:t></m:r></m:sup></m:sSup></m:oMath>'),
  p('FIG. 2A shows a guide rail 200.'),
  `<w:tbl><w:tblGrid><w:gridCol w:w="1"/><w:gridCol w:w="1"/></w:tblGrid><w:tr><w:tc>${p('a')}</w:tc><w:tc>${p('b')}</w:tc></w:tr></w:tbl>`,
  p('<w:commentRangeStart w:id="3"/>' + r('The examples limit nothing.')),
  p(r('Nor do') + '<w:commentRangeEnd w:id="3"/>' + r(' the drawings.')),
  p('CLAIMS'),
  p(`${r('1. ')}${inserted('Any')}${r(' shutter comprising a ')}${deleted('wooden ')}${r('slat')}${inserted(' of metal')}${r('.')}`),
  p(deleted('It is quiet.'), '<w:rPr><w:del w:id="94" w:author="Ada" w:date="2024-03-05T10:00:00Z"/></w:rPr>'),
  p(`${r('3. ')}${deleted('The')}${r(' shutter of claim 1, ')}${commented(2, 'wherein')}${r(' it runs.')}`),
  p('ABSTRACT'),
  p('A shutter is shown.'),
];

test('a Word document becomes an application', async () => {
  const comments = part('w:comments', comment(1, 'Shorter?') + comment(2, 'Why?') + comment(3, 'True?'));
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
  const contentTypes =
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
    `<Override PartName="/word/document.xml" ContentType="${type}.document.main+xml"/>` +
    `<Override PartName="/word/comments.xml" ContentType="${type}.comments+xml"/></Types>`;
  const result = await importFile(
    await makePackage(patent.join(''), { 'word/comments.xml': comments, '[Content_Types].xml': contentTypes }),
  );
  expect([await result.qvZip.getTitle(), ...(await readDocument(result))]).toEqual([
    '<p>Shutter with a guide rail</p>',
    'spec/|h4:TECHNICAL FIELD|p:This is about shutters.',
    'spec/|h4:BRIEF DESCRIPTION OF THE DRAWINGS',
    'drawings/brief-description|p:FIG. 1 is a view of a shutter.',
    'drawings/brief-description|p:FIG. 2A and FIG. 2B are views of a guide rail.',
    'drawings/brief-description',
    'spec/|h4:DETAILED DESCRIPTION|p:Shutters are known.',
    'drawings/detailed-description|p:FIG. 1 shows a shutter 100 with a slat 102.|p:x2',
    'drawings/detailed-description|p:FIG. 2A shows a guide rail 200.|p:a|p:b',
    'drawings/detailed-description',
    'spec/|p:The examples limit nothing.|p:Nor do the drawings.',
    'spec/|h4:CLAIMS',
    'claims/|p:Any shutter comprising a wooden slat of metal.|p:It is quiet.',
    'claims/|p:The shutter of claim 1, wherein it runs.',
    'spec/|h4:ABSTRACT|p:A shutter is shown.',
  ]);

  const { qvZip, annotations, paragraphMap } = result;
  const placed = annotations.map(({ type, author, locator }) => [type, author.name, locator.path.split('/')[0], locator.index]);
  expect(placed).toEqual([
    ['insertion', 'Ada', 'claims', 0],
    ['deletion', 'Ada', 'claims', 0],
    ['insertion', 'Ada', 'claims', 0],
    ['deletion', 'Ada', 'claims', 1],
    ['deletion', 'Ada', 'claims', 0],
    ['comment', 'Ines', 'claims', 0],
    ['comment', 'Ines', 'spec', 0],
    ['comment', 'Ines', 'spec', 0],
  ]);
  const threads = (await qvZip.getCommentThreads()).map(({ context, comments }) => [context, comments[0]!.content]);
  expect(threads).toEqual([
    [{ type: 'text', value: 'wherein' }, '<p>Why?</p>'],
    [{ type: 'text', value: 'TECHNICAL FIELD' }, '<p>Shorter?</p>'],
    [{ type: 'text', value: 'The examples limit nothing.\nNor do' }, '<p>True?</p>'],
  ]);
  expect(qvZip.partsService.seriesList.map(({ parts }) => parts.map(({ name, manualNumber }) => `${name} ${manualNumber}`))).toEqual([
    ['shutter 100', 'slat 102'],
    ['guide rail 200'],
  ]);
  const [, reference] = (await qvZip.getClaimset()).claims;
  expect([reference!.claimReference, reference!.parentNumbers]).toEqual(['claim 1', [1]]);
  expect(paragraphMap).toHaveLength(patent.length);
});

/** "[" and "]" around what is inserted, "{" and "}" around what is deleted, "|" behind each paragraph. */
function showChanges(body: Element): string {
  const sign = (name: string, isStart: boolean) => (name.startsWith('insertion') ? '[]' : '{}')[isStart ? 0 : 1]!;
  for (const marker of body.querySelectorAll('suggestion'))
    marker.replaceWith(sign(marker.getAttribute('suggestion-type')!, marker.getAttribute('data-marker-end') === 'start'));
  for (const row of body.querySelectorAll<HTMLElement>('tr')) {
    const { suggestionStartBefore: start, suggestionEndAfter: end } = row.dataset;
    row.before(...(start?.split(',').map((name) => sign(name, true)) ?? []));
    row.after(...(end?.split(',').map((name) => sign(name, false)) ?? []));
  }
  return body.innerHTML.replace(/<\/p>/g, '|').replace(/<[^>]*>/g, '');
}

const marked = (change: 'ins' | 'del') => `<w:${change} w:id="92" ${by}/>`;
const ended = (change: 'ins' | 'del') => `<w:rPr>${marked(change)}</w:rPr>`;
const byBob = (content: string) => `<w:ins w:id="93" ${by.replace('Ada', 'Bob')}>${content}</w:ins>`;
const row = (text: string, change = '') => `<w:tr>${change && `<w:trPr>${change}</w:trPr>`}<w:tc>${text}</w:tc></w:tr>`;
const merged = (text: string, merge: string) => `<w:tcPr><w:vMerge w:val="${merge}"/></w:tcPr>${text}`;
const table = (...rows: string[]) => `<w:tbl><w:tblGrid><w:gridCol w:w="1"/></w:tblGrid>${rows.join('')}</w:tbl>`;
test.each([
  ['a word before the first one', p(r('[0001] ') + inserted('Most') + r(' seals wear.')), '[Most] seals wear.|'],
  ['words between blanks', p(r('One ') + inserted(' or two ') + r(' seals')), 'One [&nbsp;or two ]&nbsp;seals|'],
  ['a new paragraph', p(r('One'), ended('ins')) + p(inserted('two')) + p('three'), 'One[|two]|three|'],
  ['a paragraph that goes', p('One') + p(deleted('two'), ended('del')) + p('three'), 'One|{two|}three|'],
  ['a last paragraph that goes', p('One') + p(deleted('two'), ended('del')), 'One{|two}|'],
  ['two paragraphs that become one', p('One ', ended('del')) + p('two'), 'One&nbsp;{|}two|'],
  ['what one author inserts and another deletes', p(r('One') + byBob(deleted(' or two') + r(' three'))), 'One[{ or two} three]|'],
  ['two new rows', table(row(p('a')), row(p(inserted('b')), marked('ins')), row(p(inserted('c')), marked('ins'))), 'a|[b|c|]'],
  ['a new row that another author deletes', table(row(p('a')), row(p(byBob(deleted('b'))), marked('ins') + marked('del'))), 'a|[{[b]|]}'],
  ['a merged cell', table(row(merged(p('a'), 'restart')), row(merged(p('', ended('del')), 'continue'), marked('del'))), 'a|{}'],
  [
    'a text that goes with the table below',
    p(deleted('One'), ended('del')) + table(row(p(deleted('a'), ended('del')), marked('del'))) + p(`${deleted('two')}${r(' three')}`),
    '{One|a|two} three|',
  ],
])('%s: tracked changes take in breaks and rows', async (_what, body, expected) => {
  const { qvZip } = await importFile(await makePackage(p('BACKGROUND') + body));
  const [{ path }] = (await qvZip.getDocumentMap()) as [{ path: string }];
  const text = showChanges((await qvZip.loadHtml(path)).body);
  expect(text).toBe(`BACKGROUND${expected}`);
  expect(await qvZip.getSuggestions()).toHaveLength(text.match(/[[{]/g)!.length);
});

test.each([
  ['more claims', `${r('2. The shutter of claim 1')}${inserted(' or 3')}${r(', in white.')}`, '[-claim 1-][+claim 1 or 3+], in white.'],
  ['fewer claims', `${r('2. The shutter of claim 1')}${deleted(' or 3')}${r(', in white.')}`, '[-claim 1 or 3-][+claim 1+], in white.'],
  [
    'another claim, and words behind it',
    `${r('2. The shutter of claim ')}${deleted('3')}${inserted('1, being new')}${r(', in white.')}`,
    '[-claim 3-][+claim 1+][+, being new+], in white.',
  ],
])('a changed reference is replaced as a whole: %s', async (_name, claim, expected) => {
  const body = [p('What is claimed is:'), p('1. A shutter comprising a slat.'), p(claim), p('3. A shutter comprising a rail.')];
  const { qvZip } = await importFile(await makePackage(body.join('')));
  const { innerHTML } = (await qvZip.getClaimset()).claims[1]!.document.body;
  const marks = { 'insertion start': '[+', 'insertion end': '+]', 'deletion start': '[-', 'deletion end': '-]' };
  const text = innerHTML
    .replace(/<suggestion [^>]*type="(\w+)" data-marker-end="(\w+)">/g, (_, type, end) => marks[`${type} ${end}` as keyof typeof marks])
    .replace(/<[^>]*>/g, '');
  expect(text.trim()).toBe(`The shutter of ${expected}`);
});

test('typed and automatic numbers give the same application', async () => {
  const level = (id: number, text: string) =>
    `<w:abstractNum w:abstractNumId="${id}"><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/></w:lvl></w:abstractNum>`;
  const lists = [1, 2].map((id) => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`).join('');
  const numbering = part('w:numbering', level(1, '[000%1]') + level(2, '%1.') + lists);
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
  const contentTypes =
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
    `<Override PartName="/word/document.xml" ContentType="${type}.document.main+xml"/>` +
    `<Override PartName="/word/numbering.xml" ContentType="${type}.numbering+xml"/></Types>`;
  const first = `${r('The shutter of claim 2')}${inserted(', which is no curtain')}${r(', where')}${deleted('by')}${inserted('in')}${r(':')}`;
  const last = `${r('the slat is ')}${inserted('very ')}${r('long.')}`;
  const read = async (isTyped: boolean) => {
    const numbered = (list: number, number: string, text: string) =>
      isTyped
        ? p(text.startsWith('<') ? r(`${number} `) + text : `${number} ${text}`)
        : p(text, `<w:numPr><w:ilvl w:val="0"/><w:numId w:val="${list}"/></w:numPr>`);
    const body = [
      p('BACKGROUND'),
      numbered(1, '[0001]', 'Shutters rattle.'),
      p('What is claimed is:'),
      numbered(2, '1.', 'A shutter comprising:'),
      p('a slat.'),
      numbered(2, '2.', 'The shutter of claim 1, wherein the slat bends.'),
      // a list gives each paragraph a number, so that its clauses are divided by line breaks
      numbered(2, '3.', isTyped ? first : `${first}<w:r><w:br/></w:r>${last}`),
      ...(isTyped ? [p(last)] : []),
    ];
    const result = await importFile(
      await makePackage(body.join(''), { 'word/numbering.xml': numbering, '[Content_Types].xml': contentTypes }),
    );
    return [await readDocument(result), (await result.qvZip.getClaimset()).claims.map(({ parentNumbers }) => parentNumbers)];
  };
  const typed = await read(true);
  expect(typed).toEqual([
    [
      'spec/|h4:BACKGROUND|p:Shutters rattle.',
      'drawings/brief-description',
      'drawings/detailed-description',
      'spec/|h4:What is claimed is:',
      'claims/|p:A shutter comprising:|p:a slat.',
      'claims/|p:The shutter of claim 1, wherein the slat bends.',
      'claims/|p:The shutter of claim 2, which is no curtain, wherebyin:|p:the slat is very long.',
    ],
    [[], [1], [2]],
  ]);
  expect(await read(false)).toEqual(typed);
});

test('where a document without drawings would describe them is before its detailed description', async () => {
  const headings = ['BACKGROUND', 'SUMMARY', 'DETAILED DESCRIPTION', 'EXAMPLES', 'CLAIMS'];
  const { qvZip } = await importFile(await makePackage(headings.map((heading) => p(heading) + p('1. A salt.')).join('')));
  const sections = await qvZip.getSections();
  expect(sections.flatMap((section) => ('proxyType' in section ? section.proxyType : []))).toEqual([
    'briefDescription',
    'detailedDescription',
    'claims',
  ]);
});

test('what cannot be read leaves a visible place and a word to the user', async () => {
  const note = part('w:footnotes', `<w:footnote w:id="1">${p('A note.')}</w:footnote>`);
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
  const contentTypes =
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
    `<Override PartName="/word/document.xml" ContentType="${type}.document.main+xml"/>` +
    `<Override PartName="/word/footnotes.xml" ContentType="${type}.footnotes+xml"/></Types>`;
  const chart = '<w:r><w:drawing><a:graphic><a:graphicData/></a:graphic></w:drawing></w:r>';
  const wordArt = '<w:r><w:pict><v:shape><v:textpath string="Good"/></v:shape></w:pict></w:r>';
  const body = p(`${wordArt}${r(' sales: ')}${chart}<w:r><w:footnoteReference w:id="1"/></w:r>`);
  const result = await importFile(await makePackage(body, { 'word/footnotes.xml': note, '[Content_Types].xml': contentTypes }));
  expect((await readDocument(result))[0]).toBe('spec/|p:Good sales: MISSING DRAWING¹|p:A note.');
  expect(result.notices).toEqual([
    'Notes and text boxes of the Word file stand below their paragraphs, marked in blue.',
    'One picture or object of the Word file could not be read: “MISSING”, marked in yellow, stands in its place.',
  ]);
});
