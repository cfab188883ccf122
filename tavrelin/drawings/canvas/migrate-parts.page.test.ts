/*
 * Runs the move from loose parts to series on small documents held in memory. A helper writes the
 * index and one sheet for each figure, runs the migration, and turns each resulting series into
 * one line of text, so that a test can compare order, grouping and numbers at a glance. The cases
 * cover the order within a series, figures that share one, and large documents whose parts are
 * known only from their cells.
 */
import { expect, test } from 'vitest';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import { migratePartsToSeries } from './migrate-parts.ts';

type Cell = Readonly<Record<string, unknown>>;

/** Each figure has its own sheet. Cells that show a part stand below each other. */
async function migrate(index: object, figures: Readonly<Record<string, readonly Cell[]>>, labels: Readonly<Record<string, object>> = {}) {
  const filesystem = new MemoryFilesystem();
  const paths = Object.keys(figures).map((id) => `drawings/sheets/${id}.json`);
  filesystem.createFile('drawings/index.json').setJson({ ...index, drawings: paths });
  Object.entries(figures).forEach(([id, cells], sheetIndex) => {
    const size = { width: 9, height: 9 };
    // The fields of the test's cell come last, so it can replace the id or set position and size
    // to undefined, as the link below does.
    const place = (cell: Cell, y: number) => ({
      type: 'qv.Element',
      position: { x: 0, y: 50 * y },
      size,
      figureId: id,
      id: `${id}${y}`,
      ...cell,
    });
    const label = { type: 'qv.FigureLabelElement', id, shape: 'figureLabel', position: { x: 0, y: 900 }, size, ...labels[id] };
    // At version 13 only the last graph migration still runs on these cells.
    filesystem
      .createFile(paths[sheetIndex]!)
      .setJson({ figures: [id], drawingData: { cells: [label, ...cells.map(place)], qvVersion: 13 } });
  });
  const { seriesData, partsData } = await migratePartsToSeries(filesystem);
  // A plus marks a part grouped with the one before it, a question mark an empty name, and "sub" a
  // part with a letter.
  const show = (id: string) => {
    const { name, numberTemplate, isGroupedWithPrevious, numberingMode } = partsData.get(id)!;
    return `${isGroupedWithPrevious ? '+' : ''}${name || '?'} ${numberTemplate}${numberingMode === 'numbered' ? '' : ' sub'}`;
  };
  return seriesData.map(
    ({ numberingScheme, hasFigurePart, parts }) => `${numberingScheme}${hasFigurePart ? ' F' : ''}: ${parts.map(show).join(', ')}`,
  );
}

test('parts come by the figure part, the flowchart and their order, and those that nothing shows are left out', async () => {
  // The orders run from 9 for pin down to 4 for gone, so the reverse of this list would be the
  // plain order.
  const parts = ['pin', 'cam', 'box', 'end', 'top', 'gone'].map((name, index) => ({
    id: name,
    name,
    pluralName: `${name}s`,
    order: 9 - index,
  }));
  const step = (partId: string) => ({ id: partId, partId, shape: 'flowchartRectangle' });
  const link = { type: 'qv.Link', source: { id: 'top' }, target: { id: 'end' }, position: undefined, size: undefined };
  const cells = [
    { partId: 'pin' },
    step('end'),
    step('top'),
    link,
    { partId: 'cam' },
    { partId: 'box', numbersFigure: true },
    { partId: 'who' },
  ];
  // box leads as the figure part, the link puts top before end, and cam (8) comes before pin (9).
  // No cell shows gone, and who has no part.
  expect(await migrate({ parts }, { f: cells })).toEqual(['by-series F: box {*2}, top {*2}, end {*2}, cam {*2}, pin {*2}']);
});

test('figures of one group share a series, with one number for the figures when they are numbered together', async () => {
  const sub = (id: string, subNumberOrder: number) => ({ id, name: id, subNumberId: 's', subNumberOrder });
  // b is listed and shown before a, yet a comes first by its subNumberOrder. Figure g shows no
  // figure part, so an empty one, printed as a question mark, holds its place.
  const parts = [{ id: 'one', name: 'one', order: 1 }, sub('b', 2), sub('a', 1), { id: 'z', name: 'z', order: 1 }];
  const figures = { f: [{ partId: 'one', numbersFigure: true }, { partId: 'b' }], g: [{ partId: 'a' }], h: [{ partId: 'z' }] };
  const labels = { f: { groupFigureParts: true }, g: { rootFigureId: 'f' } };
  expect(await migrate({ parts }, figures, labels)).toEqual([
    'by-series F: one {*2} sub, +? {*2} sub, a {*2} sub, +b {*2} sub',
    'by-series: z {*2}',
  ]);
});

test('the parts of the oldest documents are found in their cells; many parts keep written numbers', async () => {
  // With 120 parts the series passes the limit of 100, so each number is written out instead of
  // following from the order.
  const cells = Array.from({ length: 120 }, (_, index) => ({
    isNumbered: true,
    objectID: `p${index}`,
    label: `<p>n${index}</p>`,
    order: index,
  }));
  const [series] = await migrate({}, { f: cells });
  expect(series).toMatch(/^manual: <p>n0<\/p> 1, <p>n1<\/p> 2, .* 120$/);
});
