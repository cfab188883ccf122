import { expect, test } from 'vitest';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { SpecSection } from '../../document-services/spec/spec-section.ts';
import { findFaults } from '../../docx-library/testing/check-docx.ts';
import { makePackage, openDocx, p, part, r } from '../../docx-library/testing/make-docx.ts';
import { mergeResponseIntoTemplate } from './merge-response.ts';
import { mergeStyles } from './merge-styles.ts';

const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const word = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
const types = (overrides: readonly string[], defaults: Readonly<Record<string, string>> = {}) =>
  '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>' +
  Object.entries(defaults)
    .map(([name, type]) => `<Default Extension="${name}" ContentType="${type}"/>`)
    .join('') +
  ['document.main:document', ...overrides]
    .map((each) => each.split(':'))
    .map(([type, name = type]) => `<Override PartName="/word/${name}.xml" ContentType="${word}.${type}+xml"/>`)
    .join('') +
  '</Types>';
const relationships = (targets: Readonly<Record<string, string>>) =>
  '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">' +
  Object.entries(targets)
    .map(([id, target]) => {
      const [type, path] = target.split('=');
      return `<Relationship Id="${id}" Type="${office}/${type}" Target="${path}"${path!.startsWith('http') ? ' TargetMode="External"' : ''}/>`;
    })
    .join('') +
  '</Relationships>';

const list = (abstractNumId: number, numId: number, text: string) =>
  `<w:abstractNum w:abstractNumId="${abstractNumId}"><w:nsid w:val="11111111"/><w:lvl w:ilvl="0"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="${text}"/></w:lvl></w:abstractNum><w:num w:numId="${numId}"><w:abstractNumId w:val="${abstractNumId}"/></w:num>`;
const style = (id: string, name: string, format = '') =>
  `<w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${name}"/><w:pPr>${format}</w:pPr></w:style>`;
const level = (number: number, left: number) => style(`KelvoClaimLvl${number}`, `Level ${number}`, `<w:ind w:left="${left}"/>`);
const settings = (mode: number) => part('w:settings', `<w:compat><w:compatSetting w:name="compatibilityMode" w:val="${mode}"/></w:compat>`);
const picture =
  '<w:r><w:drawing><wp:inline><wp:docPr id="1" name="a"/><a:graphic><a:graphicData><a:blip r:embed="rId3"/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>';
const structure =
  '<w:r><w:object><v:shape id="s1"><v:imagedata r:id="rId3"/></v:shape><o:OLEObject Type="Embed" ShapeID="s1" r:id="rId4"/></w:object></w:r>';
const start = (id: number, name: string) => `<w:bookmarkStart w:id="${id}" w:name="${name}"/>`;
const end = (id: number) => `<w:bookmarkEnd w:id="${id}"/>`;
/** Paragraphs that are to be replaced. */
const passage = (id: number, name: string, ...texts: string[]) => start(id, name) + texts.map((text) => p(text)).join('') + end(id);

const makeTemplate = (body: string) =>
  makePackage(body, {
    '[Content_Types].xml': types(['styles', 'settings', 'numbering'], { png: 'image/png' }),
    'word/_rels/document.xml.rels': relationships({
      rId1: 'styles=styles.xml',
      rId2: 'settings=settings.xml',
      rId3: 'image=media/image5.png',
      rId4: 'numbering=numbering.xml',
    }),
    'word/styles.xml': part('w:styles', style('Standard', 'Normal') + level(1, 720) + level(2, 1440)),
    'word/settings.xml': settings(12),
    'word/numbering.xml': part('w:numbering', list(0, 1, 'Firm %1')),
    'word/media/image5.png': 'letterhead',
  });
const makeExported = (body: string) =>
  makePackage(body, {
    '[Content_Types].xml': types(['styles', 'settings', 'numbering'], {
      png: 'image/png',
      bin: 'application/vnd.openxmlformats-officedocument.oleObject',
    }),
    'word/_rels/document.xml.rels': relationships({
      rId1: 'styles=styles.xml',
      rId2: 'settings=settings.xml',
      rId3: 'image=media/image5.png',
      rId4: 'oleObject=embeddings/x.bin',
      rId5: 'hyperlink=https://a.test',
      rId6: 'numbering=numbering.xml',
    }),
    'word/styles.xml': part(
      'w:styles',
      style('Normal', 'Normal') + style('KelvoNumbered', 'Kelvo Numbered', '<w:numPr><w:numId w:val="1"/></w:numPr>'),
    ),
    'word/settings.xml': settings(14),
    'word/numbering.xml': part('w:numbering', list(0, 1, 'Ours %1')),
    'word/media/image5.png': 'picture',
    'word/embeddings/x.bin': 'structure',
  });

const item = (text: string, numId: number, style = 'Normal') =>
  p(text, `<w:pStyle w:val="${style}"/><w:numPr><w:ilvl w:val="0"/><w:numId w:val="${numId}"/></w:numPr>`);
const section = (sourceBookmarkName?: string) => ({ options: { sourceBookmarkName } }) as unknown as SpecSection;
const claims = { proxyType: 'claims', options: {} } as unknown as SpecSection;

async function merge(template: string, { isClaimsOnly = false } = {}) {
  const body =
    p('Title') +
    item('First point', 1) +
    p(r('Picture ') + picture + structure) +
    p('A claim') +
    p(`<w:hyperlink r:id="rId5">${r('End')}</w:hyperlink>`) +
    '<w:sectPr/>';
  const [exported, target] = [await ZipArchive.open(await makeExported(body)), await ZipArchive.open(await makeTemplate(template))];
  const index = new Map([
    [section('flexSection_remarks'), { start: 1, end: 3 }],
    [claims, { start: 3, end: 4 }],
    [section('flexSection_end'), { start: 4, end: 5 }],
  ]);
  await mergeResponseIntoTemplate(exported, target, index, isClaimsOnly);
  const bytes = await target.generateAsync();
  const { docx } = await openDocx(bytes);
  return { docx, bytes, lines: docx.getParagraphs().map((each) => docx.text(each).trim()) };
}

const body =
  p('Letterhead') +
  item('Before', 1, 'Standard') +
  passage(1, 'flexSection_remarks', 'old') +
  p('between') +
  passage(2, 'claims', 'old', 'old') +
  '<w:tbl><w:tr><w:tc><w:p/></w:tc></w:tr></w:tbl>' +
  passage(3, 'flexSection_end', 'old') +
  item('Behind', 1, 'Standard') +
  p('Signature');

test('the response takes the place of the passages, with its lists, pictures, structures and links', async () => {
  const { docx, bytes, lines } = await merge(body);
  expect(lines).toEqual([
    'Letterhead',
    'Firm 1\tBefore',
    'Ours 1\tFirst point',
    'Picture',
    'A claim',
    'End',
    'Firm 2\tBehind',
    'Signature',
  ]);
  expect(await findFaults(bytes)).toEqual([]);
  const zip = await ZipArchive.open(bytes);
  const files = zip.entries.filter(({ path }) => /media|embeddings/.test(path)).map(async (entry) => `${entry.path} ${await entry.text()}`);
  expect(await Promise.all(files)).toEqual([
    'word/media/image5.png letterhead',
    'word/media/image6.png picture',
    'word/embeddings/object7.bin structure',
  ]);
  expect(Array.from(docx.wDocument.querySelectorAll('*|bookmarkStart'), (mark) => mark.getAttribute('w:name'))).toEqual([
    'flexSection_remarks',
    'flexSection_end',
  ]);
});

test('the template keeps its styles and learns the missing ones', async () => {
  const { docx } = await merge(body);
  const styles = Array.from(docx.wStyles.querySelectorAll('*|style'), (each) => [
    each.getAttribute('w:styleId'),
    each.querySelector('*|ind')?.getAttribute('w:left'),
  ]);
  expect(styles.map(([id, left]) => `${id} ${left ?? ''}`.trim())).toEqual([
    'Standard',
    'KelvoClaimLvl1 720',
    'KelvoClaimLvl2 1440',
    'KelvoClaimLvl3 2160',
    'KelvoClaimLvl4 2880',
    'KelvoClaimLvl5 3600',
    'KelvoClaimLvl6 4320',
    'KelvoNumbered',
  ]);
  expect(docx.getParagraphs().map((each) => docx.computeParagraphStyle(each).styleId)[2]).toBe('Standard');
});

test('in a template without styles of ours, the text looks like its neighbours', () => {
  const parse = (styles: string) => new DOMParser().parseFromString(part('w:styles', styles), 'text/xml');
  const size = '</w:pPr><w:rPr><w:sz w:val="24"/></w:rPr><w:pPr>';
  const exported = [style('KelvoNormal', 'a', size), style('KelvoHeading1', 'b', size), style('KelvoBullet', 'c', size)].join('');
  const template = parse(style('Titre1', 'heading 1') + style('Firm', 'Firm Body'));
  expect([...mergeStyles(parse(exported), template, new Map(), 'Firm')]).toEqual([
    ['KelvoNormal', 'Firm'],
    ['KelvoHeading1', 'Titre1'],
  ]);
  expect([template.querySelectorAll('*|style').length, template.querySelectorAll('*|sz').length]).toEqual([3, 0]);
});

test('a cover page keeps its own header', async () => {
  const cover = p(start(1, 'flexSection_remarks') + r('old') + end(1), '<w:sectPr/>');
  const { docx } = await merge(cover + passage(2, 'claims', 'old') + '<w:sectPr/>');
  const sections = [...docx.wDocument.querySelectorAll('*|sectPr')];
  expect(sections.map(({ parentElement }) => parentElement!.closest('*|p')?.textContent)).toEqual(['Picture ', undefined]);
});

test.each([
  ['claims only', body, true, ['A claim']],
  ['no passages', p('Letterhead') + '<w:sectPr/>', false, ['Letterhead', 'Ours 1\tFirst point', 'Picture', 'A claim', 'End']],
  [
    'an end without its start, and the other way round',
    p('A') + start(8, 'flexSection_x') + end(9) + passage(1, 'claims', 'old') + p('B'),
    false,
    ['A', 'Ours 1\tFirst point', 'Picture', 'A claim', 'End', 'B'],
  ],
  [
    'a passage inside another',
    p('A') + start(1, 'flexSection_x') + p('old') + passage(2, 'claims', 'old') + end(1) + p('B'),
    false,
    ['A', 'Ours 1\tFirst point', 'Picture', 'A claim', 'End', 'B'],
  ],
  [
    'a passage in the last paragraph of another',
    p('A') + start(1, 'flexSection_x') + p('old') + p(start(2, 'claims') + r('old') + end(1) + end(2)) + p('B'),
    false,
    ['A', 'Ours 1\tFirst point', 'Picture', 'A claim', 'End', 'B'],
  ],
  [
    'one passage inside a table',
    `<w:tbl><w:tr><w:tc>${p(start(1, 'flexSection_x') + r('old') + end(1))}</w:tc></w:tr></w:tbl>${passage(2, 'claims', 'old')}${passage(3, 'flexSection_end', 'old')}`,
    false,
    ['', 'Ours 1\tFirst point', 'Picture', 'A claim', 'End'],
  ],
])('a template with %s', async (_name, template, isClaimsOnly, expected) => {
  const { bytes, lines } = await merge(template, { isClaimsOnly });
  expect(lines).toEqual(expected);
  expect(await findFaults(bytes)).toEqual([]);
});
