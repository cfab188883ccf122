import { expect, test, vi } from 'vitest';
import { letterLandscape } from '../cells/page-metrics.ts';
import type { StoredGraph } from '../cells/stored-drawings.ts';
import type { ElementView } from './element-view.ts';
import { SheetCanvas } from './sheet-canvas.ts';

const figure = {
  type: 'qv.FigureLabelElement',
  id: 'fig',
  shape: 'figureLabel',
  position: { x: 293, y: 908 },
  size: { width: 80, height: 24 },
};
const box = (id: string, x: number, more: object = {}) => ({
  id,
  type: 'qv.Element',
  shape: 'rectangle',
  position: { x, y: 100 },
  size: { width: 50, height: 40 },
  figureId: 'fig',
  ...more,
});
const graph = (cells: readonly unknown[], version: object = { qvVersion: 14 }) => ({ cells, ...version }) as unknown as StoredGraph;

function open(stored: StoredGraph): SheetCanvas {
  const canvas = new SheetCanvas();
  canvas.fromJSON(stored);
  return canvas;
}

test('a sheet that nobody changes is written as it came, also what this program does not know', () => {
  const stored = graph([
    figure,
    box('b', 9, { z: 5, layoutCache: {}, madeBy: 'x' }),
    box('a', 1, { z: 2, shape: 'spiral' }),
    { type: 'qv.Later', id: 'c' },
  ]);
  const text = JSON.stringify(stored);
  const canvas = open(stored);
  canvas.withPaper(() => {});
  expect(canvas.runMigrations()).toBe(false);
  canvas.getCell('a')!.partNumber = '102';
  expect(JSON.stringify(canvas)).toBe(text);
  (canvas.getCell('a') as any).angle = 90;
  expect(canvas.toJSON().cells.find(({ id }) => id === 'a')).toMatchObject({ shape: 'spiral', angle: 90 });
  expect(JSON.stringify(canvas)).not.toMatch('102');
});

test('an old sheet is brought to the present version once', () => {
  const canvas = open(
    graph([box('a', 1), { id: 'l', type: 'qv.Link', source: { id: 'a' }, target: { x: 1, y: 2 }, arrowheads: 'source' }], {}),
  );
  expect(canvas.runMigrations()).toBe(true);
  expect(canvas.toJSON()).toMatchObject({
    qvVersion: 14,
    cells: expect.arrayContaining([expect.objectContaining({ linkStart: 'arrow' })]),
  });
  expect(canvas.runMigrations()).toBe(false);
});

test('cells that cannot be read show as boxes and stop nothing', () => {
  const broken = [
    null,
    'text',
    box('shape', 1, { shape: 'spiral' }),
    box('svg', 1, { shape: 'dynamicSvg', svg: 'no picture' }),
    box('path', 1, { pathData: 'M x' }),
    { id: 'empty' },
    box('place', 1, { position: 'left', size: { width: 'wide' }, label: 5, angle: 'steep', descriptiveClauses: 7 }),
    { id: 'link', source: 'here', vertices: [{ x: 1 }, { x: 1, y: 2 }] },
  ];
  const canvas = open(graph([...broken, box('good', 1)]));
  canvas.withPaper(({ paper }) => {
    for (const { id, model } of canvas.elements) {
      const { children } = (model.findView(paper) as ElementView).findNode('scalable')!;
      expect(
        [...children].map((node) => node.localName),
        id,
      ).toEqual(['path']);
      expect(children[0]!.getAttribute('d'), id).not.toMatch('NaN');
    }
  });
  expect(canvas.elements.map(({ id }) => id)).toEqual(['shape', 'svg', 'path', 'empty', 'place', 'good']);
  expect(canvas.links[0]!.toJSON()).toMatchObject({ source: { x: 0, y: 0 }, vertices: [{ x: 1, y: 2 }] });
});

test('pictures and texts of a file never run, and their styles stay inside', async () => {
  const onRun = ((window as any).onRun = vi.fn());
  const svg = `<svg width="9" height="9" onload="onRun()"><style>rect, body { opacity: 0.5 } </style><script>onRun()</script>
    <image href="x" onerror="onRun()"/><rect width="9" height="9"/></svg>`;
  const canvas = open(graph([box('a', 1, { shape: 'dynamicSvg', svg, label: '<img src="x" onerror="onRun()">' })]));
  const paper = canvas.createPaper();
  paper.paper.updateViews();
  await new Promise((next) => setTimeout(next, 100));
  expect(onRun).not.toHaveBeenCalled();
  expect(getComputedStyle(document.body).opacity).toBe('1');
  expect(getComputedStyle(paper.paper.svg.querySelector('[joint-selector=scalable] rect')!).opacity).toBe('0.5');
  canvas.destroy();
});

test('links keep to elements that exist, and new cells to the first figure', () => {
  const ends = (source: object, target: object) => ({ type: 'qv.Link', id: JSON.stringify(source), source, target });
  const canvas = open(graph([figure, box('a', 1), ends({ id: 'a' }, { id: 'gone' }), ends({ x: 1, y: 2 }, { x: 3, y: 4 })]));
  expect(canvas.links).toHaveLength(1);
  expect(canvas.addElement({}).figureId).toBe('fig');
  expect(new SheetCanvas().addElement({}).figureId).toBeUndefined();
});

test('a turned page takes its figure label along and pulls the rest back onto it', () => {
  const canvas = open(graph([figure, box('low', 100, { position: { x: 100, y: 900 } }), box('stays', 10)]));
  const { clientSize } = canvas.pageMetrics;
  canvas.figureElements[0]!.position = { x: (clientSize.width - 80) / 2, y: clientSize.height - 24 };
  canvas.setPageMetrics(letterLandscape);
  const { width, height } = letterLandscape.clientSize;
  expect(canvas.figureElements[0]!.position).toEqual({ x: (width - 80) / 2, y: height - 24 });
  const [low, stays] = canvas.elements;
  expect([low!.position.y, stays!.position]).toEqual([expect.closeTo(height - 40, 0), { x: 10, y: 100 }]);
});

test.each([
  ['together when they fit', [600, 650], [565, 615]],
  ['each by itself when they do not', [-30, 700], [0, 615]],
])('cells beyond the page move back %s', (_, from, to) => {
  const canvas = open(graph(from.map((x, index) => box(`${index}`, x))));
  canvas.snapToCanvas(canvas.cells);
  expect(canvas.elements.map(({ position }) => Math.round(position.x))).toEqual(to);
});

test('an element grows to its label, not beyond the page', () => {
  const canvas = open(graph([box('a', 5, { label: 'a rather long label for such a box' })]));
  const [element] = canvas.elements;
  canvas.autosizeElement(element!, 'vertical');
  expect(element!.size.height).toBeGreaterThan(100);
  canvas.autosizeElement(element!, 'horizontal');
  expect(element!.size.width).toBeGreaterThan(180);
  element!.position = { x: 600, y: 0 };
  canvas.autosizeElement(element!, 'horizontal');
  expect(element!.size.width).toBeCloseTo(canvas.width - 600);
});

test('cells are stored in the order in which the sheet shows them, also where they have the same place in the stack', () => {
  const canvas = open(graph([figure, ...['a', 'b', 'c'].map((id, z) => box(id, z, { z }))]));
  const show = (ids: readonly (string | null)[]) => ids.filter((id) => id !== 'fig').join('');
  canvas.createPaper();
  canvas.withPaper(({ paper }) => {
    for (const [id, z] of [
      ['a', 1],
      ['c', 1],
      ['b', 1],
    ] as const) {
      canvas.getCell(id)!.z = z;
      paper.updateViews();
      const shown = Array.from(paper.el.querySelectorAll('[model-id]'), (node) => node.getAttribute('model-id'));
      expect(show(canvas.toJSON().cells.map((cell) => cell.id))).toBe(show(shown));
    }
  });
  canvas.destroy();
});
