import { promises as files, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { FakeDesktop } from '../../runtime/testing/fake-desktop.ts';
import { DocumentFolder } from './document-folder.ts';
import { saveFolder } from './save-folder.ts';
import { unzipFile } from './unzip-file.ts';

let folder: string;
let desktop: FakeDesktop;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'kelvo-container-'));
  desktop = new FakeDesktop();
});
afterEach(async () => {
  vi.restoreAllMocks();
  await rm(folder, { recursive: true, force: true });
});

const put = (path: string, content: string) => {
  mkdirSync(join(folder, path, '..'), { recursive: true });
  writeFileSync(join(folder, path), content);
};
const write = (path: string, data: Uint8Array) => files.writeFile(path, data);
const failure = (code: string) => Object.assign(new Error(code), { code });
const fixture = (name: string) => readFileSync(join(import.meta.dirname, '../../lib/zip-archive/fixtures', name));
const open = (path: string) => unzipFile(desktop, path, join(folder, 'open'), { ensureWriteableSrc: true });

test('a document is unzipped and put back, without what is kept for undo only', async () => {
  const picture = 'png'.repeat(500);
  for (const path of ['title.html', 'media/x/original', 'media/x/index.json', 'graveyard/media/y/original', 'spec/graveyard/a.html'])
    put(`source/${path}`, picture);
  mkdirSync(join(folder, 'source/term'));
  await saveFolder(join(folder, 'source'), join(folder, 'a.kv'), write);
  expect(await open(join(folder, 'a.kv'))).toMatchObject({ path: join(folder, 'a.kv'), isDamaged: false });
  const paths = new DocumentFolder(join(folder, 'open')).read().entries.map(({ path }) => path);
  expect(paths).toEqual(['media/x/index.json', 'media/x/original', 'spec/graveyard/a.html', 'title.html']);
  const saved = readFileSync(join(folder, 'a.kv')).toString('latin1');
  expect([saved.split(picture).length - 1, saved.includes('term/')]).toEqual([1, true]); // only the picture itself is stored as it is
  expect(readdirSync(folder)).not.toContain('~$a.kv');
});

/** States a gigabyte where there are a few bytes. */
async function boastful(): Promise<Uint8Array> {
  const bytes = await new ZipArchive().file('a', 'aaa').generateAsync();
  const directory = Buffer.from(bytes).indexOf('PK\x01\x02', 0, 'latin1');
  new DataView(bytes.buffer).setUint32(directory + 24, 2 ** 30, true);
  return bytes;
}
const awkward = () => ['a', '.', 'n'.repeat(5000), 'x', 'x/y'].reduce((zip, path) => zip.file(path, '1'), new ZipArchive()).generateAsync();

test.each([
  ['text', () => Buffer.from('no zip')],
  ['nothing but damaged entries', () => fixture('wrong-entry-sizes.zip')],
  ['a gigabyte in a small file', boastful],
])('a container with %s is refused, and nothing of it stays', async (_, make) => {
  const path = join(folder, 'a.kv');
  writeFileSync(path, await make());
  const opened = open(path);
  const box = await desktop.nextDialog();
  box.press();
  await expect(opened).rejects.toMatchObject({ name: 'CopyFileError', message: 'Invalid zip file.' });
  expect([box.options.title, box.options.message]).toEqual([
    'Invalid File',
    `The file located at '${path}' is not a valid Kelvo Variraz file.`,
  ]);
  expect(readdirSync(folder)).toEqual(['a.kv']);
});

test.each([
  ['an absolute path', () => fixture('absolute-path-atxt.zip'), ['b.txt'], undefined],
  ['names that no disk takes', awkward, ['a', 'x'], /^Missing: other data \(3\)$/],
])('of a container with %s the rest is opened', async (_, make, paths, missing) => {
  writeFileSync(join(folder, 'a.kv'), await make());
  const opened = open(join(folder, 'a.kv'));
  if (missing) {
    const { options, press } = await desktop.nextDialog();
    expect(options.detail).toMatch(missing);
    press();
  }
  expect(await opened).toMatchObject({ isDamaged: !!missing });
  expect(readdirSync(join(folder, 'open'))).toEqual(paths);
});

test.each([
  ['ENOENT', 'File Not Found', 'does not exist.', 'Source file not found.'],
  ['EIO', 'Cannot Access File', 'cannot be accessed. Error code: EIO', 'Encountered other error: EIO'],
])('a file that cannot be reached (%s) is named', async (code, title, message, reason) => {
  vi.spyOn(files, 'access').mockRejectedValue(failure(code));
  const opened = open('/cases/a.kv');
  const box = await desktop.nextDialog();
  box.press();
  await expect(opened).rejects.toThrow(reason);
  expect([box.options.title, box.options.message]).toEqual([title, `The file located at '/cases/a.kv' ${message}`]);
});

test('of a read-only file a copy is opened, under a free name, if the user wants that', async () => {
  await saveFolder(folder, join(folder, 'a.kv'), write);
  for (const name of ['a-copy.kv', 'a-copy-1.kv']) put(name, 'mine');
  vi.spyOn(files, 'access').mockImplementation(async (_, mode) => {
    if (mode === files.constants.W_OK) throw failure('EACCES');
  });
  const answer = async (button: string) => {
    const opened = open(join(folder, 'a.kv'));
    (await desktop.nextDialog()).press(button);
    return opened;
  };
  await expect(answer('Cancel')).rejects.toThrow('User canceled.');
  expect((await answer('Create Copy and Open')).path).toBe(join(folder, 'a-copy-2.kv'));
  expect(readFileSync(join(folder, 'a-copy.kv'), 'utf8')).toBe('mine');
});

test('a save that fails leaves the old file', async () => {
  put('source/a', 'new');
  put('a.kv', 'old');
  const save = (writeFile = write) => saveFolder(join(folder, 'source'), join(folder, 'a.kv'), writeFile);
  await expect(save(() => Promise.reject(failure('ENOSPC')))).rejects.toThrow('ENOSPC');
  await expect(save((path, data) => write(path, data.subarray(1)))).rejects.toThrow('error reading back');
  const renamed = vi.spyOn(files, 'rename').mockRejectedValue(failure('EBUSY'));
  await expect(save()).rejects.toThrow('error renaming');
  expect([renamed.mock.calls.length, readFileSync(join(folder, 'a.kv'), 'utf8')]).toEqual([4, 'old']);
  renamed.mockReset();
  renamed.mockRejectedValueOnce(failure('EBUSY'));
  await save();
  expect(renamed).toHaveBeenCalledTimes(2);
});

test('changes of a folder are all made or none, also when the program ends between', async () => {
  const root = join(folder, 'open');
  for (const path of ['a', 'b', 'c/d']) put(`open/${path}`, 'old');
  const texts = () =>
    Object.fromEntries(new DocumentFolder(root).read().entries.map(({ path }) => [path, readFileSync(join(root, path), 'utf8')]));
  const changes = (...paths: string[]) => ({
    written: paths.map((path, index) => ({ path, offset: index * 3, size: 3 })),
    content: Buffer.from('new'.repeat(paths.length)),
    deleted: ['b'],
  });
  const document = new DocumentFolder(root);
  for (const bad of ['../x', 'c', 'a/b', '/x', 'e']) expect(() => document.write(changes('a', 'e/f', bad)), bad).toThrow();
  expect(() => document.write({ ...changes('a', 'e'), content: Buffer.from('new') })).toThrow('missing');
  expect(texts()).toEqual({ a: 'old', b: 'old', 'c/d': 'old' });
  expect(existsSync(join(folder, 'x'))).toBe(false);

  renameSync(root, `${root}-gone`);
  expect(() => document.write(changes('a'))).toThrow('deleted');
  renameSync(`${root}-gone`, root);

  document.write(changes('a', 'e/f'));
  const done = { a: 'new', 'c/d': 'old', 'e/f': 'new' };
  expect(texts()).toEqual(done);
  const logged = readFileSync(`${root}.changes/1.log`);
  await document.flush();
  expect(readdirSync(`${root}.changes`)).toEqual(['flushed']);

  const recovered = async () => {
    await new DocumentFolder(root).recover(() => Promise.reject(new Error('The folder is whole')));
    return texts();
  };
  put('open/a', 'torn'); // ended before the last write was logged as a whole
  writeFileSync(`${root}.changes/2.log`, logged.subarray(0, -1));
  expect(await recovered()).toEqual({ ...done, a: 'torn' });
  put('open/b', 'old'); // ended before it was carried out
  writeFileSync(`${root}.changes/2.log`, logged);
  expect(await recovered()).toEqual(done);
});
