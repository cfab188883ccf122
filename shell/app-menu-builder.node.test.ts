/*
 * Opens a `Window` on an in-memory desktop and compares the menu bar it gets with a line of text.
 * `open` wires the builder to the window and hands back the fake page, whose `menu` is read again
 * after the window was given menus, overrides or its `disabled` flag. The expected lines are put
 * together from `EDIT`, `VIEW` and `HELP`, the parts that every window has, so a change to a
 * built-in item usually belongs in one of these. The last test chooses items and looks at what
 * reached the page.
 */
import { expect, test, vi } from 'vitest';
import type { MenuItem } from '../runtime/dialog-options.ts';
import { FakeDesktop } from '../runtime/testing/fake-desktop.ts';
import { AppMenuBuilder } from './app-menu-builder.ts';
import type { PlacedMenuItem } from './menu-placement.ts';
import { Window } from './window.ts';

/** A menu as text: "File(Save, -, Close)", greyed items in brackets. */
function show(items: readonly MenuItem[]): string {
  return items
    .map((item) => {
      if (item.type === 'separator') return '-';
      const name = `${item.label ?? item.role}${item.submenu ? `(${show(item.submenu)})` : ''}`;
      // A greyed item with a submenu gets no brackets of its own; they show on the items inside.
      return item.enabled === false && !item.submenu ? `[${name}]` : name;
    })
    .join(', ');
}

/**
 * The platform is fixed, so that the expected menus do not depend on the machine that runs the
 * tests.
 */
async function open(hasFindBar = true, platform: NodeJS.Platform = 'linux') {
  const desktop = new FakeDesktop();
  const appMenuBuilder = new AppMenuBuilder({ version: '3.2.1', captureLogFile: () => {}, platform });
  const openFindBar = vi.fn();
  // Spreading `false` adds nothing, so without a find bar the option is absent altogether.
  const window = new Window({ desktop, appMenuBuilder, ...(hasFindBar && { createFindBar: () => ({ open: openFindBar }) }) });
  await window.open({ page: '/webapp/landing', title: 'A' });
  return { window, page: desktop.windows[0]!, openFindBar };
}
const EDIT = 'undo, redo, -, cut, copy, paste, pasteAndMatchStyle, delete, selectAll';
const VIEW = 'Window Zoom In, Window Zoom Out, Reset To Default Window Zoom, -, togglefullscreen';
const HELP = 'Kelvo Variraz Help, Show Intercom Help Icon, -, Capture Log File, -, [Version: 3.2.1]';

test('the menus of every window stand between those of the page', async () => {
  const { window, page } = await open();
  // Edit and View go right after File, and Window and Help to the end, which leaves Tools in
  // between.
  window.setAppMenu([{ label: 'File', submenu: [{ label: 'Save' }] }, { label: 'Tools' }]);
  const edit = `${EDIT}, -, Find..., [Search and Replace...]`;
  expect(show(page.menu)).toBe(`File(Save), Edit(${edit}), View(${VIEW}), Tools, window(minimize, close), help(${HELP})`);
});

test('a page adds to the View and Help menus, and places its items', async () => {
  const { window, page } = await open(false);
  // No group holds both neighbours, so the item is expected in a group of its own, between two
  // separators.
  const zoom: PlacedMenuItem = { label: 'Page Zoom In', afterGroupContaining: ['zoomout'], beforeGroupContaining: ['togglefullscreen'] };
  window.setAppMenu([
    { label: 'VIEW', submenu: [zoom] },
    { role: 'help', submenu: [{ label: 'Manual' }] },
  ]);
  const view = VIEW.replace('togglefullscreen', 'Page Zoom In, -, togglefullscreen');
  // Without a File menu, Edit comes first. The page's `VIEW` is found in spite of its capitals and
  // keeps them.
  expect(show(page.menu)).toBe(`Edit(${EDIT}), VIEW(${view}), window(minimize, close), help(Manual, -, ${HELP})`);
});

test('macOS has the menu of the program first', async () => {
  const { page } = await open(false, 'darwin');
  expect(page.menu.map((menu) => menu.label ?? menu.role)).toEqual(['Kelvo Variraz', 'Edit', 'View', 'window', 'help']);
  expect(show(page.menu[1]!.submenu!)).toBe(`${EDIT}, -, Speech(startSpeaking, stopSpeaking)`);
});

test('an override replaces the item with its id, or else its role, in any letter case', async () => {
  const { window, page } = await open();
  // `FIND` meets an id, `selectall` the role of an item that has no id, and `nothing` meets no
  // item and leaves no trace.
  window.setAppMenu(
    [],
    [
      { id: 'FIND', label: 'Search' },
      { id: 'selectall', label: 'All of it' },
      { id: 'nothing', label: 'Lost' },
    ],
  );
  expect(show(page.menu[0]!.submenu!)).toBe(`${EDIT.replace('selectAll', 'All of it')}, -, Search, [Search and Replace...]`);
});

test('the menu of a reader is greyed as a whole', async () => {
  const { window, page } = await open();
  window.disabled = true;
  // Puts brackets round each name at the start or after a comma. The character class leaves out
  // `[` and `-`, so separators and the version, which is greyed anyway, stay as they are.
  expect(show(page.menu.at(-1)!.submenu!)).toBe(HELP.replaceAll(/(?<=^|, )([^,[-]+)/g, '[$1]'));
});

test('built-in items act on their own window', async () => {
  const { page, openFindBar } = await open();
  page.choose('Edit', 'Find...');
  expect(openFindBar).toHaveBeenCalledWith();
  // The Help menu has a role but no label, so `page.choose` cannot find it. The menu is read anew
  // for each choice, because toggling the icon changes what it shows.
  const chooseHelp = (label: string) => page.menu.at(-1)!.submenu!.find((item) => item.label === label)!.click!();
  chooseHelp('Kelvo Variraz Help');
  chooseHelp('Show Intercom Help Icon');
  expect(page.menu.at(-1)!.submenu![1]!.checked).toBe(false);
  chooseHelp('Show Intercom Help Icon');
  expect(page.sent).toEqual([['open-help'], ['hide-intercom-launcher'], ['show-intercom-launcher']]);
});
