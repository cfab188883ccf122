import { existsSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import type { FakeWindow } from '../../runtime/testing/fake-window.ts';
import { fileTypes } from '../file-types.ts';
import type { FileTypeName, WindowType } from '../ipc/document-windows.ts';
import { testApp, type TestApp } from '../testing/test-app.ts';
import type { FileView } from './base-file-view.ts';
import { HANG_MS } from './hang-guard.ts';

let own: TestApp;
beforeEach(async () => void (own = await testApp()));
afterEach(() => {
  vi.useRealTimers();
  own[Symbol.dispose]();
});

async function open(type: FileTypeName, ...others: WindowType[]): Promise<{ view: FileView; windows: FakeWindow[] }> {
  const view = (await own.app.windowManager.openNewFileView(type))!;
  const load = () => Promise.all(own.desktop.windows.map((window) => window.call('isWriter')));
  await load();
  for (const other of others) {
    await view.openWindow({ type: other });
    await load();
    own.desktop.windows.forEach(stop);
  }
  return { view, windows: [...own.desktop.windows] };
}
const heard = (window: FakeWindow) =>
  window.sent
    .splice(0)
    .flatMap(([channel, value]) => (String(channel).startsWith('file-view:') ? [[channel, value].join(' ').trim()] : []));
/** The page has heard that it is no writer any more. */
const stop = (window: FakeWindow) => window.sendToShell('file-event', 'writer-stopped');
const titles = () => own.desktop.windows.map(({ title }) => title);
const turn = () => new Promise((next) => setImmediate(next));
const write = async (window: FakeWindow, hasFailed?: boolean) => {
  expect(await window.call('requestWriteData')).toContain('tmp');
  window.sendToShell('file-event', 'write-data-complete', hasFailed);
  await turn();
};

test('another window becomes writer when the changes of the last one are written', async () => {
  const { windows } = await open('drafting', 'tools');
  const [document, tools] = windows as [FakeWindow, FakeWindow];
  document.focus();
  stop(tools);
  windows.forEach(heard);
  document.sendToShell('file-event', 'mark-dirty');
  tools.focus();
  expect([heard(document), heard(tools)]).toEqual([['file-view:write-data', 'file-view:set-writer false'], []]);
  expect(await tools.call('requestWriteData')).toBe('reader');
  await write(document);
  expect([heard(document), heard(tools)]).toEqual([[], ['file-view:read-data']]);
  stop(document);
  expect([heard(document), heard(tools)]).toEqual([[], ['file-view:set-writer true']]);
});

test('a writer that has stopped is not waited for, though it was asked for one more write', async () => {
  const { windows } = await open('drafting', 'tools');
  const [document, tools] = windows as [FakeWindow, FakeWindow];
  document.focus();
  stop(tools);
  tools.focus();
  for (const event of ['input-held', 'input-released']) document.sendToShell('file-event', event);
  stop(document);
  expect(await document.call('requestWriteData')).toBe('reader');
  const read = tools.call('requestReadData');
  expect(await Promise.race([read, turn()])).toContain('tmp');
});

test('a window that holds input back may write for it, also when the user has gone on', async () => {
  const { windows } = await open('drafting', 'tools', 'drawings');
  const [document, tools, drawings] = windows as [FakeWindow, FakeWindow, FakeWindow];
  windows.forEach(heard);
  tools.sendToShell('file-event', 'input-held');
  document.focus();
  stop(drawings);
  expect([document, tools, drawings].map(heard)).toEqual([[], ['file-view:set-writer true'], ['file-view:set-writer false']]);
  tools.sendToShell('file-event', 'input-released');
  await write(tools);
  stop(tools);
  expect([heard(document), heard(tools)]).toEqual([
    ['file-view:read-data', 'file-view:set-writer true'],
    ['file-view:write-data', 'file-view:set-writer false'],
  ]);
});

test('a write waits for all running reads, and reads wait for it', async () => {
  const { windows } = await open('drafting', 'tools');
  const [writer, reader] = windows as [FakeWindow, FakeWindow];
  writer.focus();
  stop(reader);
  const order: string[] = [];
  const note = (name: string, answer: Promise<unknown>) => answer.then(() => order.push(name));
  for (let i = 0; i < 2; i++) await reader.call('requestReadData');
  void note('write', writer.call('requestWriteData'));
  void note('late read', reader.call('requestReadData'));
  reader.sendToShell('file-event', 'read-data-complete');
  await turn();
  expect(order).toEqual([]);
  reader.sendToShell('file-event', 'read-data-complete');
  await turn();
  expect([order, await writer.call('requestWriteData')]).toEqual([['write'], 'writing']);
  await expect(reader.call('writeDocumentFolder', {})).rejects.toThrow('not allowed');
  writer.sendToShell('file-event', 'write-data-complete');
  await turn();
  expect(order).toEqual(['write', 'late read']);
  reader.destroy(); // while it reads
  await turn();
  expect(await writer.call('requestWriteData')).toContain('tmp');
});

test('a window with changes closes after they are written; the last document window asks first', async () => {
  const { view, windows } = await open('drafting', 'tools', 'document');
  const [first, tools, second] = windows as [FakeWindow, FakeWindow, FakeWindow];
  second.sendToShell('file-event', 'mark-dirty');
  second.close();
  await turn();
  expect([second.isOpen, second.isInputBlocked]).toEqual([true, true]);
  await write(second);
  expect([second.isOpen, own.desktop.dialogs]).toEqual([false, []]);
  first.close();
  const question = await own.desktop.nextDialog();
  expect(question.options.buttons).toEqual(['Discard Changes', 'Cancel', 'Save']);
  question.press('Discard Changes');
  await expect.poll(() => own.ends).toHaveLength(1);
  expect([tools.isOpen, existsSync(view.tempPath)]).toEqual([false, false]);
});

test('after a failed write nothing is saved or closed, and the user is told', async () => {
  const { view, windows } = await open('drafting');
  view.path = join(own.folder, 'a.kv');
  windows[0]!.sendToShell('file-event', 'mark-dirty');
  await view.saveAndClose();
  await write(windows[0]!, true);
  expect((await own.desktop.nextDialog()).options.title).toBe('Failed to save file');
  expect([existsSync(view.path), view.isDirty, view.isClosing, windows[0]!.isInputBlocked]).toEqual([false, true, false, false]);
  await view.save();
  await write(windows[0]!);
  await expect.poll(() => view.isDirty).toBe(false);
});

test('a change that comes while the file is written keeps the document unsaved', async () => {
  const { view, windows } = await open('drafting');
  view.path = join(own.folder, 'a.kv');
  const release = Promise.withResolvers<void>();
  const { writeFile } = view;
  view.writeFile = (path, data) => release.promise.then(() => writeFile(path, data));
  await view.save();
  windows[0]!.sendToShell('file-event', 'mark-dirty');
  release.resolve();
  await view.writeFileLimitFn.end;
  expect(view.isDirty).toBe(true);
  await write(windows[0]!);
  await Promise.all([view.save(), view.save()]);
  await view.writeFileLimitFn.end;
  expect([view.isDirty, titles()]).toEqual([false, ['a.kv']]);
  expect((await ZipArchive.open(readFileSync(view.path))).entries.map(({ path }) => path)).toEqual(['casedata.json']);
});

async function openSaved(): Promise<FileView> {
  const path = join(own.folder, 'a.kv');
  writeFileSync(path, await new ZipArchive().file('casedata.json', '{}').generateAsync());
  return (await own.app.windowManager.openSavedFileView(fileTypes.drafting, path))!;
}

test('a save into a folder that is gone says so, and nothing counts as saved', async () => {
  const view = await openSaved();
  void view.saveAs();
  (await own.desktop.nextDialog()).choose(join(own.folder, 'gone/b.kv'));
  expect((await own.desktop.nextDialog()).options.message).toMatch(/^The folder where this file was saved has been deleted/);
  expect([view.isDirty, titles()]).toEqual([true, ['* b.kv']]);
});

test('a file that somebody else has changed is replaced only if the user wants that', async () => {
  const view = await openSaved();
  const theirs = await new ZipArchive().file('casedata.json', '{"theirs":true}').generateAsync();
  const save = async () => {
    await view.save();
    await turn();
  };
  await save();
  utimesSync(view.path!, 1, 1); // a synchronisation program changes the time alone
  await save();
  await view.writeFileLimitFn.end;
  expect(own.desktop.dialogs).toEqual([]);

  writeFileSync(view.path!, theirs);
  for (const [answer, isReplaced] of [
    ['Cancel', false],
    ['Replace', true],
  ] as const) {
    await save();
    const question = await own.desktop.nextDialog();
    expect(question.options.message).toMatch(/^Somebody else has changed 'a.kv' since you opened or saved it/);
    question.press(answer);
    await view.writeFileLimitFn.end;
    expect([!readFileSync(view.path!).equals(theirs), view.isDirty]).toEqual([isReplaced, !isReplaced]);
  }
});

test('when changes cannot be stored, the user is told once and why, and they are stored as soon as there is room', async () => {
  const { view, windows } = await open('drafting');
  const window = windows[0]!;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const full = vi.spyOn(view.folder, 'write').mockImplementation(() => {
    throw Object.assign(new Error('No room'), { code: 'ENOSPC' });
  });
  const change = { written: [{ path: 'a', offset: 0, size: 1 }], content: Buffer.from('a'), deleted: [] };
  const writeChange = async () => {
    await window.call('requestWriteData');
    const hasFailed = await window.call('writeDocumentFolder', change).then(
      () => false,
      () => true,
    );
    window.sendToShell('file-event', 'write-data-complete', hasFailed);
    await turn();
  };
  for (let time = 0; time < 3; time++) await writeChange();
  expect(own.desktop.dialogs.map(({ options }) => [options.title, options.detail])).toEqual([
    ['Changes Not Stored', expect.stringMatching(/^There is no space left on the disk/)],
  ]);
  full.mockRestore();
  heard(window);
  vi.advanceTimersByTime(10_000);
  expect(heard(window)).toEqual(['file-view:write-data']);
  await writeChange();
  expect(readFileSync(join(view.tempPath, 'a'), 'utf8')).toBe('a');
});

test.each(['a write that does not end', 'a page that was asked to write and does not'])('%s can be ended by force', async (kind) => {
  const { view, windows } = await open('drafting', 'tools');
  const [document, tools] = windows as [FakeWindow, FakeWindow];
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  tools.page = '/webapp/application/authoring/invention/tools/terms?fileViewId=1';
  if (kind.startsWith('a write')) await tools.call('requestWriteData');
  else tools.sendToShell('file-event', 'mark-dirty');
  await turn();
  view.path = join(own.folder, 'a.kv');
  await view.save();
  let canRead = false;
  void document.call('requestReadData').then(() => (canRead = true));
  for (const answer of ['Keep Waiting', 'Close & Reopen']) {
    expect([canRead, view.isSaving]).toEqual([false, true]);
    vi.advanceTimersByTime(HANG_MS);
    (await own.desktop.nextDialog()).press(answer);
    await turn();
  }
  const again = own.desktop.window('/webapp/application/authoring/invention/tools/terms');
  expect([canRead, view.isSaving, tools.isOpen, again.id === tools.id]).toEqual([true, false, false, false]);
});

test('a page that hangs is asked about until it answers', async () => {
  const tools = (await open('drafting', 'tools')).windows[1] as FakeWindow;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  tools.isHanging = true;
  tools.emit('unresponsive');
  (await own.desktop.nextDialog()).press('Keep Waiting');
  await turn();
  vi.advanceTimersByTime(HANG_MS);
  const question = await own.desktop.nextDialog();
  tools.isHanging = false;
  question.press('Close & Reopen');
  await turn();
  vi.advanceTimersByTime(HANG_MS);
  expect([tools.isOpen, own.desktop.dialogs.length]).toEqual([true, 2]);
});

test('reads that hang are not waited for, and nothing hangs while someone looks into a page', async () => {
  const { windows } = await open('drafting', 'tools');
  const [document, tools] = windows as [FakeWindow, FakeWindow];
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await document.call('requestReadData');
  let canWrite = false;
  tools.areDevToolsOpen = true;
  void tools.call('requestWriteData').then(() => (canWrite = true));
  vi.advanceTimersByTime(HANG_MS);
  await turn();
  vi.advanceTimersByTime(HANG_MS * 10);
  expect([canWrite, own.desktop.dialogs]).toEqual([true, []]);
});

test('main windows are numbered when they are not alone', async () => {
  const { view } = await open('drafting', 'tools', 'document');
  const name = view.windowTitle;
  expect(titles()).toEqual([`* ${name}:1`, `* ${name} - tools`, `* ${name}:2`]);
  expect((await open('us-prosecution', 'tools')).view.windowTitle).toBe(`Document${Number(name.slice(8)) + 1}`);
  expect(titles().at(-2)).toMatch(/:1$/);
});

test('tools exist once, follow requests and come back where they were', async () => {
  const { view, windows } = await open('drafting', 'tools');
  const tools = windows[1]!;
  await view.openWindow({ type: 'tools', urlPath: '/terms', onRenderedEvent: ['scroll-to', '#a'] });
  expect([own.desktop.windows.length, tools.sent.slice(-2)]).toEqual([
    2,
    [
      ['navigate-to', '/terms'],
      ['scroll-to', '#a'],
    ],
  ]);
  const place = { x: 5, y: 6, width: 700, height: 500 };
  await tools.setBounds(place);
  tools.close();
  await turn();
  await view.openWindow({ type: 'tools' });
  expect(own.desktop.windows[1]!.bounds).toEqual(place);
});

test('a review asks for a file and then shows it beside the results; saved, it opens so', async () => {
  const { view } = await open('review');
  expect(own.desktop.windows.map(({ page }) => page.split('?')[0])).toEqual(['/webapp/application/review/new-document']);
  await view.openWindow({ type: 'document' });
  await turn();
  const shown = () => own.desktop.windows.map(({ page, bounds }) => [page.split('?')[0], bounds.x, bounds.width]);
  const sideBySide = [
    ['/webapp/application/review/document', 960, 960],
    ['/webapp/application/review/tools/overview', 0, 960],
  ];
  expect(shown()).toEqual(sideBySide);

  const path = join(own.folder, 'a.kvx');
  writeFileSync(path, await new ZipArchive().file('review/index.json', '{"sourceFileFormat":".docx"}').generateAsync());
  await own.app.windowManager.openSavedFileView(fileTypes.review, path);
  expect(shown().slice(2)).toEqual(sideBySide);
});

test('the first window of a launched document gets its parameters', async () => {
  await own.app.windowManager.openNewFileView('drafting', undefined, { launchParams: { q: 'a&b?' } });
  expect(new URL(own.desktop.windows[0]!.page, 'app://renderer').searchParams.get('launchParams')).toBe('{"q":"a&b?"}');
});

test('a page that crashes opens again, and nothing waits for it', async () => {
  const { view, windows } = await open('drafting', 'tools');
  const [document, tools] = windows as [FakeWindow, FakeWindow];
  view.path = join(own.folder, 'a.kv');
  tools.sendToShell('file-event', 'mark-dirty');
  await turn();
  await view.save(); // waits for the changes of the tools window
  tools.isHanging = true;
  tools.emit('crashed', 'oom', 9);
  (await own.desktop.nextDialog()).press(); // waiting would not help
  await expect.poll(() => view.isDirty).toBe(false);
  expect([own.desktop.windows.length, tools.isOpen]).toEqual([2, false]);
  document.focus();
  expect(document.isInputBlocked).toBe(false);
});

test.each([
  ['{"docketNumber":"4102/0117"}', '<p>Valve</p>', '4102 0117'],
  ['{"docketNumber":""}', '<p>Valve &amp; <b>"seat"</b></p>', 'Valve seat'],
  ['damaged', '', undefined],
])('a new document is saved under its docket number or title (%s, %s)', async (caseData, title, name) => {
  const { view } = await open('drafting');
  writeFileSync(join(view.tempPath, 'casedata.json'), caseData);
  writeFileSync(join(view.tempPath, 'title.html'), title);
  view.close();
  const question = await own.desktop.nextDialog();
  expect(question.options.detail).toBe(view.windowTitle);
  question.press('Save');
  const dialog = await own.desktop.nextDialog();
  expect(dialog.options.defaultPath).toBe(name);
  dialog.choose();
});
