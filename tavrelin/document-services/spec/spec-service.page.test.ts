/*
 * Drives the spec service through whole documents: entries given as plain objects are opened,
 * changed through the services, then written back, reloaded or merged, and the outcome is compared
 * as plain text, HTML or files. The helpers at the top build a stored specification and sum up the
 * dynamic sections as short strings. The last test calls the two heading functions of the merge
 * directly, without a document.
 */
import { expect, test } from 'vitest';
import { makeFiles, openDocument, readFiles, type Entries } from '../session/testing/open-document.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { beginsWithSameHeading, withoutBeginning } from './merge-sections.ts';
import type { SpecService } from './spec-service.ts';
import { newStaticPages } from './static-sections.ts';

/**
 * The path comes from the name, not from the title, so two documents can hold the same file under
 * different titles: `inline('z', 'New')` is still `spec/z.html`.
 */
const inline = (name: string, title = name) => ({ path: `spec/${name}.html`, featureConfigName: 'default', title, options: {} });
const claims = { proxyType: 'claims', id: 'c', title: 'Claims', options: {} };
/**
 * The first test expects this record again in the written index, so it has to match the migrations
 * that the service writes as done.
 */
const migrations = { editableHeadings: true, paragraphNumbers: true, abstractPartNumbers: true, blockLevelFigureCaptions: true };

/**
 * The static pages are given so that loading has no defaults to fill in. The texts are spread last
 * and keyed without folder or extension: `a` becomes `spec/a.html`.
 */
const specification = (sections: readonly unknown[], texts: Readonly<Record<string, string>> = {}): Entries => ({
  'spec/index.json': { sections, migrations },
  'spec/title-page.html': '<p>T</p>',
  'spec/header.html': '<p>H</p>',
  'spec/footer.html': '<p>F</p>',
  ...Object.fromEntries(Object.entries(texts).map(([name, html]) => [`spec/${name}.html`, html])),
});
/**
 * A proxy section has no text of its own, so it shows as its type in brackets, for example
 * `(claims)`.
 */
const show = ({ dynamicSections }: SpecService) =>
  dynamicSections.map((section) => (section.proxyType ? `(${section.proxyType})` : `${section.title}: ${htmlToPlainText(section.html)}`));

test('sections are added, moved, deleted and written; files that no section owns go', async () => {
  // `stray` has a file but no entry in the index, so no section is made for it and the write has
  // to remove it.
  const { services, files } = await openDocument(specification([inline('a'), claims], { a: '<p>one</p>', stray: '<p>x</p>' }));
  const { spec } = services;
  await services.claims.addClaim({ tagValue: 'k', html: '<p>A lever.</p>' });
  const [a, proxy] = spec.dynamicSections;
  const content = '<h2>Summary</h2>';
  const added = await spec.addSectionFromTemplate({ title: 'b', options: {}, featureConfigName: 'default', content }, { before: proxy! });
  expect(show(spec)).toEqual(['a: one', 'b: Summary', '(claims)']);
  // The map lists texts, not sections: the claims section stands for the path of its one claim.
  // The id of an inline section is its path, which is why `added.id` can be used as a file name
  // here and below.
  expect(spec.documentMap).toEqual([{ path: 'spec/a.html' }, { path: added.id }, { path: 'claims/k.html' }]);

  spec.reorderSections([proxy!, added, a!]);
  // This list has the right length, three, but holds `a` twice and lacks the proxy, so comparing
  // lengths alone would let it through.
  expect(() => spec.reorderSections([a!, a!, added])).toThrow('each existing section exactly once');
  spec.deleteSection(a!);
  await spec.setDifferentFirstPageBanners(true);
  spec.firstPageBannerSections!.header.html = '<p>first</p>';
  // Switching off destroys both banner sections, so the text found afterwards comes from what the
  // service remembered.
  for (const isOn of [false, true]) await spec.setDifferentFirstPageBanners(isOn); // their text comes back
  services.write(files);
  const written = await readFiles(files, (path) => path.startsWith('spec/'));
  // For the footer, which was never given a text, it matters here that the file exists, not what
  // is in it.
  const banners = { 'spec/first-page-header.html': '<p>first</p>', 'spec/first-page-footer.html': expect.anything() };
  // The whole record is compared, so a file left over from the deleted section `a` or from `stray`
  // would fail the test.
  expect(written).toEqual({
    ...specification([]),
    ...banners,
    [added.id]: content,
    'spec/index.json': {
      sections: [claims, { path: added.id, title: 'b', options: {}, featureConfigName: 'default' }],
      useDifferentFirstPageBanners: true,
      documentMap: [{ path: 'claims/k.html' }, { path: added.id }],
      migrations,
    },
  });
});

test('sections of a Word file are merged with those that begin with the same heading, which stands there once', async () => {
  // The titles differ from those of the other document, so these sections cannot be paired by
  // name, and their headings have to do it.
  const own = { front: '<h2>Claims</h2><p>What is claimed is:</p>', intro: '<h2>Detailed Description</h2><p>mine</p>' };
  const { services } = await openDocument(
    specification([inline('intro', 'Detailed Description, Introduction'), inline('front', 'Claims, Introduction'), claims], own),
  );
  const other = specification([inline('p', 'Prior Art'), inline('d', 'DETAILED DESCRIPTION'), inline('c', 'CLAIMS'), claims], {
    p: '<h4>Prior Art</h4><p>old</p>',
    d: '<h4>DETAILED DESCRIPTION</h4><p>theirs</p>',
    c: '<h4>CLAIMS</h4><p data-do-not-number="true">What is claimed is:</p>',
  });
  await services.merge(makeFiles(other));
  // The attributes that editors add are stripped before comparing. `Prior Art` goes first because
  // it stood before the detailed description in its own document. Nothing is added to the claims
  // text, as all of the incoming text is there already.
  expect(services.spec.inlineSections.map(({ html }) => html.replace(/ data-[a-z-]+="true"/g, ''))).toEqual([
    '<h4>Prior Art</h4><p>old</p>',
    `${own.intro}<p>theirs</p>`,
    own.front,
  ]);
});

test('what another window wrote changes the texts in place; sections it deleted go', async () => {
  const { services, files } = await openDocument(specification([inline('a'), inline('b')], { a: '<p>one</p>', b: '<p>two</p>' }));
  const [a] = services.spec.inlineSections;
  // The editor is woken before the reload, to show below that the same one lives on.
  const editor = await a!.text.wake();
  // Section `b` is missing from this index, `c` is new and comes first, and `a` has another title
  // but the same path, by which it is recognized.
  files.createFile('spec/index.json').setJson({ sections: [inline('c'), { ...inline('a'), title: 'A' }], migrations });
  files.createFile('spec/a.html').setHtml('<p>one more</p>');
  files.createFile('spec/c.html').setHtml('<p>three</p>');
  await services.reload(files);
  expect(show(services.spec)).toEqual(['c: three', 'A: one more']);
  // `toBe` checks identity: an equal but new section would have lost the caret and the undo steps.
  expect(services.spec.inlineSections[1]).toBe(a);
  expect(a!.editor).toBe(editor);
});

test('an older document keeps its texts as sections with their own files, written without an edit', async () => {
  const { services, files } = await openDocument({ 'spec/index.json': {}, 'spec/background.html': '<p>Old.</p>' });
  expect(show(services.spec)).toHaveLength(11);
  // An incremental write leaves out what has not changed, so the file appears only because loading
  // marked the converted sections as changed.
  services.write(files, { incremental: true });
  const written = await readFiles(files, (path) => path === 'spec/background.html');
  expect(Object.values(written)).toEqual([expect.stringContaining('Old.')]);
});

test('a new document writes its title page, header and footer as an import does', async () => {
  const { services, files } = await openDocument();
  services.write(files);
  expect(await readFiles(files, (path) => path in newStaticPages)).toEqual(newStaticPages);
});

test('an older document without a header of its own has the page number of its Word header', async () => {
  // No header or footer is stored under `spec`, which makes the service look into the stored Word
  // styles for them.
  const { services } = await openDocument({ 'styles/header1.xml': '<w:hdr xmlns:w="w"><w:instrText>PAGE</w:instrText></w:hdr>' });
  expect(services.spec.headerSection.html).toContain('[Page Number]');
});

test('a merged document adds what its author wrote, to the section of that name or beside its old neighbours', async () => {
  // `summary ` in the other document still matches `Summary` here, despite its case and the space
  // at its end.
  const { services } = await openDocument(specification([inline('a', 'Summary'), inline('z')], { a: '<p>mine</p>', z: '<p>end</p>' }));
  const other = specification([inline('x', 'Background'), inline('a', 'summary '), inline('z', 'New'), claims], {
    x: '<h2>Background</h2>',
    a: '<h2>Summary</h2><p>theirs</p>',
    z: '<p>new</p>',
  });
  await services.merge(makeFiles(other));
  // `Background` holds nothing but its heading and is not added. `New` lands between `Summary`,
  // its neighbour in the other document, and `z`.
  expect(show(services.spec)).toEqual(['Summary: minetheirs', 'New: new', 'z: end']);
  const paths = services.spec.inlineSections.map(({ path }) => path);
  // The incoming `New` was stored as `spec/z.html`, a path that is taken here, so it must have
  // been given another.
  expect(new Set(paths).size).toBe(3);
});

test('a heading that both documents have stays when it is commented, and empty headings are not the same', () => {
  // Cutting this heading off as a repetition would take the comment anchored in it along.
  const commented = '<h2><comment-start name="a"></comment-start>Claims<comment-end name="a"></comment-end></h2><p>one</p>';
  expect(withoutBeginning(commented, '<h2>CLAIMS</h2>')).toBe(commented);
  expect(withoutBeginning('<h2>Claims</h2><p>one</p>', '<h2>CLAIMS</h2>')).toBe('<p>one</p>');
  // The levels differ, h2 and h1, and `Claims` still matches, so the text decides. Two empty
  // headings have no text to match by.
  expect(['', 'Claims'].map((text) => beginsWithSameHeading(`<h2>${text}</h2><p>one</p>`, `<h1>${text}</h1>`))).toEqual([false, true]);
});
