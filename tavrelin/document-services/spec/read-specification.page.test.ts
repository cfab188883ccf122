/*
 * Runs the readers of sections and of headers and footers on documents built in memory.
 * `documentOf` makes such a document from an index and some texts, and `outline` shortens the
 * sections that were read to strings, so that order, paths and HTML are compared at once. The
 * cases go from an index without a list, through a list with wrong entries, to a lost index, and
 * end with headers and footers, missing or stored.
 */
import { expect, test } from 'vitest';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { readSpecSections } from './read-specification.ts';
import { doneSpecMigrations } from './section-migrations.ts';
import { readStaticSections } from './static-sections.ts';
import type { SpecSectionsData } from './stored-specification.ts';

/**
 * A null index leaves `spec/index.json` out altogether. The names in `texts` stand without folder
 * and ending: `background` becomes `spec/background.html`.
 */
const documentOf = (index: unknown, texts: Readonly<Record<string, string>> = {}) => {
  const filesystem = new MemoryFilesystem();
  if (index) filesystem.createFile('spec/index.json').setJson(index);
  for (const [name, html] of Object.entries(texts)) filesystem.createFile(`spec/${name}.html`).setHtml(html);
  return filesystem;
};
/** The kind of a proxy section, the path and text of any other. */
const outline = ({ sections }: SpecSectionsData) =>
  sections.map((entry) => ('proxyData' in entry ? entry.proxyData.proxyType : `${entry.path.slice(5, -5)}: ${entry.html}`));

test('an old specification becomes sections with headings, numbered paragraphs and captions of their own', async () => {
  // The index has neither `sections` nor `migrations`, so the fixed layout is used, headings are
  // put in front and every HTML step is due.
  const data = await readSpecSections(
    documentOf(
      { documentMap: [] },
      {
        background: '<p>Old</p><p data-do-not-number="true">x</p><figure><img><figcaption>A <b>c</b></figcaption></figure>',
        abstract: '<p>A <span data-role="tag" data-type="drawingObject" data-value="l">lever 12a</span>.</p>',
      },
    ),
  );
  expect(data.didMigrate).toBe(true);
  // Sections without a file get a heading and an empty paragraph, which stays unnumbered. "Old" is
  // numbered, while the paragraph marked against it is left alone. The caption moves behind its
  // figure with its bold text intact, and "lever 12a" in the abstract becomes "lever (12a)".
  expect(outline(data)).toEqual([
    'cross-reference: <h2>Cross-Reference to Related Applications</h2><p></p>',
    'background: <h2>Background</h2><p data-is-numbered="true">Old</p><p data-do-not-number="true">x</p>' +
      '<figure><img></figure><p class="figure-caption">A <b>c</b></p>',
    'brief-summary: <h2>Summary</h2><p></p>',
    'brief-description-front-matter: <h2>Brief Description of the Drawings</h2><p></p>',
    'briefDescription',
    'detailed-description-intro: <h2>Detailed Description</h2><p></p>',
    'detailedDescription',
    'detailed-description-conclusion: <p></p>',
    'claims-front-matter: <h2>Claims</h2><p>What is claimed is:</p>',
    'claims',
    'abstract: <h2>Abstract</h2><p>A <span data-role="tag" data-type="drawingObject" data-value="l" data-rendering="parentheses">lever (12a)</span>.</p>',
  ]);
  // With the mark for headings, none are added: the background keeps its own, and the missing
  // cross-reference stays empty.
  const stored = await readSpecSections(documentOf({ migrations: { editableHeadings: true } }, { background: '<h2>B</h2>' }));
  expect(outline(stored).slice(0, 2)).toEqual(['cross-reference: ', 'background: <h2>B</h2>']);
});

test('present sections read as they are; what an index says wrongly stops nothing', async () => {
  const section = { featureConfigName: 'unnumbered', path: 'spec/a.html', title: 'A', options: { isLandscape: true, other: 1 } };
  const proxy = { proxyType: 'claims', title: 'Claims', options: {}, id: 'c' };
  // Of six entries four remain: the unknown kind of proxy and the null drop out. The path without
  // a file is kept, while `claims/index.json` lies outside the sections' folder and is replaced.
  const sections = [section, proxy, { proxyType: 'poems' }, { path: 'spec/gone.html' }, { path: 'claims/index.json', title: 'B' }, null];
  const data = await readSpecSections(documentOf({ sections, migrations: doneSpecMigrations }, { a: '<p>a</p>' }));
  // What a section without a file reads as. `path` may be a matcher, since a replaced path holds a
  // random UUID of 36 characters.
  const lost = (path: unknown, title: string) => {
    const inlineData = { featureConfigName: 'default', path, title, options: {} };
    return { inlineData, path, html: '', lastModified: expect.any(Number) };
  };
  // There is a list and every mark is set, so nothing counts as migrated. The unknown option
  // `other` comes back too.
  expect(data).toEqual({
    sections: [
      { inlineData: section, path: section.path, html: '<p>a</p>', lastModified: expect.any(Number) },
      { proxyData: proxy },
      lost('spec/gone.html', ''),
      lost(expect.stringMatching(/^spec\/.{36}\.html$/), 'B'),
    ],
    didMigrate: false,
  });
});

test('texts whose index is lost are shown', async () => {
  // `1f` becomes a section, but `header` has a fixed purpose in the same folder and does not. The
  // other sections of the fixed layout have no files here, so its three proxies alone are added.
  const data = await readSpecSections(documentOf(null, { '1f': '<h2>Field</h2><p data-is-numbered="true">x</p>', header: '<p>h</p>' }));
  expect(outline(data)).toEqual([
    '1f: <h2>Field</h2><p data-is-numbered="true">x</p>',
    'briefDescription',
    'detailedDescription',
    'claims',
  ]);
});

test('missing headers and footers have a page number where the Word file had one', async () => {
  // The least that parses as a Word header with one field; the prefix `w` must be declared, or the
  // XML would be malformed.
  const word = (field: string) => `<w:hdr xmlns:w="w"><w:instrText> ${field} </w:instrText></w:hdr>`;
  const pageNumbers = async (headerXml?: string, footerXml?: string) => {
    const { header, footer, didMigrate } = await readStaticSections(new MemoryFilesystem(), { headerXml, footerXml });
    expect(didMigrate).toBe(true);
    return [header, footer].map(({ html }) => html.includes('data-export-field="page-number"'));
  };
  // Without any Word XML, the footer gets a page number and the header none.
  expect(await pageNumbers()).toEqual([false, true]);
  // The field is recognised in lower case and with a switch behind it; a date field gives no page
  // number.
  expect(await pageNumbers(word('page \\* MERGEFORMAT'), word('DATE'))).toEqual([true, false]);
  // XML that breaks off gives no page number, not even in the footer, and throws nothing.
  expect(await pageNumbers('<w:hdr', '<w:ftr')).toEqual([false, false]);

  // Stored texts come back unchanged. The banners of the first page are switched on but have no
  // files, so both read as empty.
  const filesystem = documentOf({ useDifferentFirstPageBanners: true }, { 'title-page': 't', header: 'h', footer: 'f' });
  const lastModified = expect.any(Number);
  expect(await readStaticSections(filesystem, {})).toEqual({
    titlePage: { html: 't', lastModified },
    header: { html: 'h', lastModified },
    footer: { html: 'f', lastModified },
    useDifferentFirstPageBanners: true,
    firstPageBanners: { header: { html: '', lastModified }, footer: { html: '', lastModified } },
    didMigrate: true,
  });
});
