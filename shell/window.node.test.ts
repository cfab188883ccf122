/*
 * Checks window placement and the life of a `Window` against a `FakeDesktop`, which stands in for
 * the real one. The tests act as the platform by emitting events on the fake window, then look at
 * what it was sent, which menu it has or which page it shows.
 */
import { expect, test } from 'vitest';
import { FakeDesktop } from '../runtime/testing/fake-desktop.ts';
import { logTo } from './logger.ts';
import { centredBounds } from './window-placement.ts';
import { Window } from './window.ts';

test('a new window is in the middle of the display where the user works, and fits into it', async () => {
  const desktop = new FakeDesktop();
  desktop.displays = [
    { x: 0, y: 25, width: 1440, height: 875 },
    { x: 1440, y: 0, width: 1000, height: 700 },
  ];
  const size = { width: 900, height: 720 };
  // Across, (1440 − 900) / 2 = 270. Down, (875 − 720) / 2 = 77.5 rounds to 78, plus the display's
  // own 25 gives 103.
  expect(await centredBounds(desktop, undefined, size)).toEqual({ x: 270, y: 103, ...size });
  // The rectangle lies mostly over the second display: 1440 + (1000 − 900) / 2 = 1490, and the
  // height is cut from 720 to 700.
  expect(await centredBounds(desktop, { x: 1400, y: 0, width: 500, height: 500 }, size)).toEqual({
    x: 1490,
    y: 0,
    width: 900,
    height: 700,
  });
});

test('a window opens once, keeps its menu and hands requests for context menus to its page', async () => {
  const desktop = new FakeDesktop();
  const window = new Window({
    desktop,
    disabled: true,
    appMenuBuilder: { build: (template, _, __, options) => template.map((item) => ({ ...item, enabled: !options?.forceDisabled })) },
  });
  // Not awaited, so the second call comes while the first is still opening.
  const opened = window.open({ page: '/webapp/landing', title: 'Kelvo Variraz' });
  await expect(window.open({ page: '/webapp/landing', title: 'Kelvo Variraz' })).rejects.toThrow('Window already open (Kelvo Variraz)');
  await opened;
  const shown = desktop.windows[0]!;
  window.setAppMenu([{ label: 'File' }]);
  expect(shown.menu).toEqual([{ label: 'File', enabled: false }]);
  // The setter rebuilds the menu from the template that was stored before.
  window.disabled = false;
  expect(shown.menu).toEqual([{ label: 'File', enabled: true }]);
  const request = {
    x: 1,
    y: 2,
    misspelledWord: '',
    dictionarySuggestions: [],
    editFlags: { canCut: false, canCopy: false, canPaste: true },
  };
  shown.emit('contextMenu', request);
  expect(shown.sent).toEqual([['context-menu:open', request]]);
  shown.close();
  await expect.poll(() => window.win).toBeUndefined();
  // Once closed, the same object can open again.
  await window.open({ page: '/webapp/landing', title: 'again' });
});

test('a page that crashed is loaded again when nobody cares for it', async () => {
  const desktop = new FakeDesktop();
  await new Window({ desktop }).open({ page: '/webapp/landing', title: 'Kelvo Variraz' });
  const shown = desktop.windows[0]!;
  // Subscribed before the crash, else the event could pass unheard.
  const isGone = new Promise<void>((gone) => shown.sender.onGone(gone));
  shown.emit('crashed', 'oom', 9);
  await isGone;
  expect(shown.page).toBe('/webapp/landing');
});

test('what a page writes to its console is in the log, without the queries of addresses', async () => {
  const desktop = new FakeDesktop();
  const lines: string[] = [];
  const previous = logTo((level, line) => lines.push(`${level} ${line}`));
  await new Window({ desktop }).open({ page: '/webapp/landing', title: 'a.kv' });
  desktop.windows[0]!.emit('console', 'error', 'Not loaded (https://a.example/b?token=1&c=2), "http://c.example/d?e"');
  logTo(previous);
  // The pattern stops at a bracket or quote, so only the queries become `…` and the text around
  // them survives.
  expect(lines).toEqual(['error [window] [a.kv] Not loaded (https://a.example/b?…), "http://c.example/d?…"']);
});
