import { beforeEach, expect, test, vi } from 'vitest';
import { copyDrawingElementsToClipboard, pasteDrawingElements } from '../../drawings/changes/clipboard-access.ts';
import { copyElementsToJson, type DrawingClipboard } from '../../drawings/changes/drawing-clipboard.ts';
import { trackSetManualNumberingOperation } from '../../drawings/changes/numbering-operations.ts';
import { trackPasteCellsOperation } from '../../drawings/changes/paste-cells.ts';
import type { ElementCell } from '../../drawings/cells/cell.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { openDrawing } from './testing/open-drawing.ts';

let clipboard: ClipboardItems = [];
beforeEach(() => {
  clipboard = [];
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async (items) => void (clipboard = items));
  vi.spyOn(navigator.clipboard, 'read').mockImplementation(async () => clipboard);
});

/** Elements in a row, 100 apart, with parts named like them. */
const addRow = (figure: Figure, names: string): ElementCell[] =>
  [...names].map((name, index) => figure.addElement({ position: { x: 50 + 100 * index, y: 50 } }, { partName: name }));
const idsOf = (cells: readonly { readonly id: string }[]) => cells.map(({ id }) => id);
const show = ({ elements, service }: Figure) =>
  elements
    .map((cell) => `${service.partForCell(cell)?.reference} ${cell.position.x},${cell.position.y}`)
    .sort()
    .join(' | ');

test('links are copied with both their elements, and a group only as a whole', async () => {
  const { figures } = await openDrawing();
  const [figure] = figures;
  const [a, b, c] = addRow(figure!, 'abc');
  for (const cell of [a, b, c]) cell!.groupID = 'group';
  const between = (source: object, target: object) => figure!.addLink({ source, target }, { addToPart: false });
  const kept = [between({ id: a!.id }, { id: b!.id }), between({ id: a!.id }, { x: 9, y: 9 })];
  between({ id: b!.id }, { id: c!.id });
  between({ x: 1, y: 1 }, { x: 9, y: 9 });
  const { elements, links, partGroups } = copyElementsToJson(figure!, [b!, a!]);
  expect([idsOf(elements), idsOf(links), partGroups.flat().map(({ name }) => name)]).toEqual([
    idsOf([b!, a!]),
    idsOf(kept),
    ['<p>a</p>', '<p>b</p>'],
  ]);
  expect(elements[0]!.groupID).toBeUndefined();
  expect(copyElementsToJson(figure!, [a!, b!, c!]).elements[0]!.groupID).toBe('group');
});

test('copies stand beside their source, with its parts or with new ones, and come back from redo as they were', async () => {
  const { services, figures, undoStack } = await openDrawing();
  const [figure] = figures;
  const [a, b] = addRow(figure!, 'ab');
  figure!.addLink({ source: { id: a!.id }, target: { id: b!.id }, vertices: [{ x: 60, y: 200 }] }, { addToPart: false });
  await copyDrawingElementsToClipboard([a!], services, figure!);
  expect(await pasteDrawingElements(services, figure!, undoStack, true)).toBe(true);
  expect(await pasteDrawingElements(services, figure!, undoStack, false)).toBe(true);
  expect(show(figure!)).toBe('a 102 50,50 | a 102 60,60 | a 106 70,70 | b 104 150,50');
  expect(figure!.elements.at(-1)!.position).toEqual({ x: 70, y: 70 }); // on top

  undoStack.add(trackPasteCellsOperation(figure!, copyElementsToJson(figure!, [a!, b!]), { services, linkCellsToSource: true }));
  const [, link] = figure!.links;
  expect([link!.getSourceElement()!.position, link!.vertices]).toEqual([{ x: 80, y: 80 }, [{ x: 90, y: 230 }]]);
  const before = idsOf(figure!.cells);
  for (let count = 0; count < 3; count++) undoStack.undo();
  expect([show(figure!), services.parts.parts.length]).toEqual(['a 102 50,50 | b 104 150,50', 2]);
  for (let count = 0; count < 3; count++) undoStack.redo();
  expect(idsOf(figure!.cells).sort()).toEqual(before.sort());
});

test('copies of a subnumbered part go on in its group; typed numbers stay unique', async () => {
  const { services, figures } = await openDrawing();
  const [figure] = figures;
  const [a, b] = addRow(figure!, 'ab');
  const [first, second] = services.parts.parts;
  second!.isGroupedWithPrevious = true;
  first!.group.numberingMode = 'subnumbered';
  const paste = () => trackPasteCellsOperation(figure!, copyElementsToJson(figure!, [a!, b!]), { services, linkCellsToSource: false });
  paste();
  expect(services.parts.parts.map(({ reference }) => reference)).toEqual(['a 102a', 'b 102b', 'a 102c', 'b 102d']);
  trackSetManualNumberingOperation(services.parts.seriesList);
  paste();
  expect(services.parts.parts.slice(4).map(({ reference }) => reference)).toEqual(['a 104', 'b 106']);
});

test('what another program put on the clipboard is cleaned', async () => {
  const { services, figures } = await openDrawing();
  const tag = (type: string, value: string) => `<span data-role="tag" data-type="${type}" data-value="${value}">word</span>`;
  const label = `<p onclick="alert(1)">${tag('term', 'gone')}${tag('figure', figures[0]!.id)}<img src="x" onerror="alert(1)"></p>`;
  const svg = '<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script><rect onload="alert(1)"/></svg>';
  const foreign = {
    elements: [
      { id: 'a', type: 'qv.Element', shape: 'dynamicSvg', label, svg, markup: [{ tagName: 'script' }] },
      { id: 'b', type: 'qv.FigureLabelElement', shape: 'figureLabel' },
    ],
    links: [{ id: 'c', type: 'qv.Link', source: { id: 'a' }, target: { id: 'nobody' } }],
    partGroups: [],
  } as unknown as DrawingClipboard;
  trackPasteCellsOperation(figures[0]!, foreign, { services, linkCellsToSource: true });
  const [cell, other] = figures[0]!.nonFigureCells as ElementCell[];
  expect([other, figures[0]!.sheet.figureElements.length, cell!.model.get('markup')]).toEqual([undefined, 1, undefined]);
  expect(`${cell!.label}${cell!.svg}`).not.toMatch(/alert|script|on\w+=|data-value="gone"/);
  expect(cell!.label).toContain(`data-value="${figures[0]!.id}"`);
});

test('a copy that could not be written is told, so that nothing is cut', async () => {
  const { services, figures, undoStack } = await openDrawing();
  const cells = addRow(figures[0]!, 'a');
  expect(await pasteDrawingElements(services, figures[0]!, undoStack, true)).toBe(false);
  vi.mocked(navigator.clipboard.write).mockRejectedValue(new Error('denied'));
  expect(await copyDrawingElementsToClipboard(cells, services, figures[0]!)).toBe(false);
});

test('pictures go along into another document, and no other address is read', async () => {
  const [from, to] = [await openDrawing(), await openDrawing()];
  const hash = await from.services.media.createMediaFile(new File(['picture'], 'a.png', { type: 'image/png' }));
  const cell = from.figures[0]!.addElement({ shape: 'rasterImageNew', imageData: { hash } });
  await copyDrawingElementsToClipboard([cell], from.services, from.figures[0]!);
  await pasteDrawingElements(to.services, to.figures[0]!, to.undoStack, true);
  expect(to.services.media.getMediaFile(hash)).toMatchObject({ filename: 'a.png', contentType: 'image/png' });

  const record = JSON.parse(await (await clipboard[0]!.getType(clipboard[0]!.types[0]!)).text()) as DrawingClipboard;
  const images = [{ url: 'http://somewhere/picture.png', name: 'b.png' }];
  clipboard = [new ClipboardItem({ [clipboard[0]!.types[0]!]: new Blob([JSON.stringify({ ...record, images })]) })];
  const onFetch = vi.spyOn(window, 'fetch');
  await pasteDrawingElements(to.services, to.figures[0]!, to.undoStack, true);
  expect(onFetch).not.toHaveBeenCalled();
});
