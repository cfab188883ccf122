import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import type { Author } from '../common/author.ts';
import { BookmarkMarkerManager } from './other-markers.ts';
import { QvZipFixed } from './qv-zip-fixed.ts';
import { QvZipFlex } from './qv-zip-flex.ts';
import { DeletionMarkerManager, InsertionMarkerManager } from './suggestion-markers.ts';

const makeZip = (files: Readonly<Record<string, unknown>>) => {
  const zip = new ZipArchive();
  for (const [path, content] of Object.entries(files)) zip.file(path, typeof content === 'string' ? content : JSON.stringify(content));
  return zip;
};

test('writing a document back keeps what was never read', async () => {
  const stored = {
    'spec/index.json': { sections: [{ proxyType: 'claims', id: '1', title: 'Claims', options: {} }], useDifferentFirstPageBanners: true },
    'claims/index.json': { claims: [{ filename: 'a.html', previousStatus: 'original', statusAction: 'cancel' }], numIndependent: 1 },
    'claims/a.html': '<p>A lid.</p>',
    'claims/templates/multiple-dependent-text.json': { default: {}, own: { 'single-parent': 'claim 1' } },
    'parts/parts.json': { series: [{ id: 's', numberingScheme: 'manual', hasFigurePart: false, parts: ['p'] }] },
    'parts/p.json': { name: 'lid' },
  };
  const zip = new QvZipFlex(makeZip(stored));
  await zip.updateZipObj();
  const written = await Promise.all(Object.keys(stored).map(async (path) => [path, await zip.readFile(path)]));
  const index = JSON.parse(written[0]![1]!);
  expect(index).toMatchObject({ useDifferentFirstPageBanners: true, sections: [{}, {}, { proxyType: 'claims' }] });
  expect(Object.fromEntries(written.slice(1))).toEqual(
    Object.fromEntries(
      Object.entries(stored)
        .slice(1)
        .map(([path, content]) => [path, typeof content === 'string' ? content : JSON.stringify(content)]),
    ),
  );
});

test('claims, terms and media are there once', async () => {
  const zip = await QvZipFlex.new(true);
  await zip.setTerm({ html: '<p>Lid</p>' });
  await expect(zip.setTerm({ html: '<b>lid</b>' })).rejects.toThrow('duplicate terms not allowed');
  expect(await zip.ensureClaimPath('a')).toBe(await zip.ensureClaimPath('a', 'original'));
  zip.ensureMediaFile('media/x', new Uint8Array([1]), 'image/png');
  zip.ensureMediaFile('media/x', new Uint8Array([2]), 'image/gif');
  expect([await zip.readFile('media/x/index.json'), await zip.zipObj.file('media/x/original')!.bytes()]).toEqual([
    '{"contentType":"image/png"}',
    new Uint8Array([1]),
  ]);
  await expect(zip.readFile('none')).rejects.toThrow('File not found: none');
});

test.each([
  [['BACKGROUND', 'CLAIMS', 'ABSTRACT'], 'BACKGROUND, briefDescription, detailedDescription, CLAIMS, claims, ABSTRACT'],
  [['SUMMARY', 'ABSTRACT'], 'SUMMARY, briefDescription, detailedDescription, claims, ABSTRACT'],
  [
    ['BRIEF DESCRIPTION OF THE DRAWINGS', 'DETAILED DESCRIPTION'],
    'BRIEF DESCRIPTION OF THE DRAWINGS, briefDescription, DETAILED DESCRIPTION, detailedDescription, claims',
  ],
])('figures and claims find their place among %j', async (headings, expected) => {
  const zip = await QvZipFlex.new();
  for (const title of headings)
    await zip.addSpecSection({ title, featureConfigName: 'default', options: {}, content: `<h2>${title}</h2>` });
  await zip.updateZipObj();
  expect((await zip.getSections()).map((section) => ('proxyType' in section ? section.proxyType : section.title)).join(', ')).toBe(
    expected,
  );
});

test('an older document lists its files anew', async () => {
  const documentMap = ['spec/claims-front-matter.html', 'claims/a.html', 'spec/abstract.html'].map((path) => ({ path }));
  const zip = new QvZipFixed(
    makeZip({ 'spec/index.json': { documentMap }, 'claims/index.json': { claims: ['a.html'] }, 'claims/a.html': '' }),
  );
  await zip.getSpecIndex();
  await zip.ensureClaimPath('b');
  await zip.updateZipObj();
  expect((await zip.getDocumentMap()).map(({ path }) => path)).toEqual([
    'spec/claims-front-matter.html',
    'claims/a.html',
    'claims/b.html',
    'spec/abstract.html',
  ]);
  expect(JSON.parse(await zip.readFile('claims/index.json')).claims).toEqual(['a.html', 'b.html']);
});

test.each([
  [['1', '3'], '1 2 3'],
  [['2C', '1'], '1 2A 2B 2C'],
  [['2A'], '1 2'],
  [['2B', '2'], '1 2A 2B'],
])('the figures %j are made as %s', async (labels, expected) => {
  const figures = await (await QvZipFlex.new()).getDrawingsManager();
  const found = await figures.requestFigures(labels);
  expect(figures.figures.map(({ label }) => label).join(' ')).toBe(expected);
  expect(found.get(labels[0]!)).toBe(figures.figures.at(labels[0] === '1' ? 0 : -1));
});

const author: Author = { uuid: 'a', name: 'Ada' };

async function withSection(html: string) {
  const zip = await QvZipFlex.new();
  const path = await zip.addSpecSection({ title: '', featureConfigName: 'default', options: {}, content: html });
  const show = async () =>
    (await zip.loadHtml(path)).body.innerHTML
      .replace(/<suggestion[^>]*marker-end="(start|end)"[^>]*><\/suggestion>/g, (_, end) => (end === 'start' ? '[' : ']'))
      .replace(/<comment-(start|end)[^>]*><\/comment-\1>/g, (_, end) => (end === 'start' ? '{' : '}'));
  return { zip, path, show };
}
const tag = '<span data-role="tag">lever 12</span>';

test('a change inside a tag dissolves it, a comment ends behind it', async () => {
  const { zip, path, show } = await withSection(`<p>a ${tag}</p><p>a ${tag} b</p>`);
  const nodeToInsert = document.createTextNode('long ');
  await new InsertionMarkerManager(zip).insert({ locator: { path, index: 0, offset: 2 }, author, nodeToInsert });
  expect(await show()).toBe(`<p>a [long ]${tag}</p><p>a ${tag} b</p>`);
  await new DeletionMarkerManager(zip).delete({ locator: { path, index: 0, offset: 13, text: '12' }, author });
  const comments = await zip.getCommentsManager();
  await comments.newThread({ locator: { path, index: 1, offset: 0, text: 'a lever' }, author, timestamp: '', content: '?' });
  expect(await show()).toBe(`<p>a [long ]lever [12]</p><p>{a ${tag}} b</p>`);
  const locator = { path, index: 0, offset: 0, locatorText: 'pot', guid: '1' };
  await expect(comments.insertMarker(locator)).rejects.toThrow('no such locatorText');
});

test('a place has one bookmark', async () => {
  const { zip, path } = await withSection('<p>a lever</p>');
  const bookmarks = new BookmarkMarkerManager(zip);
  const place = { path, index: 0, offset: 2, text: 'lever' };
  const first = await bookmarks.ensureBookmark(place);
  expect([await bookmarks.ensureBookmark(place), bookmarks.makeAnchor(first).title]).toEqual([first, 'lever']);
});
