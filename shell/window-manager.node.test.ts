/*
 * Runs the window manager inside a whole application over a desktop in memory, with real files in
 * a temporary folder. Tests act as the user does: they open documents, answer the dialogs in the
 * order in which they appear, and ask the desktop to quit. They then compare three things that
 * have to agree: the open windows, the `openFileViews` records in the settings, and the working
 * folders under `tmp`. Much of it concerns overlapping steps, so many calls are deliberately left
 * unawaited and their outcome is polled.
 */
import { existsSync, linkSync, mkdirSync, promises as files, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import { fileTypes } from './file-types.ts';
import type { OpenFileViewRecord } from './ipc/shell-settings.ts';
import { testApp, type TestApp } from './testing/test-app.ts';
import type { WindowManager } from './window-manager.ts';

let own: TestApp;
let manager: WindowManager;
beforeEach(async () => {
  own = await testApp();
  manager = own.app.windowManager;
});
afterEach(() => {
  vi.unstubAllEnvs();
  own[Symbol.dispose]();
});

const { drafting } = fileTypes;
/**
 * Writes the smallest document these tests need: an archive whose `casedata.json` holds an empty
 * object.
 */
async function put(name: string): Promise<string> {
  const path = join(own.folder, name);
  writeFileSync(path, await new ZipArchive().file('casedata.json', '{}').generateAsync());
  return path;
}
/**
 * Lets promise callbacks that are already due run before the test goes on.
 */
const turn = () => new Promise((next) => setImmediate(next));
const records = () => own.app.appSettings.get('openFileViews');

// Both calls start before either has finished, so the second must notice an opening that is still
// under way. It gets undefined instead of a view. A later request also yields undefined, but
// brings the document's window to the front.
test('a file opens once, however often it is asked for', async () => {
  const path = await put('a.kv');
  const views = await Promise.all([1, 2].map(() => manager.openSavedFileView(drafting, path)));
  await manager.openNewFileView('drafting');
  expect([views.filter(Boolean).length, await manager.openSavedFileView(drafting, path)]).toEqual([1, undefined]);
  expect([manager.fileViews.length, own.desktop.focusedWindow]).toEqual([2, own.desktop.windows[0]]);
});

// A symbolic link can be resolved to its target, but a hard link is a full name of its own.
// Comparing resolved paths would therefore miss `twin.kv`; the file itself has to be recognised.
test('one file is open once, by whatever path, and no other document is saved over it', async () => {
  const path = await put('a.kv');
  const [link, twin] = [join(own.folder, 'link.kv'), join(own.folder, 'twin.kv')];
  symlinkSync(path, link);
  linkSync(path, twin);
  const views = await Promise.all([path, link, twin].map((each) => manager.openSavedFileView(drafting, each)));
  expect(views.filter(Boolean)).toHaveLength(1);

  // Kept to prove that the refused save has not touched the file behind the link.
  const before = readFileSync(path);
  const other = (await manager.openNewFileView('drafting'))!;
  const saved = other.saveAs();
  (await own.desktop.nextDialog()).choose(link);
  const refusal = await own.desktop.nextDialog();
  expect(refusal.options.message).toBe("'link.kv' is open in another window. Please close it there first, or choose another name.");
  refusal.press();
  (await own.desktop.nextDialog()).choose(); // cancelled
  expect([await saved, other.path, readFileSync(path).equals(before)]).toEqual([false, undefined, true]);
});

test('a document that cannot be opened says why', async () => {
  const path = await put('a.kv');
  // Makes the creation of folders fail as on a full disk. The error's code, not its text `no
  // room`, has to lead to the explanation that the user reads.
  vi.spyOn(files, 'mkdir').mockRejectedValue(Object.assign(new Error('no room'), { code: 'ENOSPC' }));
  for (const [open, message] of [
    [() => manager.openSavedFileView(drafting, path), "'a.kv' could not be opened."],
    [() => manager.openNewFileView('drafting', path), 'The new document could not be opened.'],
  ] as const) {
    expect(await open()).toBeUndefined();
    const { options } = await own.desktop.nextDialog();
    expect([options.message, options.detail]).toEqual([message, expect.stringMatching(/^There is no space left on the disk/)]);
  }
});

test('of a damaged document the rest is opened as an unsaved copy', async () => {
  const path = join(own.folder, 'a.kv');
  const bytes = await new ZipArchive().file('casedata.json', '{}').file('media/1/original', 'picture').generateAsync();
  // Changes one byte of the stored picture, so that its content no longer fits the checksum in the
  // archive. The search works only because the bytes are stored uncompressed.
  bytes[Buffer.from(bytes).indexOf('picture')] = 0;
  writeFileSync(path, bytes);
  const opened = manager.openSavedFileView(drafting, path);
  const { options, press } = await own.desktop.nextDialog();
  expect([options.title, options.detail]).toEqual(['Damaged File', 'Missing: pictures and other inserted files (1)']);
  press();
  // The copy has no path, so saving it cannot silently replace the damaged original. Only the
  // intact entry is unpacked.
  const view = (await opened)!;
  expect([view.path, view.windowTitle, view.isDirty, readdirSync(view.tempPath)]).toEqual([
    undefined,
    'a [RECOVERED].kv',
    true,
    ['casedata.json'],
  ]);
});

// After files 0 to 6 the list is 6, 5, 4, 3, 2, 1, as 0 falls out. Adding 3 again moves it to the
// front: 3, 6, 5, 4, 2, 1. File 5 is deleted, which leaves 36421. The eight calls make eight
// notices, the repeated one included.
test('the newest six files are offered, as far as they are still there', async () => {
  await manager.openLandingWindow();
  const paths = await Promise.all(Array.from({ length: 7 }, (_, index) => put(`${index}.kv`)));
  for (const path of paths) await manager.addRecentFile(path);
  await manager.addRecentFile(paths[3]!);
  rmSync(paths[5]!);
  const names = (await manager.getRecentFiles()).map((path) => path.at(-4)).join('');
  expect([names, await manager.getRecentFiles('recentStyleTemplateDocs')]).toEqual(['36421', []]);
  expect(own.desktop.windows[0]!.sent.filter(([channel]) => channel === 'recent-docs-changed')).toHaveLength(8);
});

test('a new document is offered as soon as its file is there', async () => {
  await manager.openLandingWindow();
  const view = (await manager.openNewFileView('drafting'))!;
  const offered: Promise<string[]>[] = [];
  // Does what a landing page would do: asks for the list again at each notice. The last answer
  // therefore shows whether a notice came after the file was written.
  own.desktop.windows[0]!.send = () => void offered.push(manager.getRecentFiles());
  const { writeFile } = view;
  // Holds the writing back until the first notice has gone out, to look at the records at that
  // moment. `path` is declared further down, which works because this runs only after `saveAs` is
  // called.
  view.writeFile = async (...file) => {
    await expect.poll(() => offered.length).toBe(1);
    expect(records()).toEqual([expect.not.objectContaining({ path })]); // another document may still be there
    await writeFile(...file);
  };
  const path = join(own.folder, 'new.kv');
  void view.saveAs();
  (await own.desktop.nextDialog()).choose(path);
  await expect.poll(() => offered.at(-1)).toEqual([path]);
});

// The opening is not awaited, so the request to quit arrives in the middle of it.
test('a window that is still opening does not hold up the end', async () => {
  void manager.openLandingWindow();
  own.desktop.requestQuit();
  await expect.poll(() => own.ends.length).toBe(1);
});

// The document was just opened and has no recorded change; the page's `input-held` alone must
// bring up the question.
test('what was typed but could not be taken over yet holds up the end too', async () => {
  const view = (await manager.openSavedFileView(drafting, await put('a.kv')))!;
  own.desktop.windows[0]!.sendToShell('file-event', 'input-held');
  own.desktop.requestQuit();
  (await own.desktop.nextDialog()).press('Cancel');
  expect([view.getWindows().length, own.ends]).toEqual([1, []]);
});

// The restart is given up in two ways: by cancelling the question, and by choosing to save and
// then cancelling the file dialog. Either must clear the wish to restart, or the plain quit at the
// end would report `isRestart: true`.
test('a restart that the user gives up is no restart later', async () => {
  await manager.openNewFileView('drafting');
  for (const answer of ['Cancel', 'Save']) {
    own.app.restart('ask');
    (await own.desktop.nextDialog()).press(answer);
    await turn();
  }
  (await own.desktop.nextDialog()).choose(); // where to save it: cancelled
  await turn();
  own.desktop.requestQuit();
  (await own.desktop.nextDialog()).press('Discard Changes');
  await expect.poll(() => own.ends).toEqual([{ isRestart: false }]);
});

test('one question for all unsaved documents before quitting; cancelled, the documents stay', async () => {
  await manager.openLandingWindow();
  await manager.openNewFileView('drafting');
  await manager.openSavedFileView(drafting, await put('a.kv'));
  own.desktop.requestQuit();
  // A second request while the question is open must not ask again; the count of dialogs below
  // would show it.
  own.desktop.requestQuit();
  (await own.desktop.nextDialog()).press('Cancel');
  await expect.poll(() => own.desktop.windows.length).toBe(2);
  own.desktop.requestQuit();
  (await own.desktop.nextDialog()).press('Save');
  (await own.desktop.nextDialog()).choose(); // where to save the new document: cancelled
  await expect
    .poll(() => manager.fileViews.map(({ windowTitle, isClosing }) => [windowTitle.slice(0, 8), isClosing]))
    .toEqual([['Document', false]]);
  // Three dialogs so far: the cancelled question, the one answered with Save, and the choice of a
  // file. `isClosing` must be false again, as the new document stays open.
  expect([own.ends, own.desktop.dialogs.length]).toEqual([[], 3]);
  own.desktop.requestQuit();
  (await own.desktop.nextDialog()).press('Discard Changes');
  await expect.poll(() => own.ends.length).toBe(1);
  // Discarding has to remove both the record and the working folder, or the next start would bring
  // the document back.
  expect([records(), readdirSync(join(own.folder, 'tmp'))]).toEqual([[], []]);
});

// Quitting and closing the last window take different ways to the same end. The one dialog counted
// is the choice of the file, so no question about changes followed it.
test.each(['quits', 'closes the window'])('who saves and %s at once is not asked about changes', async (end) => {
  const view = (await manager.openNewFileView('drafting'))!;
  const saved = view.saveAs();
  (await own.desktop.nextDialog()).choose(join(own.folder, 'a.kv'));
  await saved;
  if (end === 'quits') own.desktop.requestQuit();
  else own.desktop.windows[0]!.close();
  await expect.poll(() => own.ends.length).toBe(1);
  expect([existsSync(join(own.folder, 'a.kv')), own.desktop.dialogs.length]).toEqual([true, 1]);
});

// In the first round the variable keeps the program alive, so no end is counted; it is then
// removed, and closing the second window counts one.
test('the last window ends the program, unless it is told to stay', async () => {
  vi.stubEnv('DONT_AUTO_EXIT', '1');
  for (const count of [0, 1]) {
    await manager.openLandingWindow();
    own.desktop.windows[0]!.close();
    await expect.poll(() => own.desktop.windows.length).toBe(0);
    expect(own.ends.length).toBe(count);
    vi.stubEnv('DONT_AUTO_EXIT', undefined);
  }
});

test('what the last run left unsaved comes back; what was saved does not', async () => {
  const tmp = join(own.folder, 'tmp');
  // Creates the working folder along with its record. Where a record below replaces `tempPath`,
  // the folder made here stays behind without a record.
  const make = (name: string, record: Partial<OpenFileViewRecord>): OpenFileViewRecord => {
    mkdirSync(join(tmp, name), { recursive: true });
    return { tempPath: join(tmp, name), isDirty: true, type: 'drafting', ...record };
  };
  const outside = join(own.folder, 'precious');
  mkdirSync(outside);
  // Only `a` and `b` can come back. `saved` has no changes, `gone` names a folder that does not
  // exist, `wrong` one outside `tmp`, and `unreadable` has a type that is not known.
  own.app.appSettings.set('openFileViews', [
    make('a', { path: '/cases/report.kv' }),
    make('b', {}),
    make('saved', { path: '/cases/saved.kv', isDirty: false }),
    { ...make('gone', {}), tempPath: join(tmp, 'nowhere') },
    { ...make('wrong', {}), tempPath: outside },
    make('unreadable', { type: 'unknown' as 'drafting' }),
  ]);
  await manager.restoreFileViews();
  const texts = own.desktop.dialogs.map(({ options }) => options.message!);
  expect(texts.filter((text) => text.startsWith('The unsaved changes to a new document could not be brought back.'))).toHaveLength(1);
  const boxes = texts.flatMap((text) => /changes to (.*?)\. This/.exec(text)?.[1] ?? []);
  expect([boxes.sort(), own.desktop.windows.map(({ title }) => title.replace(/\d+/, '')).sort()]).toEqual([
    ["'report.kv'", 'a new document'],
    ['* Document', '* report [RECOVERED].kv'],
  ]);
  // one that could not be opened gets another chance at the next start
  expect(records()!.map(({ tempPath, path }) => [tempPath.slice(tmp.length), path])).toEqual(
    expect.arrayContaining([
      ['/a', '/cases/report.kv'],
      ['/b', undefined],
      ['/unreadable', undefined],
    ]),
  );
  // Works on a copy, so that the loop does not depend on the list staying the same while views are
  // destroyed.
  for (const view of [...manager.fileViews]) view.destroy();
  await expect.poll(() => own.ends.length).toBe(1);
  // Folders without a use are cleared at the end, but `unreadable` is kept for another try. The
  // folder outside `tmp` must survive although a record named it.
  expect([readdirSync(tmp), existsSync(outside)]).toEqual([['unreadable', 'unreadable.changes'], true]);
});

// Here nobody is asked and nothing is discarded. The document has two windows but must leave a
// single record, and its working folder must stay. The saved document leaves none.
test('when the browser ends by itself, unsaved documents wait for the next start', async () => {
  await manager.openSavedFileView(drafting, await put('saved.kv'));
  const view = (await manager.openNewFileView('drafting'))!;
  await view.openWindow({ type: 'tools' });
  await own.desktop.quit();
  await expect.poll(() => own.ends.length).toBe(1);
  expect([records(), readdirSync(view.tempPath)]).toEqual([
    [{ tempPath: view.tempPath, isDirty: true, type: 'drafting' }],
    ['casedata.json'],
  ]);
});

test('the program neither ends nor clears its folders while a document opens', async () => {
  await manager.openNewFileView('drafting');
  const opening = manager.openSavedFileView(drafting, await put('a.kv'));
  // Closes the only open document while the next is still opening. For a moment there is no view,
  // which must not count as the last window closed.
  manager.fileViews[0]!.destroy();
  const view = (await opening)!;
  expect([own.ends, existsSync(view.tempPath)]).toEqual([[], true]);

  view.destroy();
  const again = (await manager.openSavedFileView(drafting, view.path!))!; // at once
  // This opening fails after the last view is gone. No window closes after that, so the failure
  // itself has to lead to the end of the program.
  const failing = manager.openSavedFileView(drafting, join(own.folder, 'missing.kv'));
  again.destroy();
  (await own.desktop.nextDialog()).press();
  expect(await failing).toBeUndefined();
  await expect.poll(() => own.ends.length).toBe(1);
});

// The page gives its menu items ids, and a click sends the id back on the channel of that menu.
// Items for spelling are added by the shell and handled there: they replace the word or extend the
// dictionary. The last two messages show that neither was reported to the page.
test('menus report their clicks to the page that made them; spelling comes first', async () => {
  await manager.openLandingWindow();
  const window = own.desktop.windows[0]!;
  window.sendToShell('set-app-menu', [{ label: 'File', submenu: [{ label: 'New', id: 'new', click: true }] }]);
  window.choose('File', 'New');
  const request = { x: 1, y: 2, misspelledWord: 'vavle', dictionarySuggestions: ['valve'], editFlags: {} };
  window.sendToShell('open-context-menu', [{ label: 'Cut', id: 'cut', click: true }], request);
  await expect
    .poll(() => window.contextMenu?.map(({ label, type }) => label ?? type))
    .toEqual(['valve', 'separator', 'Add to Dictionary', 'separator', 'Cut']);
  for (const label of ['valve', 'Add to Dictionary', 'Cut']) window.chooseInContextMenu(label);
  expect([window.sent.slice(-2), window.replacements, await own.desktop.spelling.words()]).toEqual([
    [
      ['app-menu:click', 'new'],
      ['context-menu:click', 'cut'],
    ],
    ['valve'],
    ['vavle'],
  ]);
});
