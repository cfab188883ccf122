import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ZipArchive } from './zip-archive.ts';

const fixture = (name: string) => readFile(join(import.meta.dirname, 'fixtures', name));
const long = 'claim '.repeat(50_000);

async function sample() {
  const date = new Date(2024, 1, 29, 13, 37, 42);
  return new ZipArchive()
    .file('word/document.xml', long, { date })
    .file('media/ünï.png', Uint8Array.of(1, 2, 3), { compression: 'STORE', date })
    .file('media/1/original', 'raw', { date })
    .generateAsync({ compression: 'DEFLATE' });
}

test('what is written is read again, and unchanged entries are copied as they stand', async () => {
  const bytes = await sample();
  expect(bytes.length).toBeLessThan(2000);
  const archive = await ZipArchive.open(bytes);
  expect(await archive.generateAsync()).toEqual(bytes);
  expect(archive.entries.map(({ path, size, date }) => [path, size, date.getTime()])).toEqual([
    ['word/document.xml', long.length, new Date(2024, 1, 29, 13, 37, 42).getTime()],
    ['media/ünï.png', 3, expect.any(Number)],
    ['media/1/original', 3, expect.any(Number)],
  ]);
  expect(await archive.file('word/document.xml')!.text()).toBe(long);

  archive.file('word/document.xml', '\ufeffnew').remove('media/1').file('last', '');
  const changed = await ZipArchive.open(await archive.generateAsync());
  expect(changed.entries.map(({ path }) => path)).toEqual(['word/document.xml', 'media/ünï.png', 'last']);
  expect(await changed.file('word/document.xml')!.text()).toBe('new');
  expect(await changed.file('media/ünï.png')!.bytes()).toEqual(Uint8Array.of(1, 2, 3));
  expect(changed.file('media/1/original')).toBeNull();
});

test('archives of other programs', async () => {
  const zip64 = await ZipArchive.open(await fixture('zip64.zip'));
  expect(await Promise.all(zip64.entries.map(async (entry) => [entry.path, await entry.text()]))).toEqual([
    ['test1.txt', 'foo'],
    ['test2.txt', 'bar'],
  ]);
  const unicode = await ZipArchive.open(await fixture('unicode-path-extra-field.zip'));
  expect(unicode.entries[0]!.path).toBe('七个房间.txt');
});

test('a file that is no archive is refused', async () => {
  await expect(ZipArchive.open(await fixture('COMPRESS-548.zip'))).rejects.toThrow('This is not a zip archive, or it is damaged.');
});

test.each([
  ['An absolute path', 'absolute-path-atxt.zip', ['b.txt']],
  ['A link', 'COMPRESS-214_unix_symlinks.zip', ['COMPRESS-214_unix_symlinks/a/b/c/d/e/f/g', expect.any(String)]],
])('%s is left out, the rest stays', async (_, name, paths) => {
  expect((await ZipArchive.open(await fixture(name))).entries.map(({ path }) => path)).toEqual(paths);
});

test.each(['../x', 'a/../../x', '..\\x', 'C:\\x', 'C:x', '/x', ''])('a file can not be called "%s"', (path) => {
  expect(() => new ZipArchive().file(path, '')).toThrow('bad name');
});

test('damaged entries fail when they are read, the others stay readable', async () => {
  const sizes = await ZipArchive.open(await fixture('wrong-entry-sizes.zip'));
  await expect(sizes.file('a.txt')!.bytes()).rejects.toThrow('"a.txt" in the zip archive is damaged.');

  const bytes = await sample();
  const raw = new TextDecoder('latin1').decode(bytes).indexOf('originalraw') + 'original'.length;
  bytes[raw] = 0;
  const name = new TextDecoder('latin1').decode(bytes).indexOf('media/ünï.png'.slice(0, 6));
  new DataView(bytes.buffer).setUint32(name - 30, 0, true); // not where the directory says
  const archive = await ZipArchive.open(bytes);
  for (const path of ['media/1/original', 'media/ünï.png']) await expect(archive.file(path)!.text()).rejects.toThrow('damaged');
  expect(await archive.file('word/document.xml')!.text()).toBe(long);
});

test('too much is refused: by what the directory states, and by what comes out', async () => {
  const bytes = await sample();
  await expect(ZipArchive.open(bytes, { entry: 1000 })).rejects.toThrow('too large: "word/document.xml"');
  await expect(ZipArchive.open(bytes, { archive: long.length + 5 })).rejects.toThrow('too large: "media/1/original"');

  const directory = new TextDecoder('latin1').decode(bytes).indexOf('PK\x01\x02');
  new DataView(bytes.buffer).setUint32(directory + 24, 1000, true); // states less than it holds
  const archive = await ZipArchive.open(bytes, { entry: 1000 });
  await expect(archive.file('word/document.xml')!.bytes()).rejects.toThrow('damaged');
});

test('of two entries with one path the later counts', async () => {
  const bytes = await new ZipArchive().file('a1', 'old').file('a2', 'new').generateAsync();
  for (let at = 0; at < bytes.length; at++) if (bytes[at] === 0x32 && bytes[at - 1] === 0x61) bytes[at] = 0x31;
  const { entries } = await ZipArchive.open(bytes);
  expect(await Promise.all(entries.map(async (entry) => [entry.path, await entry.text()]))).toEqual([['a1', 'new']]);
});
