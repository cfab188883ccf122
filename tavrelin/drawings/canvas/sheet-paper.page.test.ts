import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ElementCell } from '../cells/cell.ts';
import { letterLandscape } from '../cells/page-metrics.ts';
import { StickySettings } from '../figures/sticky-settings.ts';
import type { ElementView } from './element-view.ts';
import { SheetCanvas } from './sheet-canvas.ts';
import type { SheetPaper } from './sheet-paper.ts';
import { modifierKeys, SheetMouse, type Spot } from './testing/sheet-mouse.ts';

let canvas: SheetCanvas;
let paper: SheetPaper;
const mouse = new SheetMouse(() => paper.paper);
const stickySettings = new StickySettings();

/** By name: "a" stands at 100, 100, "b" at 200, 100 and so on; all are 60 by 40. */
function add(names: string, more: object = {}): ElementCell[] {
  return [...names].map((id) =>
    canvas.addElement({ id, position: { x: 100 * (id.charCodeAt(0) - 96), y: 100 }, size: { width: 60, height: 40 }, ...more } as object),
  );
}
const on = (id: string): Spot => [100 * (id.charCodeAt(0) - 96) + 30, 120];
const selected = () => paper.selectedCells.map(({ id }) => id).join('');

beforeEach(() => {
  canvas = new SheetCanvas({ sheetData: { sheetNumber: 2, totalSheets: 5 } });
  paper = canvas.createPaper({ interactive: true, stickySettings });
  document.body.replaceChildren();
  paper.appendTo(document.body);
});
afterEach(() => canvas.destroy());

describe('selecting', () => {
  test('a group is taken as a whole first, then by its members', async () => {
    add('a');
    add('bc', { groupID: 'g' });
    await mouse.click(on('b'));
    expect(selected()).toBe('bc');
    await mouse.click(on('b'), { modifiers: modifierKeys.ctrl });
    expect(selected()).toBe('b');
    await mouse.click(on('c'));
    expect(selected()).toBe('c');
    await mouse.click(on('a'), { modifiers: modifierKeys.shift });
    expect(selected()).toBe('ca');
    await mouse.click(on('a'));
    expect(selected()).toBe('a');
    await mouse.click([30, 300]);
    expect(selected()).toBe('');
  });

  test('a rubber band takes whole groups, after others had their say', async () => {
    add('a');
    add('bc', { groupID: 'g' });
    paper.on('onDragSelect', (selection) => (selection.cells = selection.cells.filter(({ id }) => id !== 'a')));
    await mouse.drag([90, 90], [130, 30]);
    expect(selected()).toBe('bc');
  });

  test('a rubber band on a locked picture takes what stands there, if only its number', async () => {
    add('p', { position: { x: 0, y: 0 }, size: { width: 500, height: 400 }, isLocked: true });
    add('b', { partNumber: '106', outsideNumbers: true, numberPosition: { connectionAngle: 0, leadLineAngle: 0 } });
    await mouse.drag([290, 80], [80, 80]);
    expect(selected()).toBe('b');
  });

  test('a locked element is neither moved nor kept by a second click; a drag on it draws a band', async () => {
    const [locked] = add('a', { isLocked: true });
    add('b');
    await mouse.drag(on('a'), [120, 10]);
    expect(locked!.position).toEqual({ x: 100, y: 100 });
    expect(selected()).toBe('ab');
    await mouse.click(on('a'));
    expect(selected()).toBe('');
  });

  test('a listener can keep a press from selecting', async () => {
    add('ab');
    await mouse.click(on('a'));
    paper.on('willSelectCell', ({ cancel }) => cancel());
    await mouse.click(on('b'));
    expect(selected()).toBe('a');
  });

  test('a menu is for the whole selection when it opens on it', async () => {
    add('abc');
    paper.selectElements(canvas.elements.slice(0, 2));
    await mouse.click(on('b'), { button: 'right' });
    expect(selected()).toBe('ab');
    await mouse.click(on('c'), { button: 'right' });
    expect(selected()).toBe('c');
  });

  test('it survives a reload and loses what is removed without a word', () => {
    add('ab');
    paper.selectElements(canvas.elements);
    canvas.fromJSON(JSON.parse(JSON.stringify(canvas)));
    expect(selected()).toBe('ab');
    expect(paper.selectedElements[0]).toBe(canvas.getCell('a'));
    const onChange = vi.fn();
    paper.on('onSelectedCellsChange', onChange);
    canvas.getCell('a')!.model.remove();
    expect([selected(), onChange.mock.calls.length]).toEqual(['b', 0]);
  });
});

test('links inside a moved selection keep their course', async () => {
  const [a, b] = add('ab');
  const link = canvas.addLink({ source: { id: a!.id }, target: { id: b!.id }, vertices: [{ x: 180, y: 200 }] });
  paper.selectElements([a!, b!]);
  paper.setSnaplines(false);
  await mouse.drag(on('a'), [20, 50]);
  expect([a!.position, link.vertices]).toEqual([{ x: 120, y: 150 }, [{ x: 200, y: 250 }]]);
});

test('new links start from the style that was used last, and join whole elements of one figure only', async () => {
  stickySettings.links.set('strokeStyle', 'dashed');
  const [a] = add('ab', { figureId: 'f' });
  add('c', { figureId: 'other' });
  await mouse.click(on('a'));
  const handle = document.querySelector('.link-handle')!.getBoundingClientRect();
  const { x, y } = paper.paper.clientToLocalPoint(handle.x + 9, handle.y + 9);
  await mouse.drag([x, y], [230 - x, 120 - y]);
  expect(paper.selectedLink).toMatchObject({ strokeStyle: 'dashed', figureId: 'f', source: { id: 'a' }, target: { id: 'b' } });
  expect(paper.selectedLink!.target!.anchor).toMatchObject({ name: 'topLeft', args: { dx: '50%', rotate: true } });
  paper.selectElements([a!]);
  await mouse.drag([x, y], [330 - x, 120 - y]);
  expect(paper.selectedLink!.target).toMatchObject({ x: 330, y: 120 });
});

test('a path edited by its points keeps its place, and the element takes its size', async () => {
  const [a] = add('a');
  paper.selectElements([a!]);
  paper.showPathEditor();
  await mouse.drag([160, 140], [40, 20]);
  expect(a).toMatchObject({ position: { x: 100, y: 100 }, size: { width: 100, height: 60 }, pathData: expect.stringMatching(/100 60/) });
  await mouse.drag([100, 100], [-20, 0]);
  expect(a).toMatchObject({ position: { x: 80, y: 100 }, size: { width: 120, height: 60 } });
  await mouse.click([120, 100], { modifiers: modifierKeys.shift });
  expect(a!.pathData).toMatch(/C/); // the upper side is a curve now
});

test('a number beside an element is not pushed off the page', () => {
  const [element] = add('b', { partNumber: '106', outsideNumbers: true, numberPosition: { connectionAngle: 180, leadLineAngle: 180 } });
  paper.paper.updateViews();
  paper.selectElements([element!]);
  paper.translateSelection(-500, 0);
  const { x } = (element!.model.findView(paper.paper) as unknown as ElementView).covers;
  expect([x, element!.position.x > 40]).toEqual([expect.closeTo(0), true]);
});

test('the number of the sheet stands at the top, or turned at the right, also when another window changed the sheet', () => {
  const number = () => {
    const text = paper.paper.svg.querySelector('.sheet-number')!;
    return [text.textContent, text.getAttribute('x'), text.getAttribute('transform')];
  };
  expect(number()).toEqual(['2/5', String(canvas.width / 2), null]);
  canvas.fromJSON({ cells: [] });
  canvas.setPageMetrics(letterLandscape);
  const { width, height } = letterLandscape.clientSize;
  expect(number()).toEqual(['2/5', String(width), `rotate(90 ${width} ${height / 2})`]);
});
