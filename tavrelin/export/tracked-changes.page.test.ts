import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { openDocument } from '../document-services/session/testing/open-document.ts';
import { parseXml } from '../docx-library/dom/parse-xml.ts';
import { findFaults } from '../docx-library/testing/check-docx.ts';
import { openDocx } from '../docx-library/testing/make-docx.ts';
import { getAllDescendants } from '../editor/fields/model-text.ts';
import { createFieldExportEditor } from './export-editors.ts';
import { serializeDocx, type AnnotationOptions } from './serialize-docx.ts';
import { showChanges } from './testing/show-changes.ts';

/** What "(a" and "a)" stand for in the texts below: where a comment or change begins and ends. */
const marks: Readonly<Record<string, readonly [type: 'insertion' | 'deletion', author: string]>> = {
  i: ['insertion', 'Ann'],
  d: ['deletion', 'Bob'],
};

async function write(html: string, annotationOptions: AnnotationOptions): Promise<string> {
  const { services } = await openDocument({}, { editorConfig: { claimAmending: { shortDeletion: true } } });
  const { claims, comments, spec, suggestions } = services;
  for (const [id, [type, name]] of Object.entries(marks)) suggestions.createSuggestion(id, {}, type, { author: { uuid: name, name } });
  const thread = comments.createThread('c', {});
  thread.addComment('c1', '<p>Why?</p><p>Tell me.</p>');
  thread.addComment('c2', 'Because.');
  const mark = (id: string, end: string) => {
    const [element, name] = id === 'c' ? ['comment', id] : ['suggestion', nameOf(id)];
    return `<${element}-${end} name="${name}"></${element}-${end}>`;
  };
  const stored = html.replaceAll(/\((\w)/g, (_, id: string) => mark(id, 'start')).replaceAll(/(\w)\)/g, (_, id: string) => mark(id, 'end'));
  await claims.addClaim({ html: stored });
  const sectionsToSerialize = spec.dynamicSections.filter(({ proxyType }) => proxyType === 'claims');
  const { blob } = await serializeDocx(services, { sectionsToSerialize, excludeTitle: true, annotationOptions });
  const bytes = new Uint8Array(await blob.arrayBuffer());
  expect(await findFaults(bytes)).toEqual([]);
  return showChanges((await openDocx(bytes)).docx).replace(/^1\. /, '');
}
const nameOf = (id: string) => `${marks[id]![0]}:${id}:${marks[id]![1]}`;

const tracked: AnnotationOptions = { includeComments: true, suggestionsMode: 'suggestions' };
const markup: AnnotationOptions = { suggestionsMode: 'markup' };
const table = (rows: string) => `<figure class="table"><table><tbody>${rows}</tbody></table></figure>`;
const deleted = `data-suggestion-start-before="${nameOf('d')}" data-suggestion-end-after="${nameOf('d')}"`;
const [row, column] = [
  `<p>x</p>${table(`<tr><td>a</td><td>b</td></tr><tr ${deleted}><td>c</td><td>d</td></tr>`)}`,
  `<p>x</p>${table(`<tr><td>a</td><td ${deleted}>b</td></tr><tr><td>c</td><td>d</td></tr>`)}`,
];

test.each([
  ['words', '<p>one (itwoi) (dthreed) four</p>', tracked, 'one [A:two] {B:three} four'],
  ['several paragraphs', '<p>one(i two</p><p>threei) four</p>', tracked, 'one[A: two][A:¶][A:three] four'],
  ['a break', '<p>one(d</p><p>d)two</p>', tracked, 'one{B:¶}two'],
  ['a deletion over an insertion', '<p>(dab(icdi)efd)</p>', tracked, '{B:ab}[A:{B:cd}]{B:ef}'],
  ['an insertion that is deleted again', '<p>(i(dabd)i)</p>', tracked, '[A:{B:ab}]'],
  ['a thread over a change', '<p>one (ctwo (ithreec) fouri)</p>', tracked, 'one <<two [A:three>> four]'],
  ['a table', `<p>one</p>(i${table('<tr><td>a</td></tr>')}i)<p>two</p>`, tracked, 'one¶[A:row][A:a][A:¶]two'],
  [
    'a table with the break',
    `<p>one(d</p>${table('<tr><td>a</td></tr>')}<p>twod) three</p>`,
    tracked,
    'one{B:¶}{B:row}{B:a}{B:¶}{B:two} three',
  ],
  [
    'the end of a paragraph with the picture below',
    `<p>one (dtwo</p><figure class="image" data-suggestion-end-after="${nameOf('d')}"><img></figure><p>three</p>`,
    tracked,
    'one {B:two}¶{B:MISSING CONTENT: image}{B:¶}three',
  ],
  ['a row', row, tracked, 'x¶a¶b¶{B:row}{B:c}{B:¶}{B:d}{B:¶}'],
  [
    'a row below a merged cell',
    `<p>x</p>${table(`<tr><td rowspan="2">a</td><td>b</td></tr><tr ${deleted}><td>c</td></tr>`)}`,
    tracked,
    'x¶a¶b¶{B:row}¶{B:c}{B:¶}',
  ],
  [
    'a column with a merged cell',
    `<p>x</p>${table(`<tr><td rowspan="2" ${deleted}>a</td><td>b</td></tr><tr><td>c</td></tr>`)}`,
    tracked,
    'x¶{B:cell}{B:a}{B:¶}b¶{B:cell}¶c',
  ],
  ['a column', column, tracked, 'x¶a¶{B:cell}{B:b}{B:¶}c¶{B:cell}{B:d}{B:¶}'],
  ['words in a clean copy', '<p>one (itwoi) (dthreed) four</p>', {}, 'one two  four'],
  ['a column in a clean copy', column, {}, 'x¶a¶c'],
  ['words in markup', '<p>one (itwo</p><p>threei) (dfourteend)</p>', markup, 'one _two_¶_three_ ~fourteen~'],
  ['a few letters in markup', '<p>one (dthreed) four</p>', markup, 'one [[three]] four'],
  ['a column in markup', column, markup, 'x¶a¶~b~¶c¶~d~'],
])('%s: comments and changes stand at their words', async (_what, html, options, expected) => {
  expect(await write(html, options)).toBe(expected);
});

test('changes in the header of the first page stay changes', async () => {
  const { services } = await openDocument();
  const { spec, suggestions } = services;
  suggestions.createSuggestion('i', {}, 'insertion', { author: { uuid: 'Ann', name: 'Ann' } });
  await spec.setDifferentFirstPageBanners(true);
  const [start, end] = ['start', 'end'].map((which) => `<suggestion-${which} name="${nameOf('i')}"></suggestion-${which}>`);
  spec.firstPageBannerSections!.header.html = `<p>Draft ${start}two${end}</p>`;
  const { blob } = await serializeDocx(services, { annotationOptions: tracked });
  const bytes = await blob.bytes();
  expect(await findFaults(bytes)).toEqual([]);
  const header = (await ZipArchive.open(bytes)).file('word/header2.xml')!;
  expect(showChanges({ body: parseXml(await header.text()).documentElement })).toBe('Draft [A:two]');
});

test('in markup, a new label is underlined with its number', async () => {
  const { services } = await openDocument();
  services.suggestions.createSuggestion('i', {}, 'insertion', { author: { uuid: 'Ann', name: 'Ann' } });
  const [start, end] = ['start', 'end'].map((which) => `<suggestion-${which} name="${nameOf('i')}"></suggestion-${which}>`);
  const content = `<p>see ${start}<span data-role="label" value="a">Table</span> below${end}</p>`;
  await services.spec.addSectionFromTemplate({ title: 'Tables', options: {}, content, featureConfigName: 'description' });
  const { blob } = await serializeDocx(services, { annotationOptions: markup });
  expect(showChanges((await openDocx(await blob.bytes())).docx)).toContain('see _Table__ 1__ below_');
});

test('a clean copy has no highlight left', async () => {
  const { services } = await openDocument();
  const field = services.spec.fields.find(({ claim }) => !claim)!;
  field.domContainer.html = '<p>a <mark class="marker-yellow">b</mark> c <mark class="marker-yellow">d</mark> e</p>';
  const { content } = createFieldExportEditor(field);
  expect([...getAllDescendants(content)].filter((node) => node.hasAttribute('highlight'))).toEqual([]);
});
