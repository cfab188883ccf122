/**
 * The sheet's part of `drawings.ts`, which runs in a page: 150 elements and 100 links, drawn by our views and by those that come
 * with the diagram library. Both are worked on with the same tools.
 */
import { connectionPoints, dia, shapes, util, type g } from '@joint/core';
import type { ElementAttributes, LinkAttributes } from '../../tavrelin/drawings/cells/cell-attributes.ts';
import { loadDrawingFonts } from '../../tavrelin/drawings/canvas/load-fonts.ts';
import { SheetCanvas } from '../../tavrelin/drawings/canvas/sheet-canvas.ts';
import { moveElements } from '../../tavrelin/drawings/canvas/widgets/move-elements.ts';
import { resizeElements } from '../../tavrelin/drawings/canvas/widgets/resize-elements.ts';
import { drawRubberBand } from '../../tavrelin/drawings/canvas/widgets/rubber-band.ts';
import { SnapLines } from '../../tavrelin/drawings/canvas/widgets/snap-lines.ts';
import { ToolLayer } from '../../tavrelin/drawings/canvas/widgets/tool-layer.ts';
import { zoomWithWheel } from '../../tavrelin/drawings/canvas/widgets/wheel-zoom.ts';

/** The frames of one gesture, as in `../drawings.ts`. */
const FRAMES = 40;

/**
 * Loading starts with the module, and `prepare` waits for it before anything is measured, as texts
 * have other widths in another font.
 */
const ready = loadDrawingFonts();
HTMLElement.prototype.setPointerCapture = () => {}; // it refuses pointers that no hand moves

// The sheet

type Box = Partial<ElementAttributes> & { readonly id: string; readonly partNumber: string };
/**
 * Ten columns and 15 rows: the first 90 are labelled rectangles, the other 60 small numbers with a
 * lead line. Number 23 stands in column 3 and row 2, at x 202 and y 156, with part number 146,
 * which is outside because 23 % 3 is 2.
 */
const boxes = Array.from({ length: 150 }, (_, index): Box => {
  const isLoose = index >= 90;
  const [column, row] = [index % 10, Math.floor(index / 10)];
  return {
    id: `e${index}`,
    shape: isLoose ? 'numberElementLeadLine' : 'rectangle',
    position: { x: 4 + column * 66, y: 40 + row * 58 },
    size: isLoose ? { width: 6, height: 6 } : { width: 44, height: 30 },
    ...(!isLoose && { label: '<p>step</p>' }),
    partNumber: String(100 + index * 2),
    outsideNumbers: !isLoose && index % 3 > 0,
    numberPosition: { connectionAngle: 30, leadLineAngle: 30, leadLineLength: 20 },
  };
});
/**
 * The first 80 links lead to the box one row below, from `e0` to `e10` up to `e79` to `e89`. The
 * other 20 start at `e0` again and lead to the next box. So both ends are always rectangles.
 * Plain, orthogonal and jumping links take turns.
 */
const links = Array.from({ length: 100 }, (_, index): Partial<LinkAttributes> & { readonly id: string } => ({
  id: `l${index}`,
  source: { id: `e${index % 80}` },
  target: { id: `e${(index % 80) + (index < 80 ? 10 : 1)}` },
  ...[{}, { routing: 'orthogonal' as const }, { jumpLines: true }][index % 3],
}));

// Our way

interface OpenSheet {
  readonly paper: dia.Paper;
  close(): void;
}

/**
 * `rename` passes canvases of its own, which it needs to reach the elements later. Everyone else
 * gets a new one.
 */
function openOurs(canvas = new SheetCanvas()): OpenSheet {
  const cells = [...boxes.map((box) => ({ type: 'qv.Element', ...box })), ...links.map((link) => ({ type: 'qv.Link', ...link }))];
  canvas.fromJSON({ cells: cells as never, qvVersion: 14 });
  for (const { id, partNumber } of boxes) canvas.getCell(id)!.partNumber = partNumber;
  const sheet = canvas.createPaper();
  sheet.appendTo(document.body);
  // Draws all waiting views now instead of over the next frames, so that opening a sheet includes
  // drawing it. The library's sheet does the same.
  sheet.paper.updateViews();
  return { paper: sheet.paper, close: () => canvas.destroy() };
}

// The library's way: attributes that refer to other nodes, texts measured on the page, link ends found on its nodes

const font = { fontFamily: 'Open Sans Condensed Tall', fontSize: 18.6667 };

/**
 * Twelve tiny paths without a fill in every element, which `onVisibleOutline` has to look at and
 * leave out.
 */
const corners = Array.from({ length: 12 }, (_, index) => `<path @group-selector="connectors" d="M ${index} 0 l 0.1 0 0 0.1 z"/>`).join('');
const LibraryElement = dia.Element.define(
  'bench.Element',
  {
    attrs: {
      body: { width: 'calc(w)', height: 'calc(h)', fill: '#FFFFFF', stroke: '#000000' },
      connectors: { fill: 'none' },
      label: { x: 'calc(w/2)', y: 'calc(h/2)', textAnchor: 'middle', textVerticalAnchor: 'middle', textWrap: { width: '100%' }, ...font },
      line: { d: 'M calc(w) 0 l 17 -10', fill: 'none', stroke: '#000000' },
      number: { x: 'calc(w+24)', y: -12, textVerticalAnchor: 'middle', ...font },
      numberBox: { ref: 'number', x: 'calc(x-4)', y: 'calc(y-4)', width: 'calc(w+8)', height: 'calc(h+8)', fill: '#FFFFFF' },
    },
  },
  {
    markup: util.svg([
      `<g @selector="shape"><rect @selector="body"/>${corners}</g>`,
      '<text @selector="label"/><rect @selector="numberBox"/><path @selector="line"/><text @selector="number"/>',
    ] as never),
  },
);

/** Ends of links stand on what is visible of an element, as ours do. */
function onVisibleOutline(
  line: g.Line,
  view: dia.ElementView,
  _magnet: SVGElement,
  _options: object,
  end: string,
  link: dia.LinkView,
): g.Point {
  // The computed style is asked because it holds the fill that applies in the end, wherever it was
  // set. Here the body remains and the connectors drop out.
  const nodes = [...(view.findNode('shape') as SVGElement).children].filter((node) => getComputedStyle(node).fill !== 'none');
  const hits = nodes.map((node) => connectionPoints.boundary.call(link, line, view, node as SVGElement, {}, end as never, link));
  // The hit farthest from the line's end wins, which is the outermost outline: of hits 10 and 25
  // away, the one at 25. Without a start value `reduce` throws on an empty list, so an element
  // needs at least one filled node.
  return hits.reduce((best, hit) => (hit.squaredDistance(line.end) > best.squaredDistance(line.end) ? hit : best));
}

function openLibrary(): OpenSheet {
  const graph = new dia.Graph({}, { cellNamespace: { ...shapes, bench: { Element: LibraryElement } } });
  // The element is on the page before the paper draws into it, because texts can be measured only
  // there.
  const el = document.body.appendChild(document.createElement('div'));
  const options = { width: 665, height: 924, async: true, cellViewNamespace: shapes, defaultConnectionPoint: onVisibleOutline as never };
  const paper = new dia.Paper({ el, model: graph, ...options });
  graph.resetCells([
    ...boxes.map(({ id, position, size, label, partNumber, outsideNumbers }) => {
      const words = { label: label ? { text: 'STEP' } : { text: '', display: 'none' } };
      // A number is shown if it is meant to be outside or if there is no label, as with the 60
      // small ones. Otherwise it is hidden and its line gets an empty path.
      const isOutside = outsideNumbers || !label;
      const number = isOutside ? { number: { text: partNumber } } : { number: { text: partNumber, visibility: 'hidden' }, line: { d: '' } };
      return new LibraryElement({ id, position, size, attrs: { ...words, ...number } } as object);
    }),
    ...links.map(({ id, source, target, routing, jumpLines }) => {
      const route = { ...(routing && { router: { name: routing } }), ...(jumpLines && { connector: { name: 'jumpover' } }) };
      return new shapes.standard.Link({ id, source, target, ...route, attrs: { line: { strokeWidth: 1 } } } as object);
    }),
  ]);
  paper.updateViews();
  return { paper, close: () => (paper.remove(), el.remove()) };
}

// Gestures

type Open = () => OpenSheet;
/**
 * Ours comes first. The exports at the end take the two functions of each gesture apart in this
 * order.
 */
const ways: readonly Open[] = [() => openOurs(), openLibrary];
/**
 * The key is the function itself, so a sheet is found again only through the same one. This is why
 * `zoomOurs` asks with `ways[0]`: a new arrow function would open a second sheet.
 */
const opened = new Map<Open, OpenSheet & { readonly layer: ToolLayer }>();
function sheetOf(open: Open) {
  // Only the sheet in use is visible, so that the browser does not lay out and paint the other one
  // in the measured time.
  for (const [other, { paper }] of opened) paper.el.hidden = other !== open;
  let sheet = opened.get(open);
  if (!sheet) {
    const made = open();
    opened.set(open, (sheet = { ...made, layer: new ToolLayer(made.paper) }));
  }
  return sheet;
}

/** Until it is painted: a hand's next move comes after that. */
const frame = () => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));
const at = (name: string, x: number, y: number) => new PointerEvent(name, { clientX: x, clientY: y, bubbles: true });

/** A press at the first place, then a step in every frame; Escape takes it back, so that each run finds the same sheet. */
async function drag(paper: dia.Paper, start: (press: PointerEvent) => void): Promise<void> {
  // `once` removes the listener after the press. If it stayed, the next run would start two
  // gestures at once.
  paper.el.addEventListener('pointerdown', start, { once: true });
  paper.el.dispatchEvent(at('pointerdown', 100, 100));
  for (let step = 1; step <= FRAMES; step++) {
    // The first press is at 100, 100 and the last of the 40 steps at 260, 220. Moves go to the
    // window itself, so only listeners there receive them.
    dispatchEvent(at('pointermove', 100 + 4 * step, 100 + 3 * step));
    await frame();
  }
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  await frame();
}

/**
 * Both ways put the same boxes into their model in the same order, so both work on the same
 * elements.
 */
const elementsOf = ({ model }: dia.Paper, count: number) => model.getElements().slice(0, count);

/**
 * Each entry takes a way of opening and gives a function without parameters, which the benchmark
 * can call by its name.
 */
const gestures = {
  drag: (open: Open) => async () => {
    const { paper, layer } = sheetOf(open);
    // Only the 90 rectangles, 44 wide, are partners for snapping. The small numbers are exactly 6
    // wide and drop out.
    const isPartner = (element: dia.Element) => element.size().width > 6;
    await drag(paper, (press) => moveElements(press, elementsOf(paper, 20), layer, new SnapLines(layer, isPartner)));
  },
  resize: (open: Open) => async () => {
    const { paper, layer } = sheetOf(open);
    await drag(paper, (press) => resizeElements(press, elementsOf(paper, 1), layer, false));
  },
  band: (open: Open) => async () => {
    const { paper, layer } = sheetOf(open);
    await drag(paper, (press) => drawRubberBand(press, layer, () => {}));
  },
  // This one goes past `sheetOf`, which would keep the sheet: every run makes a new one, waits
  // until it is painted and closes it, and all of that counts.
  open: (open: Open) => async () => {
    const { close } = open();
    await frame();
    close();
  },
};

export const [dragOurs, dragLibrary] = ways.map(gestures.drag);
export const [resizeOurs, resizeLibrary] = ways.map(gestures.resize);
export const [bandOurs, bandLibrary] = ways.map(gestures.band);
export const [opensOurs, opensLibrary] = ways.map(gestures.open);

export async function zoomOurs(): Promise<void> {
  const { paper } = sheetOf(ways[0]!);
  const sheetPaper = { zoomValue: 1, zoomTo: (zoom: number) => void paper.scale(zoom) };
  const stop = zoomWithWheel(document.body, sheetPaper, paper.el);
  for (let step = 0; step < FRAMES; step++) {
    // With Ctrl held the wheel means zooming. `cancelable` lets the handler keep the browser from
    // doing its own.
    document.body.dispatchEvent(new WheelEvent('wheel', { deltaY: -10, ctrlKey: true, clientX: 200, clientY: 200, cancelable: true }));
    await frame();
  }
  await new Promise((done) => setTimeout(done, 200)); // it is drawn anew when the wheel rests
  // Stopping and going back to scale 1 leave the sheet as the next run has to find it.
  stop();
  paper.scale(1);
}

export async function zoomLibrary(): Promise<void> {
  const { paper } = sheetOf(openLibrary);
  for (let step = 0; step < FRAMES; step++) {
    // The scale grows by the same factor in each frame, from 1.02 in the first to 2.23 in the
    // fortieth.
    paper.scale(Math.exp((step + 1) / 50));
    await frame();
  }
  paper.scale(1);
}

/** A name that 500 cells show: 150 on the sheet in view, the others on sheets without a paper. */
const named = Array.from({ length: 4 }, () => new SheetCanvas());
/**
 * Both a counter and a mark: 0 means that the four sheets have not been filled yet.
 */
let name = 0;
export async function rename(): Promise<void> {
  // The sheets are filled in the first call, a round that `busy` does not count. All but the first
  // then lose their papers, and the list is copied because destroying a paper may change it.
  if (!name)
    for (const [index, canvas] of named.entries()) if (openOurs(canvas) && index) for (const paper of [...canvas.papers]) paper.destroy();
  // A new name in every run, since setting the one that is there already would change nothing.
  name++;
  // Four sheets of 150 elements make 600, of which 500 are renamed: three whole sheets and 50 of
  // the last.
  for (const cell of named.flatMap(({ elements }) => elements).slice(0, 500)) cell.partName = `<p>part ${name}</p>`;
  await frame();
}

/**
 * Called in every round of `busy`, but only the first can have to wait. After that the promise is
 * settled.
 */
export const prepare = async (): Promise<void> => void (await ready);
