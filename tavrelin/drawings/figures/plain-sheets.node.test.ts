import { expect, test } from 'vitest';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import type { LoadedSheet } from '../canvas/sheet-loading.ts';
import type { StoredElement } from '../cells/stored-drawings.ts';
import { PlainPartsList } from './plain-parts-list.ts';
import { makeFiguresList } from './plain-sheets.ts';

/** Figures by their ids, each with that of the first of its group: "b:a". */
function sheet(loadedId: string, text: string): LoadedSheet {
  const labels = text.split(' ').map((part): StoredElement => {
    const [id, rootFigureId] = part.split(':');
    return { id: id!, type: 'qv.FigureLabelElement', shape: 'figureLabel', ...(rootFigureId && { rootFigureId }) };
  });
  const figures = labels.map(({ id }) => ({ filesystemId: id, loadedId: id, briefDescription: `<p>${id}</p>`, detailedDescription: '' }));
  const drawn = { id: 'x', type: 'qv.Element', figureId: 'a', imageData: { hash: 'h' } } as StoredElement;
  return { filesystemId: loadedId, loadedId, migrations: {}, sheetJson: { drawingData: { cells: [...labels, drawn] } }, figures };
}

test('stored drawings have their numbers and groups, and are written with what belongs to them alone', async () => {
  const partsList = new PlainPartsList();
  const series = [partsList.createSeries(), partsList.createSeries()];
  const list = makeFiguresList([sheet('s', 'a'), sheet('t', 'b:a c'), sheet('u', 'd')], partsList, { isPageSizeA4: true });
  const [a, b, c, d] = list.figures;
  expect(list.figures.map(({ label }) => label)).toEqual(['FIG. 1A', 'FIG. 1B', 'FIG. 2', 'FIG. 3']);
  expect([b!.groupLabel, b!.partSeries, c!.partSeries, d!.partSeries]).toEqual(['FIGS. 1A-1B', series[0], series[1], undefined]);
  expect(list.sheetGroups.map((group) => group.map(({ id }) => id))).toEqual([['s', 't'], ['u']]);
  expect([a!.cells.length, a!.mediaHashes]).toEqual([2, ['h']]);

  const filesystem = new MemoryFilesystem();
  filesystem.createFile('drawings/gone/brief-description.html').setText('x');
  filesystem.createFile('spec/x.html').setText('x');
  list.writeToFilesystem(filesystem, list.sheets.slice(0, 1));
  expect(filesystem.getFiles().map(({ path }) => path)).toEqual([
    'spec/x.html',
    'drawings/sheets/s.json',
    'drawings/a/brief-description.html',
    'drawings/a/detailed-description.html',
    'drawings/index.json',
  ]);
  expect(await filesystem.getFile('drawings/index.json')!.getJson()).toEqual({ drawings: ['drawings/sheets/s.json'] });
});
