import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { AppWindow } from '../../runtime/app-window.ts';
import { placeWindow } from '../../runtime/screens.ts';
import { startTestDesktop } from './desktop.ts';

let program: Awaited<ReturnType<typeof startTestDesktop>>;
const events: unknown[][] = [];
beforeAll(async () => {
  const editor = '<textarea autofocus style="width:300px;height:100px"></textarea><input type="file"><p>One valve, two Valves.</p>';
  program = await startTestDesktop(
    { '/editor': editor, '/other': '<script>ShellBridge.sendIpcEvent("alive")</script>' },
    {
      commands: {
        echo: (_, ...values) => values,
        fail: () => Promise.reject(Object.assign(new Error('No room'), { code: 'ENOSPC' })),
      },
      onEvent: (_, ...event) => void events.push(event),
    },
  );
});
afterAll(() => program?.end());

const open = (options = {}) => program.open('/editor', options);

test('values and bytes of any size cross to the shell and back, at once too', async () => {
  const { window, page } = await open();
  const answers = await page.evaluate(async () => {
    const bridge = (globalThis as any).ShellBridge;
    const large = new Uint8Array(300_000).fill(7);
    const [text, small, back, list] = await bridge.invokeIpcCommand('echo', 'ü\u2028', new Uint8Array([1, 2]), large, [
      { __proto__: null, a: 1 },
    ]);
    const failure = await bridge.invokeIpcCommand('fail').catch((error: any) => [error.message, error.code]);
    const { files, compression } = bridge.system;
    const missing = await files.promises.readFile('/no/such/file').catch((error: any) => [error instanceof Error, error.code]);
    const packed = compression.gunzipSync(compression.gzipSync(large));
    return [
      text,
      [...small],
      back.length,
      back[299_999],
      list,
      failure,
      missing,
      packed.length,
      files.existsSync('/no'),
      files.statSync('/').isDirectory(),
    ];
  });
  expect(answers).toEqual(['ü\u2028', [1, 2], 300_000, 7, [{ a: 1 }], ['No room', 'ENOSPC'], [false, 'ENOENT'], 300_000, false, true]);
  window.destroy();
});

test('events arrive in the order in which they were sent', async () => {
  const { window, page } = await open();
  events.length = 0;
  await page.evaluate(() => {
    for (let i = 0; i < 50; i++) (globalThis as any).ShellBridge.sendIpcEvent('count', i, new Uint8Array([i]));
    return (globalThis as any).ShellBridge.invokeIpcCommand('echo');
  });
  expect(events.map(([, i]) => i)).toEqual(Array.from({ length: 50 }, (_, i) => i));
  window.destroy();
});

test('the menu is used by mouse, by keyboard and by its shortcuts; a page comes first', async () => {
  const { window, host, page } = await open();
  const chosen: string[] = [];
  const item = (label: string, more = {}) => ({ label, click: () => void chosen.push(label), ...more });
  window.setMenu([
    {
      label: 'File',
      submenu: [
        item('New', { accelerator: 'CommandOrControl+N' }),
        item('Old', { enabled: false }),
        { label: 'More', submenu: [item('Deep')] },
      ],
    },
    { label: 'Edit', submenu: [{ role: 'selectAll' }, { role: 'cut' }, item('Ticked', { type: 'checkbox', checked: true })] },
  ]);
  await host.getByRole('menuitem', { name: 'File' }).click();
  expect(await host.getByRole('menuitem', { name: 'Old' }).isEnabled()).toBe(false);
  await host.getByRole('menuitem', { name: 'New' }).click();
  await page.locator('textarea').press('Control+n');
  await page.locator('textarea').press('Alt+f');
  await host.keyboard.press('ArrowUp');
  await expect.poll(() => host.locator('[aria-live]').textContent()).toBe('More, submenu');
  for (const key of ['ArrowRight', 'Enter']) await host.keyboard.press(key);
  await page.evaluate(() => addEventListener('keydown', (event) => event.key === 'n' && event.preventDefault()));
  await page.locator('textarea').press('Control+n');
  // on a French keyboard "w" stands where others have "z", and "n" where it is everywhere
  const press = (key: string, code: string) =>
    page.locator('textarea').dispatchEvent('keydown', { key, code, ctrlKey: true, cancelable: true });
  await press('w', 'KeyN');
  await press('т', 'KeyN');
  await expect.poll(() => chosen).toEqual(['New', 'New', 'Deep', 'New']);

  await page.locator('textarea').fill('cut me');
  for (const role of ['Select All', 'Cut']) {
    await host.getByRole('menuitem', { name: 'Edit' }).click();
    expect(await host.getByRole('menuitemcheckbox', { name: 'Ticked' }).getAttribute('aria-checked')).toBe('true');
    await host.getByRole('menuitem', { name: role }).click();
  }
  await expect.poll(() => page.locator('textarea').inputValue()).toBe('');
  window.destroy();
});

test('an open submenu stays open while its menu changes', async () => {
  const { window, host } = await open();
  const chosen: string[] = [];
  const setMenu = (...labels: string[]) => {
    const submenu = labels.map((label) => ({ label, click: () => void chosen.push(label) }));
    window.setMenu([{ label: 'File', submenu: [{ label: 'More', submenu }] }]);
  };
  setMenu('Deep');
  for (const name of ['File', 'More']) await host.getByRole('menuitem', { name }).click();
  setMenu('Deep', 'Deeper');
  await host.getByRole('menuitem', { name: 'Deeper' }).click();
  await expect.poll(() => chosen).toEqual(['Deeper']);
  window.destroy();
});

test('a message box answers with the pressed button, and with its own answer when dismissed', async () => {
  const { window, host } = await open();
  const show = () =>
    program.desktop.showMessageBox(
      { type: 'warning', title: 'Test', message: 'Save?', buttons: ['Discard Changes', 'Cancel', 'Save'], defaultId: 2, cancelId: 1 },
      window,
    );
  for (const [key, answer] of [
    ['Enter', 2],
    ['Escape', 1],
    ['ArrowRight+Enter', 0],
  ] as const) {
    const box = show();
    await host.getByRole('alertdialog').waitFor();
    for (const each of key.split('+')) await host.keyboard.press(each);
    expect(await box).toBe(answer);
  }
  const closed = show();
  await host.getByRole('alertdialog').waitFor();
  window.destroy();
  expect(await closed).toBe(1);
});

test('a page that hangs still gets its message box', async () => {
  const { window, page } = await open();
  void page
    .evaluate(() => {
      for (const end = Date.now() + 3000; Date.now() < end;);
    })
    .catch(() => {});
  await expect.poll(() => (window as AppWindow).answersWithin(50)).toBe(false);
  const box = program.desktop.showMessageBox({ type: 'info', title: 'Hangs', message: 'Wait?', buttons: ['Yes'] }, window);
  const own = await program.context.waitForEvent('page');
  await own.getByRole('button', { name: 'Yes' }).click();
  expect(await box).toBe(0);
  window.destroy();
});

test('the file chooser takes typed paths, filters, and asks before it replaces', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-'));
  for (const name of ['a.kv', 'b.txt']) writeFileSync(join(folder, name), '');
  mkdirSync(join(folder, '.hidden'));
  const { window, host } = await open();
  const filters = [
    { name: 'Documents', extensions: ['kv'] },
    { name: 'All files', extensions: ['*'] },
  ];
  const dialog = host.getByRole('dialog');

  const opened = program.desktop.showOpenDialog({ defaultPath: folder, filters, properties: ['openFile'] }, window);
  await dialog.getByRole('listbox').getByRole('option').first().waitFor();
  expect(await dialog.getByRole('listbox').getByRole('option').allTextContents()).toEqual([expect.stringMatching(/^a.kv/)]);
  await dialog.getByRole('listbox').getByRole('option').dblclick();
  expect(await opened).toEqual([join(folder, 'a.kv')]);

  const saved = program.desktop.showSaveDialog({ defaultPath: join(folder, 'new.kv'), filters }, window);
  const name = dialog.getByRole('textbox');
  await name.fill('a');
  await name.press('Enter');
  await host.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await name.fill(`${folder}/.kv`); // a folder typed over "new" goes there
  await name.press('Enter');
  await expect.poll(() => name.inputValue()).toBe('new.kv');
  await name.fill(join(folder, '.hidden'));
  await name.press('Enter');
  await dialog.getByRole('button', { name: '.hidden' }).waitFor();
  await name.fill(join(folder, 'missing', 'x.kv'));
  await name.press('Enter');
  await dialog.getByText('There is no such folder.').waitFor();
  await name.fill(join(folder, 'c.kv.kv'));
  await name.press('Enter');
  expect(await saved).toBe(join(folder, 'c.kv'));

  const docket = program.desktop.showSaveDialog({ defaultPath: folder, filters }, window);
  await name.fill('ACME.0117US');
  await name.press('Enter');
  expect(await docket).toBe(join(folder, 'ACME.0117US.kv'));

  const cancelled = program.desktop.showOpenDialog({ properties: ['openDirectory'] }, window);
  await dialog.waitFor();
  await host.keyboard.press('Escape');
  expect(await cancelled).toEqual([]);
  window.destroy();
});

test('a window asks before it closes, and only then', async () => {
  let mayClose = false;
  let asked = 0;
  const { window } = await open({ willClose: () => (asked++, mayClose) });
  const closed = new Promise<void>((done) => window.on('closed', done));
  window.close();
  await expect.poll(() => asked).toBe(1);
  expect(window.isOpen).toBe(true);
  mayClose = true;
  window.close();
  await closed;
  expect([asked, program.desktop.windows.includes(window)]).toEqual([2, false]);
});

test.each([
  ['partly below the screen', { x: 50, y: 400, width: 700, height: 500 }, { x: 50, y: 400, width: 700, height: 500 }],
  ['on a screen that is gone', { x: 5000, y: 100, width: 700, height: 300 }, { x: 50, y: 150, width: 700, height: 300 }],
])('a window that stood %s is opened within reach and as large as it was', async (_, remembered, placed) => {
  const { window } = await open(remembered);
  await placeWindow(program.desktop.cdp, window as AppWindow, undefined);
  expect(await window.normalBounds()).toEqual(placed);
  window.destroy();
});

test('dropped files have paths at once', async () => {
  const file = join(mkdtempSync(join(tmpdir(), 'kelvo-')), 'a.txt');
  writeFileSync(file, 'x');
  const { window, host, page } = await open();
  const path = page.evaluate(() => {
    addEventListener('dragover', (event) => event.preventDefault());
    return new Promise((found) =>
      addEventListener('drop', ({ dataTransfer }) => found((globalThis as any).ShellBridge.getPathForFile(dataTransfer!.files[0]))),
    );
  });
  const client = await program.context.newCDPSession(host);
  const data = { items: [], files: [file], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await client.send('Input.dispatchDragEvent', { type, x: 100, y: 100, data });
  expect(await path).toBe(file);
  window.destroy();
});

test('text is found with its place among the matches', async () => {
  const { window } = await open();
  const found = [
    await window.find.find('VALVE'),
    await window.find.step(1),
    await window.find.step(1),
    await window.find.find('valve, twoo'),
  ];
  expect(found.map(({ active, count }) => `${active}/${count}`)).toEqual(['1/2', '2/2', '1/2', '0/0']);
  window.destroy();
});

test('a context menu knows the misspelled word, and a suggestion takes its place', async () => {
  const { window, host, page } = await open();
  window.on('contextMenu', ({ misspelledWord, dictionarySuggestions }) => {
    const menu = dictionarySuggestions.map((label) => ({ label, click: () => window.replaceMisspelling(label) }));
    void window.popUpMenu([...menu, { label: `Add ${misspelledWord}` }]);
  });
  await page.locator('textarea').fill('misspeled word');
  await page.locator('textarea').click({ button: 'right', position: { x: 20, y: 10 } });
  await host.getByRole('menuitem', { name: 'Add misspeled' }).waitFor();
  await host.getByRole('menuitem', { name: 'misspelled' }).click();
  await expect.poll(() => page.locator('textarea').inputValue()).toBe('misspelled word');
  window.destroy();
});

test('a page that crashed can be loaded again', async () => {
  const { window } = await open();
  const crashed = new Promise((told) => window.on('crashed', (...why) => told(why)));
  void program.desktop.cdp.send('Page.crash', undefined, (window as AppWindow).target.session).catch(() => {});
  expect(await crashed).toEqual(['crashed', expect.any(Number)]);
  await window.load('/other');
  await expect.poll(() => events).toContainEqual(['alive']);
  window.destroy();
});

test('a pinch on the touchpad reaches the page, and enlarges nothing by itself', async () => {
  const { window, host, page } = await open();
  await page.evaluate(() => {
    (globalThis as any).pinches = 0;
    addEventListener('wheel', (event) => event.ctrlKey && (globalThis as any).pinches++);
  });
  const session = await host.context().newCDPSession(host);
  const pinch = { x: 300, y: 300, scaleFactor: 2, gestureSourceType: 'mouse' } as const;
  await vi.waitFor(() => session.send('Input.synthesizePinchGesture', pinch), 20_000); // refused until the window has its size
  expect(await page.evaluate(() => (globalThis as any).pinches)).toBeGreaterThan(0);
  expect(await host.evaluate(() => visualViewport!.scale)).toBe(1);
  window.destroy();
});
