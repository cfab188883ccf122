/*
 * Checks placing, dropping, deleting and moving on a sheet page opened for each test, and reads
 * the outcome from the paper, the figure, the services and the undo stack. The steps go in through
 * CanvasActions, CanvasDrops or addPartsToCanvas, as they would from the window. Within a test the
 * order counts, because selection, part numbers and undo steps build up from one call to the next.
 * Three of the four tests also undo, to show what a step takes back and what it leaves.
 */
import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { addPartsToCanvas } from '../stencil-placement.ts';
import { openSheetPage } from '../testing/open-sheet-page.ts';
import { CanvasActions } from './canvas-actions.ts';
import { CanvasDrops } from './canvas-drops.ts';

setupPage();

test('what is dropped near the corner lies on the page, selected, with the next number; one step takes it back', async () => {
  const { page } = await openSheetPage();
  const actions = new CanvasActions(page);
  const { width, height } = page.paper.pageMetrics.clientSize;
  // Only 5 from both edges, so a box that started here would reach beyond the page; its bottom
  // right corner must end exactly on the page's corner.
  actions.placeStencil('rectangle', { x: width - 5, y: height - 5 });
  const [element] = page.paper.selectedElements;
  expect([element!.getBBox().corner().toJSON(), page.services.drawings.partForCell(element!)!.fullNumber]).toEqual([
    { x: width, y: height },
    '102',
  ]);
  // The link is pushed back in x only, as there is room below: its target keeps y 20.
  actions.placeStencil('linkHorizontalTarget', { x: width - 5, y: 20 });
  expect(page.paper.selectedLink!.target).toEqual({ x: width, y: 20 });
  actions.placeStencil('rectangle', { x: -40, y: -30 });
  expect(page.paper.selectedElements[0]!.position).toEqual({ x: 0, y: 0 });
  page.undoStack.undo();
  // An unknown name must leave no undo step. If it did, the two undos that follow would not reach
  // the first rectangle, and canUndo would still be true.
  actions.placeStencil('no such stencil', { x: 0, y: 0 });
  page.undoStack.undo();
  page.undoStack.undo();
  expect([page.figure.nonFigureCells, page.services.parts.parts, page.undoStack.canUndo]).toEqual([[], [], false]);
});

test('a dropped term names a new part, with a box when Shift is held', async () => {
  const { page, services } = await openSheetPage();
  const term = services.terms.addTerm('lever');
  const drops = new CanvasDrops(page, new CanvasActions(page));
  const drop = (type: string, data: string, shiftKey = false) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData(type, data);
    drops.drop(new DragEvent('drop', { dataTransfer, shiftKey }), { x: 100, y: 100 });
  };
  // The same term dropped twice must give two parts, not one part shown twice.
  drop('application/x-qv-term', JSON.stringify({ id: term.id }));
  drop('application/x-qv-term', JSON.stringify({ id: term.id }), true);
  // None of these may add anything or throw: a term that does not exist, text that is not JSON,
  // and a part that does not exist. The counts below stay at two.
  for (const [type, data] of [
    ['application/x-qv-term', '{"id":"gone"}'],
    ['application/x-qv-part', 'no JSON'],
    ['application/x-qv-part', '["gone"]'],
  ])
    drop(type!, data!);
  expect(page.figure.elements.map(({ shape }) => shape)).toEqual(['numberElementLeadLine', 'rectangle']);
  expect(services.parts.parts.map(({ reference }) => reference)).toEqual(['lever 102', 'lever 104']);
});

test('parts are placed in rows within the page, and stay in the document when that is undone', async () => {
  const { page, services } = await openSheetPage();
  // Created before the placing and outside its undo step, which is why the undo at the end leaves
  // all 8 in place.
  const parts = Array.from({ length: 8 }, () => page.figure.partSeries!.createPart());
  addPartsToCanvas(
    page,
    parts.map(({ id }) => id),
    { x: 0, y: 0 },
  );
  const { contentRect, clientSize } = page.paper.pageMetrics;
  const boxes = page.figure.elements.map((element) => element.getBBox());
  const [first, second] = boxes;
  expect([first!.y, second!.x]).toEqual([contentRect.top + 10, first!.x + first!.width + 10]);
  // A Map keeps the order of insertion, so the second key is the y of the second row; the test
  // needs enough boxes to fill more than one.
  const rows = Map.groupBy(boxes, ({ y }) => y);
  expect([...rows.keys()][1]).toBe(first!.y + first!.height + 10);
  expect([...rows.values()].map(([start]) => start!.x)).toEqual([...rows.keys()].map(() => first!.x));
  expect(Math.max(...boxes.map((box) => box.corner().x))).toBeLessThanOrEqual(clientSize.width);
  expect(page.paper.selectedElements).toHaveLength(8);
  page.undoStack.undo();
  expect([page.figure.elements.length, services.parts.parts.length]).toEqual([0, 8]);
});

test('keys delete and move what is free; links go with their elements and come back', async () => {
  const { page } = await openSheetPage();
  const actions = new CanvasActions(page);
  const { figure, paper, undoStack } = page;
  const [free, locked, far] = [0, 200, 400].map((y) => figure.addElement({ position: { x: 100, y } }));
  // Joins the free element to the far one, so deleting the first has to take the link with it
  // though the link is not selected.
  figure.addLink({ source: { id: free!.id }, target: { id: far!.id } }, { addToPart: false });
  locked!.isLocked = true;
  paper.selectElements([free!, locked!]);
  actions.hotkeyMove('east', 15);
  actions.hotkeyMove('south', 1);
  expect([free!.position, locked!.position]).toEqual([
    { x: 115, y: 1 },
    { x: 100, y: 200 },
  ]);
  actions.hotkeyRemove();
  // The free element and its link are gone; the locked one stays although it was selected.
  expect(figure.nonFigureCells).toEqual([locked, far]);
  undoStack.undo();
  expect(figure.nonFigureCells).toHaveLength(4);
  // The figure's own element is selected but may not be deleted, so the filter leaves nothing and
  // the result is false.
  paper.selectElements([figure.element]);
  expect(actions.hotkeyRemove()).toBe(false);
});
