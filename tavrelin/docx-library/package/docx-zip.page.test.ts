import { expect, test } from 'vitest';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { ooxmlLibraryConfig } from './library-config.ts';
import { w } from '../dom/selector-makers.ts';
import { findSideTexts } from '../side-texts.ts';
import { findFaults } from '../testing/check-docx.ts';
import { fixtureNames, loadFixture, makePackage, openDocx, p, part } from '../testing/make-docx.ts';

const relationships = (...entries: readonly [id: string, type: string, target: string][]) =>
  `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${entries
    .map(
      ([id, type, target]) =>
        `<Relationship Id="${id}" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/${type}" Target="${target}"/>`,
    )
    .join('')}</Relationships>`;
const contentTypes = (...entries: readonly [path: string, type: string][]) =>
  `<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="x"/><Default Extension="xml" ContentType="x"/>${entries
    .map(
      ([path, type]) =>
        `<Override PartName="${path}" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.${type}+xml"/>`,
    )
    .join('')}</Types>`;

test.each(fixtureNames)('%s: a change of the text leaves all other parts as they were', async (name) => {
  const bytes = await loadFixture(name);
  expect(await findFaults(bytes)).toEqual([]);
  const opened = await openDocx(bytes);
  const text = opened.docx.text();
  opened.docx.getParagraphs()[0]!.setAttribute('w:rsidR', '00000001');
  opened.updateZip();
  const written = await opened.generateAsync();

  expect(await findFaults(written)).toEqual([]);
  const [before, after] = await Promise.all([ZipArchive.open(bytes), ZipArchive.open(written)]);
  const changed = [];
  for (const entry of after.entries) {
    if ((await before.file(entry.path)?.text()) !== (await entry.text())) changed.push(entry.path);
  }
  expect(changed).toEqual(['word/document.xml']);
  expect((await openDocx(written)).docx.text()).toBe(text);
});

test('notes are read from their part, which keeps its bytes', async () => {
  const footnotes = part('w:footnotes', `<w:footnote w:id="1">${p('a note')}</w:footnote>`);
  const opened = await openDocx(await makePackage(p('<w:r><w:footnoteReference w:id="1"/></w:r>'), { 'word/footnotes.xml': footnotes }));
  const { docx } = opened;
  expect(findSideTexts(docx, docx.getParagraphs()[0]!).map(({ paragraphs }) => docx.text(paragraphs))).toEqual(['a note']);
  docx.acceptAllChanges();
  opened.updateZip();
  expect(await opened.file('word/footnotes.xml')!.text()).toBe(footnotes);
});

test('the main document may have another name, and its parts absolute targets', async () => {
  const opened = await openDocx(
    await makePackage('', {
      'word/document.xml': '',
      'word/document2.xml': part(
        'w:document',
        `<w:body>${p('x')}<w:sectPr><w:headerReference w:type="default" r:id="rId7"/></w:sectPr></w:body>`,
      ),
      'word/_rels/document2.xml.rels': relationships(
        ['rId3', 'comments', '/word/comments.xml'],
        ['rId7', 'header', 'header2.xml'],
        ['rId1', 'image', '/word/media/a.png'],
        ['rId2', 'styles', 'styles.xml'],
      ),
      'word/comments.xml': part(
        'w:comments',
        '<w:comment w:id="1" w:author="B"/><w:comment w:id="2" w:author="A"/><w:comment w:id="3" w:author="B"/>',
      ),
      'word/header1.xml': part('w:hdr', p('first')),
      'word/header2.xml': part('w:hdr', p('default')),
      'word/styles.xml': part('w:styles', '<w:style w:styleId="A"/>'),
      'word/glossary/styles.xml': part('w:styles', '<w:style w:styleId="B"/>'),
      'word/media/a.png': 'picture',
      '[Content_Types].xml': contentTypes(
        ['/word/document2.xml', 'document.main'],
        ['/word/glossary/styles.xml', 'styles'],
        ['/word/styles.xml', 'styles'],
        ['/word/header1.xml', 'header'],
        ['/word/header2.xml', 'header'],
        ['/word/comments.xml', 'comments'],
      ),
    }),
  );
  expect(opened.docx.wDefaultHeader.textContent).toBe('default');
  expect(opened.docx.wStyles.querySelector(w`style`)!.getAttribute('w:styleId')).toBe('A');
  expect(opened.describeMediaRels()).toMatchObject([{ Id: 'rId1', File: { path: 'word/media/a.png' } }]);

  const written = await ZipArchive.open(await opened.generateAsync());
  const links = await written.file('word/_rels/document2.xml.rels')!.text();
  expect(links.match(/Target="[^"]*"/g)).toEqual(
    ['/word/comments.xml', 'header2.xml', '/word/media/a.png', 'styles.xml', 'people.xml'].map((target) => `Target="${target}"`),
  );
  expect(links).toContain('Id="rId8"');
  expect((await written.file('word/people.xml')!.text()).match(/w15:author="\w"/g)).toEqual(['w15:author="B"', 'w15:author="A"']);
});

test('a part that lost its content leaves the package with all that names it', async () => {
  const bytes = await makePackage(p('x'), {
    'word/comments.xml': part('w:comments', '<w:comment w:id="1" w:author="A"/>'),
    'word/settings.xml': part('w:settings', '<w:removePersonalInformation/><w:zoom/>'),
    'docProps/custom.xml': '<Properties><property name="a">1</property></Properties>',
  });
  const complete = await openDocx(await (await openDocx(bytes)).generateAsync());
  expect(await complete.getCustomProperties()).toEqual(new Map([['a', '1']]));
  expect([...(await complete.getSettings())!.children].map(({ tagName }) => tagName)).toEqual(['w:zoom']);
  complete.docx.wComments.replaceChildren();
  complete.updateZip();
  const written = await ZipArchive.open(await complete.generateAsync());
  expect(written.file('word/comments.xml')).toBeNull();
  expect(await written.file('[Content_Types].xml')!.text()).not.toContain('/word/comments.xml');
  expect(await written.file('word/_rels/document.xml.rels')!.text()).not.toContain('"comments.xml"');
});

test('a damaged part that can be spared is reported and kept as it is', async () => {
  const messages: string[] = [];
  ooxmlLibraryConfig.logger = (message) => messages.push(message);
  const opened = await openDocx(await makePackage(p('x'), { 'word/comments.xml': '<w:comments', 'word/settings.xml': '<w:settings' }));
  opened.updateZip();
  expect(messages).toEqual([expect.stringContaining('The part "comments" of the Word document is damaged')]);
  await opened.generateAsync();
  ooxmlLibraryConfig.reset();
  for (const name of ['comments', 'settings']) expect(await opened.file(`/word/${name}.xml`)!.text()).toBe(`<w:${name}`);
});

test.each([
  ['a zip without Word parts', { '[Content_Types].xml': '' }, 'Invalid docx file'],
  ['a package without its main document', { 'word/document.xml': '' }, 'Invalid docx file'],
  ['a package without relationships', { '_rels/.rels': '' }, '"_rels/.rels" is missing'],
  ['an empty main document', { 'word/document.xml': ' ' }, 'Invalid docx file'],
  ['a document that is cut off', { 'word/document.xml': '<w:document><w:body>' }, 'The part "document" of the Word document is damaged'],
])('%s is refused', async (_name, parts, message) => {
  await expect(makePackage('', parts).then(openDocx)).rejects.toThrow(message);
});
