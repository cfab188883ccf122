/*
 * Runs the commands of pages through a whole test app on a fake desktop. A test calls a command
 * from a fake window, as its page would, then answers the dialogs that come up and looks at the
 * windows, files and messages that result. Most tests start from the same two windows, a landing
 * window without a document and the window of a new document, because many commands answer
 * differently for the two. The app is disposed of when the test's scope ends.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { KeychainError } from '../../runtime/secrets.ts';
import type { FakeWindow } from '../../runtime/testing/fake-window.ts';
import { testApp } from '../testing/test-app.ts';

/** The landing window, and the first window of a new document of the type. */
async function open(type = 'drafting') {
  // The order matters: the landing window comes first and creates the document, so they are
  // windows 0 and 1, and windows opened later start at 2.
  const own = await testApp();
  await own.app.windowManager.openLandingWindow();
  const landing = own.desktop.windows[0]!;
  await landing.call('newFile', type, null); // as an argument arrives that the page left out
  // The disposer is named explicitly because the callers hold this new object with "using", which
  // needs it there.
  return { ...own, landing, document: own.desktop.windows[1]!, [Symbol.dispose]: own[Symbol.dispose] };
}

test('a window without a document gets neutral answers', async () => {
  using own = await open();
  // A refused call gives its message in place of an answer, so refusals and answers can be
  // compared in one list.
  const call = (command: string, ...args: unknown[]) => own.landing.call(command, ...args).catch((error: Error) => error.message);
  expect([
    await call('isWriter'),
    await call('saveFile'),
    await call('getPath'),
    await call('closeFile'),
    await call('getAppConfig'),
    await call('getAppSetting', 'recentDocs'),
    await call('openWindow', { type: 'tools' }),
    await call('sendToDocumentWindow', 'scroll-to', '#a'),
    await call('findInDocumentWindow', 'a'),
    await call('setReviewMode', true),
  ]).toEqual([
    false,
    false,
    null,
    undefined,
    null,
    null,
    ...Array(3).fill('Cannot open window from non-file view'),
    'Can only set review mode in drafting files',
  ]);
});

test('a locked keychain is asked for once, and tried again', async () => {
  using own = await open();
  // Kept so that encryption works again after the lock is lifted.
  const { encrypt } = own.desktop.secrets;
  let isLocked = true;
  own.desktop.secrets.encrypt = (text) => (isLocked ? Promise.reject(new KeychainError('locked')) : encrypt(text));
  // Both calls meet the locked keychain before anybody answers. They have to share one dialog,
  // which the count at the end proves.
  const both = Promise.all(['a', 'b'].map((text) => own.landing.call('encryptString', text)));
  const question = await own.desktop.nextDialog();
  expect(question.options.title).toBe('Keychain Locked');
  // Unlocked before the button is pressed, since pressing it makes the waiting calls encrypt
  // again.
  isLocked = false;
  question.press('Try Again');
  expect([(await both).length, own.desktop.dialogs.length]).toEqual([2, 1]);

  // An earlier success does not silence the question: a new lock asks again, and cancelling passes
  // the keychain's error on to the page.
  isLocked = true;
  const cancelled = own.landing.call('encryptString', 'c');
  (await own.desktop.nextDialog()).press('Cancel');
  await expect(cancelled).rejects.toThrow('locked');
});

test('a document opens the windows of its type only', async () => {
  using own = await open('review');
  await expect(own.document.call('openWindow', { type: 'drawings' })).rejects.toThrow('Invalid arguments to openWindow');
  // Every plain object inherits a "constructor", so a bare lookup of the type in a table would
  // find something. It has to be refused like an unknown type.
  await expect(own.document.call('openWindow', { type: 'constructor' })).rejects.toThrow('Invalid arguments to openWindow');
  await expect(own.document.call('openChemdrawEditor')).rejects.toThrow('can only be opened in a drafting or prosecution file');
});

test('an event for the document reaches the asking window, or else the first', async () => {
  using own = await open();
  const { document, desktop } = own;
  await document.call('openWindow', { type: 'document' });
  await document.call('openWindow', { type: 'tools' });
  const [second, tools] = desktop.windows.slice(2) as [FakeWindow, FakeWindow];
  // The tools window shows no document itself, so its event goes to the first document window. The
  // second document window asks for itself below and gets its own event, and it has the focus at
  // the end.
  await tools.call('sendToDocumentWindow', 'scroll-to', '#a');
  await second.call('sendToDocumentWindow', 'scroll-to', '#b');
  const heard = (window: FakeWindow) => window.sent.filter(([channel]) => channel === 'scroll-to').map(([, target]) => target);
  expect([heard(document), heard(second), desktop.focusedWindow]).toEqual([['#a'], ['#b'], second]);
});

test('the structure editor gets the structure once it shows', async () => {
  using own = await open();
  await own.document.call('openChemdrawEditor', '<CDXML/>', 'cdxml');
  const editor = own.desktop.window('/webapp/application/authoring/chemdraw-editor');
  // The page is a relative address; the base is there just so that it can be parsed.
  expect(new URL(editor.page, 'app://renderer').searchParams.get('showRGroupImport')).toBe('true');
  // The structure is sent after the page reports that it has rendered; sent earlier, it could
  // arrive before anything listens.
  editor.sendToShell('file-event', 'on-rendered');
  await expect.poll(() => editor.sent).toContainEqual(['edit-chemdraw', '<CDXML/>', 'cdxml']);
});

test.each([
  ['drafting', 'kv, qv, kvr, docx'],
  ['ep-prosecution', 'kvr, kv, qv, docx'],
  ['review', 'kvx, kv, qv, kvr, docx'],
])('the files offered for a %s document', async (type, expected) => {
  using own = await open();
  const chosen = own.landing.call('chooseFileForOpen', type);
  const dialog = await own.desktop.nextDialog();
  dialog.choose('/b.docx');
  // The order counts as well: the document's own kind of file leads, such as kvr for a prosecution
  // and kvx for a review.
  expect(dialog.options.filters!.flatMap(({ extensions }) => extensions).join(', ')).toBe(expected);
  expect(await chosen).toBe('/b.docx');
});

test.each([
  ['memory.heapsnapshot', undefined],
  ['Claims.DOCX', [{ name: 'Word files', extensions: ['docx'] }]],
])('%s is exported beside the document', async (name, filters) => {
  using own = await open();
  // Gives the unsaved document a place on disk, from which the dialog takes the folder that it
  // proposes.
  own.app.windowManager.fileViews[0]!.path = '/cases/a.kv';
  const chosen = own.document.call('exportFileAs', name);
  const { options, choose, parent } = await own.desktop.nextDialog();
  // Choosing nothing means cancelling, and the page gets null.
  choose();
  expect([options, parent, await chosen]).toEqual([{ defaultPath: `/cases/${name}`, ...(filters && { filters }) }, own.document, null]);
});

test('documents open by their extension, in any letter case', async () => {
  using own = await open();
  const types: string[] = [];
  // The extension settles the type except for kvr, where the case data inside decides:
  // "ep-office-action" makes an EP prosecution, and without a mode it is a US one.
  for (const [name, caseData] of Object.entries({
    'a.KV': '{}',
    'b.kvr': '{"contentMode":"ep-office-action"}',
    'c.kvr': '{}',
    'd.kvx': '{}',
    'e.txt': '{}',
  })) {
    const path = join(own.folder, name);
    writeFileSync(path, await new ZipArchive().file('casedata.json', caseData).generateAsync());
    await own.landing.call('openApplicationFile', path);
    types.push(own.app.windowManager.fileViews.at(-1)!.fileType.type);
  }
  expect(types).toEqual(['drafting', 'ep-prosecution', 'us-prosecution', 'review', 'review']);
});

test('a lock goes from window to window', async () => {
  using own = await open();
  const { landing, document } = own;
  const holders: string[] = [];
  // Notes the outcomes in the order in which they happen, so the list shows both who got the lock
  // and when.
  const acquire = (window: FakeWindow, id: string) =>
    window.call('mutex:acquire', 'drafting-library-cache', id).then(
      () => holders.push(id),
      () => holders.push(`not ${id}`),
    );
  await acquire(landing, 'a');
  // While "a" holds the lock, the others queue up. Releasing "b" takes it out of the queue and its
  // call fails; an unknown id changes nothing. Releasing "a" then hands the lock to "c", the next
  // in line.
  const waiting = [acquire(landing, 'b'), acquire(document, 'c'), acquire(landing, 'd')];
  await landing.call('mutex:release', 'b');
  await landing.call('mutex:release', 'unknown');
  await landing.call('mutex:release', 'a');
  // Destroying a window frees the lock that it holds. Otherwise "d" would wait for ever.
  document.destroy();
  await Promise.all(waiting);
  expect(holders).toEqual(['a', 'not b', 'c', 'd']);
});

test('a model file goes nowhere but into the folder of the user', async () => {
  using own = await open();
  const get = (localPath: string) =>
    own.landing.call('download-manager:downloadIfNecessary', { localPath, remoteUrl: 'http://127.0.0.1:1/a' });
  // The file is already there, so its path is the answer and nothing has to be downloaded.
  writeFileSync(join(own.folder, 'a.gguf'), '');
  expect(await get('{{userData}}/a.gguf')).toBe(join(own.folder, 'a.gguf'));
  // The path begins with the right placeholder but climbs out of the folder, so it must be judged
  // after the dots are resolved.
  await expect(get('{{userData}}/../a.gguf')).rejects.toThrow('outside the user-data folder');
});

test('the lists of words to avoid are the built-in ones until the user stores others', async () => {
  using own = await open();
  const names = async () => (await own.landing.call('getProfanityLists')).map(({ name }: { name: string }) => name);
  expect(await names()).toEqual(['Short Default List', 'Long Default List']);
  // An empty list is a choice too and must not bring the built-in ones back.
  await own.landing.call('setProfanityLists', []);
  expect(await names()).toEqual([]);
});

test('signing out starts the program again, unless unsaved changes hold it up', async () => {
  using own = await open();
  await own.document.call('restart');
  // The new document counts as unsaved, so the restart waits for this answer.
  (await own.desktop.nextDialog()).press('Discard Changes');
  await expect.poll(() => own.ends).toEqual([{ isRestart: true }]);
});

test('the log files are collected in one zip', async () => {
  using own = await open();
  writeFileSync(join(own.folder, 'kelvo-variraz.log'), 'a line');
  // Help is the last menu of the window.
  const help = own.landing.menu.at(-1)!.submenu!;
  help.find(({ label }) => label === 'Capture Log File')!.click!();
  const dialog = await own.desktop.nextDialog();
  const path = join(own.folder, 'b.zip');
  dialog.choose(path);
  expect(dialog.options.defaultPath).toBe('Kelvo Variraz logs.zip');
  // The zip is written after the dialog closes. Until then reading it fails, and the poll tries
  // again.
  await expect
    .poll(async () => (await ZipArchive.open(readFileSync(path))).file('Kelvo Variraz logs/kelvo-variraz.log')?.text())
    .toBe('a line');
});
