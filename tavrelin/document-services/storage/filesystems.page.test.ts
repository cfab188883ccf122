/*
 * Holds the three kinds of file tree to the same behaviour and then checks what is special to a
 * folder. The shared tests run once for each entry of `kinds`, with a new tree each time. The
 * folder tests work against a fake shell, whose recorded calls show when changes leave the page
 * and in what form.
 */
import { expect, test } from 'vitest';
import { fakeDocument } from '../../../tests/fake-document.ts';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { setupPage } from '../../../tests/page.ts';
import type { Filesystem } from './filesystem.ts';
import { FolderFilesystem } from './folder-filesystem.ts';
import { MemoryFilesystem } from './memory-filesystem.ts';
import { ZipFilesystem } from './zip-filesystem.ts';

setupPage();

/**
 * The document has to be in place before the folder is read, because the tree works on that
 * snapshot. The low limit lets a few letters count as a large file.
 */
async function openFolder(files: Record<string, string>, isReadOnly = false): Promise<FolderFilesystem> {
  fakeDocument(files);
  return new FolderFilesystem('/documents/a.kv', await fakeShell.answers.readDocumentFolder!({ inlineLimit: 3 }), { isReadOnly });
}

/**
 * Functions and not trees, so that each test makes its own while it runs.
 */
const kinds: [string, () => Filesystem | Promise<Filesystem>][] = [
  ['a folder', () => openFolder({})],
  ['a zip', () => new ZipFilesystem()],
  ['a tree in memory', () => new MemoryFilesystem()],
];

test.each(kinds)('%s keeps texts, records, pages and bytes', async (_, make) => {
  const tree = await make();
  tree.createFile('title.html').setHtml('<p onclick="x()">a</p>');
  // `setHtml` stores the text as given; the handler is dropped when it is read.
  expect(await tree.getFile('title.html')!.getHtml()).toBe('<p>a</p>');
  const record = tree.createFile('media/abc/index.json');
  // A new file is empty, and empty text reads as an empty record.
  expect(await record.getJson()).toEqual({});
  record.setJson({ a: [1, 'ü'] });
  expect([await record.getText(), await record.getJson()]).toEqual(['{"a":[1,"ü"]}', { a: [1, 'ü'] }]);
  record.setJson(null);
  expect(await record.getText()).toBe('');
  // Values wrap at 256, so index 256 gives 0 again and every byte value occurs.
  const everyByte = Uint8Array.from({ length: 70_000 }, (__, index) => index);
  tree.createFile('bytes').setArrayBuffer(everyByte);

  const copy = new MemoryFilesystem();
  copy.loadJson(await tree.toJson());
  expect(await copy.getFile('bytes')!.getArrayBuffer()).toEqual(everyByte);
  expect(copy.toJsonSync()).toEqual(await tree.toJson());
  // 'media' is only the start of a path, not a file. A path that leaves the document gives null
  // when looked up but throws when created.
  expect([tree.getFile('media'), tree.getFile('../x'), tree.getFile('no')]).toEqual([null, null, null]);
  expect(() => tree.createFile('../x')).toThrow('no path of a document');
  tree.getFile('bytes')!.delete();
  expect(tree.getFiles().map(({ path }) => path)).toEqual(['title.html', 'media/abc/index.json']);
});

test.each(kinds)('a copy into %s has the same files and no others', async (_, make) => {
  const source = new MemoryFilesystem();
  for (const path of ['a', 'b']) source.createFile(path).setText(`new ${path}`);
  const target = await make();
  for (const path of ['b', 'c']) target.createFile(path).setText(`old ${path}`);
  // 'a' is new, 'b' is overwritten and 'c', which the source lacks, is deleted.
  await source.copyTo(target);
  const texts = await Promise.all(target.getFiles().map(async (file) => `${file.path}: ${await file.getText()}`));
  // Sorted because the target may list 'b', which it had before, ahead of 'a'.
  expect(texts.sort()).toEqual(['a: new a', 'b: new b']);
});

test('a folder is read as it was, and changed at once', async () => {
  const tree = await openFolder({ small: 'abc', large: 'more than three', old: 'x' });
  expect([await tree.getFile('small')!.getText(), await tree.getFile('large')!.getText()]).toEqual(['abc', 'more than three']);
  tree.createFile('new/a').setText('a');
  tree.createFile('small').setText('changed');
  tree.getFile('old')!.delete();
  // Until `flush`, nothing has reached the shell.
  expect(fakeShell.callsOf('writeDocumentFolder')).toEqual([]);
  await tree.flush();
  // The first call emptied the list of changes, so this one sends nothing.
  await tree.flush();
  // Places in the joined content 'achanged': one byte for 'a', then seven from offset 1. The
  // untouched 'large' is not sent.
  const written = [
    { path: 'new/a', offset: 0, size: 1 },
    { path: 'small', offset: 1, size: 7 },
  ];
  expect(fakeShell.callsOf('writeDocumentFolder')).toEqual([
    [{ written, content: new TextEncoder().encode('achanged'), deleted: ['old'] }],
  ]);
});

// Each way of changing has its own message. `setText` is refused by the tree's `write`, which the
// file calls.
test('a read-only folder refuses changes', async () => {
  const tree = await openFolder({ a: 'a' }, true);
  expect(() => tree.createFile('b')).toThrow('Cannot create file in read-only filesystem');
  expect(() => tree.getFile('a')!.setText('b')).toThrow('Cannot write to file in read-only filesystem');
  expect(() => tree.getFile('a')!.delete()).toThrow('Cannot delete file in read-only filesystem');
});
