import { beforeEach, expect, test, vi } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { fakeShell } from '../../tests/fake-bridge.ts';
import shellBridge from '../common/shell-bridge.ts';
import { Cache } from './file-cache.ts';
import { FileRepository } from './file-repository.ts';
import { FilesystemWatcher } from './watched-sources.ts';

beforeEach(() => fakeShell.reset());

class Texts extends FileRepository<{ text: string }, string> {
  reads = 0;
  async loadFileContents(archive: ZipArchive) {
    this.reads++;
    return archive.file('text')!.text();
  }
  hydrateFileContents(text: string) {
    return { text };
  }
  get shown() {
    return this.files.map(({ path, loadState, contents }) => `${path}: ${contents?.text ?? loadState}`);
  }
}
async function put(path: string, text: string, day = 1) {
  fakeShell.files[path] = await new ZipArchive().file('text', text).generateAsync();
  fakeShell.modified[path] = new Date(2027, 0, day);
}
async function watch(watcher: FilesystemWatcher, ...paths: string[]) {
  for (const source of await watcher.add(paths)) await source.resolveFiles();
}

test.each([
  [['/a/x.kv', '/b.kv', '/a'], ['/b.kv', '/a'], 'a folder takes in the files within it'],
  [['/a', '/a/x.kv', '/a/deep'], ['/a'], 'what lies in a watched folder adds nothing'],
  [['/b.kv', '/b.kv'], ['/b.kv'], 'the same path twice is one source'],
  [['/notes.txt', '/gone.kv', '/b.kv'], ['/b.kv'], 'other files, and those that are not there, are left out'],
])('%j become %j: %s', async (paths, expected) => {
  fakeShell.files = { '/a/x.kv': '', '/a/deep/y.qv': '', '/a/deep/z.KV': '', '/b.kv': '', '/notes.txt': '' };
  const watcher = new FilesystemWatcher(['kv', 'qv']);
  const onChange = vi.fn();
  watcher.on('sourcesChanged', onChange);
  for (const path of paths) await watch(watcher, path);
  expect(watcher.sources.map(({ path }) => path)).toEqual(expected);
  expect(onChange).toHaveBeenCalledTimes(paths.length);
  if (expected.includes('/a')) expect(watcher.resolvedFilePaths).toEqual(expect.arrayContaining(['/a/x.kv', '/a/deep/y.qv']));
  expect(watcher.resolvedFilePaths).not.toContain('/a/deep/z.KV');
});

test('documents follow their sources; a changed one is read again when asked, a damaged one holds up nobody', async () => {
  await put('/a/1.kv', 'one');
  fakeShell.files['/a/2.kv'] = 'no archive';
  await put('/3.kv', 'three');
  const repository = new Texts();
  await watch(repository.watcher, '/a', '/3.kv');
  await repository.reindex();
  expect(repository.shown).toEqual(['/a/1.kv: one', '/a/2.kv: error', '/3.kv: three']);

  await put('/a/1.kv', 'new', 2);
  await put('/3.kv', 'older copy', 0);
  await repository.reindex();
  expect(repository.shown[0]).toBe('/a/1.kv: one');
  const reads = [repository.reindex({ reloadFiles: true }), repository.reindex({ reloadFiles: true })];
  await Promise.all(reads);
  expect(repository.shown).toEqual(['/a/1.kv: new', '/a/2.kv: error', '/3.kv: three']);

  repository.watcher.remove(repository.watcher.sources[0]!);
  await repository.reindex();
  expect(repository.shown).toEqual(['/3.kv: three']);
});

test('the cache spares the next run the reading, and keeps nothing of old versions', async () => {
  await put('/a/1.kv', 'one');
  await put('/a/2.kv', 'two');
  const order: string[] = [];
  const mutex = { acquire: async () => void order.push('taken'), release: () => void order.push('free') };
  const run = async () => {
    const repository = new Texts(undefined, new Cache('/cache', mutex));
    await watch(repository.watcher, '/a');
    await repository.reindex();
    return repository;
  };
  expect((await run()).reads).toBe(2);
  await put('/a/2.kv', 'changed', 2);
  fakeShell.files['/cache/stray'] = '';
  const second = await run();
  expect([second.reads, second.shown]).toEqual([1, ['/a/1.kv: one', '/a/2.kv: changed']]);
  expect(Object.keys(fakeShell.files).filter((path) => path.startsWith('/cache/'))).toHaveLength(3);
  expect(order).toEqual(['taken', 'free', 'taken', 'free']);
  fakeShell.files['/cache/index.json'] = '{';
  vi.spyOn(shellBridge.system.files.promises, 'unlink').mockRejectedValue(new Error('EBUSY'));
  expect((await run()).reads).toBe(2);
  expect((await run()).reads).toBe(0);
});

test('a full disk costs the next run some time, and nobody a document', async () => {
  await put('/a/1.kv', 'one');
  const cache = new Cache('/cache');
  cache.set = () => Promise.reject(new Error('No space'));
  const repository = new Texts(undefined, cache);
  await watch(repository.watcher, '/a');
  await repository.reindex();
  expect(repository.shown).toEqual(['/a/1.kv: one']);
});
