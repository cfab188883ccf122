import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import type { ElementCell } from '../../drawings/cells/cell.ts';
import { openSheetPage, type OpenSheetPage } from '../testing/open-sheet-page.ts';
import type { ContextMenuHost } from './canvas-menu.ts';

setupPage();

const run = ({ page }: OpenSheetPage, ...actionIds: string[]) => {
  for (const actionId of actionIds) page.actionManager.get(actionId).execute();
};

test('elements go behind and before all others, keep their order, and are locked each for itself; every command is one step', async () => {
  const open = await openSheetPage();
  const { page } = open;
  const [a, b, c] = [5, 7, 9].map((z) => page.figure.addElement({ z }));
  const order = () => [a, b, c].map((cell) => cell!.z! - page.figure.element.z!);
  page.figure.element.z = 1;
  page.paper.selectElements([b!, c!]);
  const before = order();
  run(open, 'sendToBack', 'sendToBack');
  expect(order()).toEqual([4, -3, -1]);
  run(open, 'bringToFront');
  expect(order()).toEqual([4, 5, 7]);
  run(open, 'undo', 'undo');
  expect([order(), page.undoStack.canUndo]).toEqual([before, false]);

  b!.isLocked = true;
  run(open, 'toggleLock', 'groupElements');
  expect([b!.isLocked, c!.isLocked, b!.groupID]).toEqual([false, true, c!.groupID]);
  run(open, 'undo', 'undo');
  expect([b!.isLocked, Boolean(c!.isLocked), b!.groupID]).toEqual([true, false, undefined]);
});

test('the grid grows without end and shrinks to two pixels, and all windows show it', async () => {
  const open = await openSheetPage();
  run(open, 'toggleGrid', 'increaseGrid');
  expect([localStorage.getItem('tavrelin/gridSize'), localStorage.getItem('tavrelin/hideGrid')]).toEqual(['16', 'true']);
  run(open, 'toggleGrid', ...Array<string>(20).fill('decreaseGrid'));
  expect([localStorage.getItem('tavrelin/gridSize'), localStorage.getItem('tavrelin/hideGrid')]).toEqual(['2', 'false']);
});

test('the menu of the sheet offers what fits the selection', async () => {
  const { page } = await openSheetPage();
  const { figure, paper, actionManager, stickySettings, uiController } = page;
  const box = figure.addElement();
  const plain = figure.addElement({ shape: 'ellipse' }, { addToPart: false });
  const link = figure.addLink({ source: { id: box.id }, target: { id: plain.id } }, { addToPart: false });
  const host = { stickySettings, uiController } as unknown as ContextMenuHost;
  const show = (items: readonly MenuItem[]) =>
    items.map(({ type, label, enabled }) => (type === 'separator' ? '|' : enabled === false ? `(${label})` : label)).join(' ');
  const menu = (...cells: ElementCell[]) => {
    paper.selectElements(cells);
    return show(actionManager.getContextMenuItems(host));
  };
  const clipboard = 'Cut Copy Paste Paste with New Number |';
  const history = 'Undo Redo |';
  const sheet = 'Add Sheet Duplicate Sheet And Descriptions Delete Sheet and Descriptions Export Sheet and Descriptions |';
  const find = 'Find Part(s) on Canvas |';
  expect(menu()).toBe(
    `(Cut) (Copy) Paste Paste with New Number | ${history} Hide Guides Hide Grid | ${sheet} New Figure on this Sheet | ${find}`,
  );
  expect(menu(figure.element, box)).toContain(`(Cut) (Copy) Paste Paste with New Number | ${history} Hide Guides Hide Grid | Order |`);
  expect(menu(box)).toBe(
    `${clipboard} Delete Element | ${history} Edit Points Set as Default Stencil | Group Order Lock | ` +
      `(New Part) Change Part Delete Number Merge Parts Delete Part And Element View In Parts List | ${find}`,
  );
  expect(menu(plain)).toContain('New Part Change Part (Delete Number) (Merge Parts)');
  expect(menu(box, plain)).toContain('(New Part) (Change Part) (Delete Number)');
  paper.selectLink(link);
  expect(show(actionManager.getContextMenuItems(host))).toContain(
    'Routing Connect Start Connect End Anchor Start Anchor End | Order Lock |',
  );
});
