import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeShell } from '../../tests/fake-bridge.ts';
import { lookup, setupPage } from '../../tests/page.ts';
import * as crashReports from '../common/outside/crash-report-client.ts';
import type AppMenuService from './app-menu.ts';
import type ContextMenuService from './context-menu.ts';

setupPage();
const reports: string[] = [];
beforeEach(() => {
  reports.length = 0;
  vi.spyOn(crashReports.crashReportClient, 'captureException').mockImplementation((error) => void reports.push((error as Error).message));
});
afterEach(() => vi.restoreAllMocks());

test('the application menu is sent once a turn, and its clicks come back', async () => {
  const menu = lookup<AppMenuService>('app-menu');
  fakeShell.fire('app-menu:click', 'x');
  const clicked: string[] = [];
  const item = (label: string, id?: string) => ({ label, ...(id && { id }), click: () => clicked.push(label) });
  menu.setAppMenu([item('Old')]);
  menu.setAppMenu(
    [{ label: 'File', submenu: [item('Save', 'save'), item('Print'), { label: 'Plain', id: 'plain' }] }],
    [item('Other', 'save')],
  );
  await new Promise((next) => setTimeout(next));
  const sent = fakeShell.events.filter(([name]) => name === 'set-app-menu') as any[];
  expect(sent).toEqual([
    [
      'set-app-menu',
      [
        {
          label: 'File',
          click: false,
          submenu: [
            { label: 'Save', id: 'save', click: true },
            { label: 'Print', id: expect.any(String), click: true },
            { label: 'Plain', id: 'plain', click: false },
          ],
        },
      ],
      [{ label: 'Other', id: 'save', click: true }],
    ],
  ]);
  for (const id of ['save', sent[0][1][0].submenu[1].id, 'plain', 'unknown']) fakeShell.fire('app-menu:click', id);
  expect(clicked).toEqual(['Save', 'Print']);
  expect(reports).toEqual(['Got click event with no menus', 'App menu item does not have click handler', 'Cannot find app menu item']);
});

test('a context menu holds what the request allows, below what the screen adds', () => {
  const menu = lookup<ContextMenuService>('context-menu');
  const request = {
    x: 1,
    y: 2,
    misspelledWord: '',
    dictionarySuggestions: [],
    editFlags: { canCut: false, canCopy: true, canPaste: true },
  };
  const open = () => {
    fakeShell.fire('context-menu:open', request);
    return (fakeShell.events.at(-1)![1] as { label: string }[]).map(({ label }) => label);
  };
  fakeShell.fire('context-menu:click', 'x');
  const click = vi.fn();
  menu.on('open', ({ addItems }) => {
    addItems([{ label: 'Last' }], -1);
    addItems([{ label: 'Rename', id: 'rename', click }], 20);
  });
  document.body.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
  expect(open()).toEqual(['Rename', 'Copy', 'Paste', 'Last']);
  fakeShell.fire('context-menu:click', 'rename');
  expect(click).toHaveBeenCalledOnce();
  expect(open()).toEqual(['Copy', 'Paste']); // a menu that the page did not see
  fakeShell.fire('context-menu:click', 'rename');
  expect(reports).toEqual(['Got context menu click event with no menu', 'Cannot find context menu item']);
});
