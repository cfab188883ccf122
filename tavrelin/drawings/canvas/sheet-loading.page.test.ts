import { expect, test } from 'vitest';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import { loadSheetAsCopy, loadSheetFromFilesystem, prepareSheetsReload } from './sheet-loading.ts';

function filesOf(files: Readonly<Record<string, unknown>>): MemoryFilesystem {
  const filesystem = new MemoryFilesystem();
  for (const [path, content] of Object.entries(files)) {
    const file = filesystem.createFile(path);
    if (typeof content === 'string') file.setHtml(content);
    else file.setJson(content);
  }
  return filesystem;
}
const label = (id: string) => ({ id, type: 'qv.FigureLabelElement', shape: 'figureLabel' });
const load = (filesystem: MemoryFilesystem, path: string, how = loadSheetFromFilesystem) =>
  how(filesystem, filesystem.getFile(path)!, 2, false);

const sheet = (more: object = {}) => ({
  drawingData: { cells: [label('b'), label('a'), label('new')], qvVersion: 14 },
  figures: ['a', 'b'],
  ...more,
});
const descriptions = {
  'drawings/a/brief-description.html': '<p>shows it</p>',
  'drawings/b/brief-description.html': '<p data-do-not-number="true">x</p><p> </p>',
  'drawings/b/detailed-description.html': '<h2>X</h2><p>text</p>',
};

test('descriptions of older sheets get their figure and their paragraph numbers, those of present ones stay as they are', async () => {
  const old = await load(filesOf({ 'drawings/sheets/s1.json': sheet(), ...descriptions }), 'drawings/sheets/s1.json');
  expect(old.figures.map(({ loadedId }) => loadedId)).toEqual(['new', 'a', 'b']);
  const [, a, b] = old.figures;
  const tag = (id: string, number: number) =>
    expect.stringMatching(
      new RegExp(`^<p[^>]*><span data-role="tag" id="[^"]+" data-type="figure" data-value="${id}"[^>]*>FIG. ${number}</span> `),
    );
  expect([a!.briefDescription, b!.briefDescription]).toEqual([tag('a', 2), tag('b', 1)]);
  expect(a!.briefDescription).toMatch(/^<p data-is-numbered="true">.*shows it<\/p>$/);
  expect(b!.briefDescription).not.toMatch('is-numbered');
  expect(b!.detailedDescription).toBe('<h2>X</h2><p data-is-numbered="true">text</p>');

  const migrations = { briefDescriptionFigureTag: true, paragraphNumbers: true };
  const present = await load(filesOf({ 'drawings/sheets/s1.json': sheet({ migrations }), ...descriptions }), 'drawings/sheets/s1.json');
  expect(present).toMatchObject({ filesystemId: 's1', loadedId: 's1', migrations });
  expect(present.figures[1]).toMatchObject({ briefDescription: '<p>shows it</p>', detailedDescription: '' });
});

test('a sheet of one figure, from before sheets had several, becomes a sheet with that figure', async () => {
  const cell = { id: 'c', type: 'qv.Element', isNumbered: true, objectID: 'part', label: 'old name', order: 3 };
  const files = {
    'drawings/index.json': {},
    'drawings/f/drawing.json': { drawingData: { cells: [cell] } },
    'drawings/f/brief-description.html': '<p>x</p>',
  };
  const { filesystemId, loadedId, sheetJson, figures } = await load(filesOf(files), 'drawings/f/drawing.json');
  expect([filesystemId, loadedId.length, sheetJson.figures]).toEqual(['f', 36, undefined]);
  expect(sheetJson.drawingData!.cells).toEqual([
    { id: 'c', type: 'qv.Element', partId: 'part', figureId: 'f' },
    expect.objectContaining({ id: 'f', shape: 'figureLabel' }),
  ]);
  expect(figures).toMatchObject([{ loadedId: 'f', briefDescription: expect.stringContaining('FIG. 3') }]);
});

test('a figure that has lost its label gets a new one, and keeps its texts', async () => {
  const cells = [{ id: 'c', type: 'qv.Element', figureId: 'b' }];
  const files = filesOf({ 'drawings/sheets/s.json': sheet({ drawingData: { cells, qvVersion: 14 }, figures: ['b'] }), ...descriptions });
  const { sheetJson, figures } = await load(files, 'drawings/sheets/s.json');
  expect(sheetJson.drawingData!.cells).toMatchObject([{ id: 'c' }, { id: 'b', shape: 'figureLabel' }]);
  expect(figures).toMatchObject([{ loadedId: 'b', detailedDescription: expect.stringContaining('text') }]);
});

test('a copy shares no id with its source, and its links join the same elements', async () => {
  const cells = [label('fig'), { id: 'x', figureId: 'fig' }, { id: 'l', figureId: 'fig', source: { id: 'x' }, target: { x: 1, y: 2 } }];
  const files = filesOf({ 'drawings/sheets/s.json': { drawingData: { cells }, figures: ['fig'] } });
  const { loadedId, sheetJson, figures } = await load(files, 'drawings/sheets/s.json', loadSheetAsCopy);
  const [figure, element, link] = sheetJson.drawingData!.cells as any[];
  expect(link).toMatchObject({ figureId: figure.id, source: { id: element.id }, target: { x: 1, y: 2 } });
  expect([figures[0]!.loadedId, element.figureId, sheetJson.figures![0]]).toEqual(Array(3).fill(figure.id));
  for (const id of [loadedId, figure.id, element.id, link.id]) expect(['s', 'fig', 'x', 'l']).not.toContain(id);
});

test('a reload reads only the descriptions that changed, and all of a new figure', async () => {
  const filesystem = filesOf({ 'drawings/sheets/s1.json': sheet(), ...descriptions });
  const written = filesystem.now();
  while (filesystem.now() <= written);
  const since = filesystem.now();
  filesystem.createFile('drawings/a/detailed-description.html').setHtml('<p>changed</p>');
  const files = [filesystem.getFile('drawings/sheets/s1.json')!];
  const [reload] = await prepareSheetsReload(filesystem, files, [{ id: 'a' }], { since });
  expect(reload).toMatchObject({
    sheetId: 's1',
    figures: [
      { id: 'new' },
      { id: 'a', briefDescription: undefined, detailedDescription: '<p>changed</p>' },
      { id: 'b', detailedDescription: descriptions['drawings/b/detailed-description.html'] },
    ],
  });
});
