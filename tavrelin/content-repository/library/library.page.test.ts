import { beforeEach, expect, test } from 'vitest';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import { openDocument, readFiles } from '../../document-services/session/testing/open-document.ts';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import type { ElementAttributes } from '../../drawings/cells/cell-attributes.ts';
import { insertSheetGroups, insertTerms } from './insertion.ts';
import { cachedSheetSvg, renderSheetSvg } from './sheet-previews.ts';
import { openLibrary, storeDocument, storeEntries } from './testing/store-document.ts';

beforeEach(() => fakeShell.reset());

const section = (path: string) => ({ featureConfigName: 'default', path, title: '', options: {} });
const marked = (kind: string, text: string) =>
  `<suggestion-start name="${kind}:1:ann"></suggestion-start>${text}<suggestion-end name="${kind}:1:ann"></suggestion-end>`;

const coupling = {
  'casedata.json': { docketNumber: '0412-US' },
  'title.html': '<p>Coupling with a Wear Sensor</p>',
  'spec/index.json': { sections: [section('spec/a.html')], migrations: { editableHeadings: true, paragraphNumbers: true } },
  'spec/a.html': `<h2>Background</h2><p>***</p><p>A valve body is cast from brass; a poppet closes the valve&nbsp;body (p &lt; 6).</p>
    <p>Müller’s ${marked('deletion', 'rubber ')}${marked('insertion', 'steel ')}ring</p>`,
  'claims/index.json': { claims: [{ filename: 'c1.html' }, { filename: 'c2.html' }] },
  'claims/c1.html': '<p>A body of a valve.</p>',
  'claims/c2.html': '<p>The valve of claim 1, comprising sensors.</p>',
  'term/metadata.json': { definitionTemplate: true },
  'term/t.json': { html: 'wear sensor', definition: '<p>a device that feels wear</p>', plural: 'wear sensors', isCustomPlural: false },
};

test.each([
  [
    'sens',
    [
      'Title: Coupling with a Wear [Sensor]',
      '2. The valve of claim 1, comprising [sensors].',
      'Term: wear [sensor] — a device that feels wear',
    ],
  ],
  ['valve body', ['A [valve body] is cast from brass; a poppet closes the [valve body] (p < 6).', '1. A [body] of a [valve].']],
  ['"valve body"', ['A [valve body] is cast from brass; a poppet closes the [valve body] (p < 6).']],
  ['"body of a', ['1. A [body of a] valve.']],
  ['"valve" brass', ['A [valve] body is cast from [brass]; a poppet closes the [valve] body (p < 6).']],
  ['0412', ['Filename: [0412-US] Coupling', 'Docket: [0412-US]']],
  ['muller steel', ['[Müller]’s [steel] ring']],
  ['p < 6', ['…cast from brass; a poppet closes the valve body ([p < 6]).']],
  ['rubber', []],
  ['brass sensors', []],
  ['***', []],
  ['""', []],
])('the search for %s shows %j, also in the next run', async (query, shown) => {
  await storeEntries('/library/0412-US Coupling.kv', coupling);
  const textOf = (html: string) => html.replaceAll('<mark>', '[').replaceAll('</mark>', ']').replaceAll('&lt;', '<');
  for (const run of ['first', 'next']) {
    const { searchEngine } = await openLibrary('/library');
    const hits = searchEngine.search(query).sort((one, other) => one.displaySortKey - other.displaySortKey);
    const texts = hits.map(({ displayPrefix, highlighted }) => `${displayPrefix} ${textOf(highlighted)}`.replace('  ', ' ').trim());
    expect([run, ...texts]).toEqual([run, ...shown]);
    fakeShell.files['/library/0412-US Coupling.kv'] = new Uint8Array(); // nobody reads it again
  }
});

test('a changed file is found by its new words only, and one that is gone by none', async () => {
  await storeEntries('/library/a.kv', coupling);
  await storeEntries('/library/b.kv', { ...coupling, 'title.html': '<p>Rotor</p>' });
  const library = await openLibrary('/library');
  const find = (query: string) => library.searchEngine.search(query).map(({ locator }) => locator.filePath);
  await storeEntries('/library/a.kv', { 'title.html': '<p>Stator</p>' });
  fakeShell.modified['/library/a.kv'] = new Date(2027, 1);
  await library.reindex({ reloadFiles: true });
  await expect.poll(() => find('stator')).toEqual(['/library/a.kv']);
  expect(find('brass')).toEqual(['/library/b.kv']);
  library.watcher.remove(library.watcher.sources[0]!);
  await library.reindex();
  expect(find('brass')).toEqual([]);
});

async function storeFigures(): Promise<void> {
  const { services } = await openDocument();
  const hash = await services.media.createMediaFile(new File(['picture'], 'a.png', { type: 'image/png' }));
  for (let count = 0; count < 2; count++) services.drawings.addSheet();
  const [lever, gear] = services.drawings.figures;
  lever!.addElement({}, { partName: 'lever' });
  lever!.detailedDescription = '<p>A lever.</p>';
  gear!.addElement({ imageData: { hash } as ElementAttributes['imageData'] }, { partName: 'gear' });
  const sensor = services.terms.addTerm('wear sensor', { definition: '<p>It feels wear.</p>' });
  services.terms.addTerm('rod', { definition: `<p>It holds a ${tagHtml(sensor).outerHTML}.</p>` });
  await storeDocument('/library/figures.kv', services);
}

test('descriptions of older figures begin with the number that the figure has in its document', async () => {
  const label = (id: string, rootFigureId = id) => ({ id, rootFigureId, type: 'qv.FigureLabelElement', shape: 'figureLabel' });
  await storeEntries('/library/old.kv', {
    'drawings/index.json': { drawings: ['drawings/sheets/1.json', 'drawings/sheets/2.json'] },
    'drawings/sheets/1.json': { drawingData: { cells: [label('a'), label('b', 'a')] }, figures: ['a', 'b'] },
    'drawings/sheets/2.json': { drawingData: { cells: [label('c')] }, figures: ['c'] },
    'drawings/c/brief-description.html': '<p>shows a lever of FIG. 1.</p>',
  });
  const { files } = await openLibrary('/library');
  const shown = files[0]!.contents!.figuresList.figures.map(({ briefDescription }) => htmlToPlainText(briefDescription).trim());
  expect(shown).toEqual(['FIG. 1A', 'FIG. 1B', 'FIG. 2 shows a lever of FIG. 1.']);
});

test('figures come into the open document with their parts and pictures, behind the chosen one', async () => {
  await storeFigures();
  const { files } = await openLibrary('/library');
  const { figuresList, partsList } = files[0]!.contents!;
  const { services } = await openDocument();
  for (const name of ['old', 'older']) services.drawings.addSheet().figures[0]!.addElement({}, { partName: name });
  const inserted = await insertSheetGroups(services, partsList, figuresList.sheets, files[0]!.path, '1');
  expect([inserted.index, inserted.sheets.map(({ figures }) => figures[0]!.fullNumber)]).toEqual([1, ['2', '3']]);

  const written = new MemoryFilesystem();
  services.write(written);
  const { services: reopened } = await openDocument(await readFiles(written));
  const shown = reopened.drawings.figures.map(({ elements: [element] }) => reopened.drawings.partForCell(element!)!);
  expect(shown.map(({ name, fullNumber }) => `${htmlToPlainText(name)} ${fullNumber}`)).toEqual([
    'old 102',
    'lever 202',
    'gear 302',
    'older 402',
  ]);
  expect(reopened.media.mediaFiles.map(({ filename }) => filename)).toEqual(['a.png']);
  expect(reopened.drawings.figures[1]!.detailedDescription).toContain('A lever.');
});

test('terms are added, or give their definition to one that has none', async () => {
  await storeFigures();
  const { files } = await openLibrary('/library');
  const { services } = await openDocument();
  services.terms.addTerm('Wear Sensor');
  const { added, copiedDefinition, ignored } = await insertTerms(services, files[0]!.contents!.termsList.terms, files[0]!.path);
  expect([added, copiedDefinition, ignored].map((terms) => terms.map(({ html }) => html))).toEqual([['rod'], ['wear sensor'], []]);
  const [sensor, rod] = services.terms.terms;
  expect(sensor!.definition).toBe('<p>It feels wear.</p>');
  expect(rod!.definitionDomContainer.tags.map(({ tagData }) => tagData.value)).toEqual([sensor!.id]);
});

test('the picture of a sheet shows its numbers and is kept for the next run', async () => {
  await storeFigures();
  const [file] = (await openLibrary('/library')).files;
  const sheet = file!.contents!.figuresList.sheets[0]!;
  expect(cachedSheetSvg(sheet)).toBeUndefined();
  const svg = await renderSheetSvg(file!, sheet);
  expect(svg.textContent).toMatch(/FIG\. 1LEVER102/);
  expect(cachedSheetSvg(sheet)).not.toBe(svg);
  await expect
    .poll(async () => {
      const [again] = (await openLibrary('/library')).files;
      return again!.contents!.sheetSvgCache[sheet.id];
    })
    .toContain('FIG. 1');
});
