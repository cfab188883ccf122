/*
 * Checks the integrations with other programs without starting any: the helper programs are
 * replaced by functions that read and write the same files, and the desktop and the dictionary by
 * small objects. The platform is passed in, so the Windows paths run on whichever system the tests
 * do. Input files lie in one temporary folder that the tests share and that is removed at the end.
 */
import { existsSync, promises as files, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { convertWithBiovia, editWithBiovia } from './biovia.ts';
import { convertEmfToPng } from './metafile.ts';
import { getMsOfficeCustomDictionary } from './office-dictionaries.ts';
import { openExternally } from './open-externally.ts';
import { addWordList } from './word-lists.ts';

const folder = mkdtempSync(join(tmpdir(), 'helpers-'));
afterAll(() => rmSync(folder, { recursive: true }));
/**
 * Missing folders are made on the way, so a name may hold a whole path, as the Office dictionaries
 * below need.
 */
const file = (name: string, content: string | Buffer) => {
  const path = join(folder, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content);
  return path;
};
const platform = 'win32';

test('an edited sketch comes back with its picture', async () => {
  const lines = [
    `PngPath=${file('a.png', 'png')}`,
    `SkcPath=${file('a.skc', 'skc')}`,
    `MolPath=${file('a.mol', 'mol')}`,
    'Width=12=3',
    'Height=7',
  ];
  // Written last, since its lines name the paths of the three files made before it.
  const result = file('result.txt', lines.join('\n'));
  let input = '';
  const run = async (program: string, args: readonly string[]) => {
    // The input has to be read during the run, because it is deleted as soon as the helper is
    // done.
    input = `${program.split('/').at(-1)} ${readFileSync(args[0]!)} ${args[1]}`;
    // A progress line before the path and a blank one after it: neither may be taken for the
    // answer.
    return `Starting\r\n${result}\r\n \r\n`;
  };
  const answer = await editWithBiovia(Buffer.from('old'), { platform, run });
  expect(input).toBe('KelvoBridge.exe old --edit');
  // A Buffer turns itself into { type: 'Buffer', data } before the replacer sees it. The replacer
  // makes text of that, so the contents can be compared as plain strings.
  expect(JSON.parse(JSON.stringify(answer, (_, value) => (value?.type === 'Buffer' ? String(Buffer.from(value.data)) : value)))).toEqual({
    img: 'png',
    data: 'skc',
    mol: 'mol',
    width: '12',
    height: '7',
  });
});

test('why a sketch was not edited', async () => {
  const edit = (run: () => Promise<string>) => editWithBiovia(new Uint8Array(), { platform, run });
  // Goes on after the part that the code looks for, as the real message does with its version.
  const missing = "Could not load file or assembly 'MDL.Draw.Editor, Version=1'";
  expect([
    await edit(async () => 'CANCELLED\r\n'),
    await edit(() => Promise.reject(new Error(missing))),
    await edit(() => Promise.reject(new Error('crash'))),
    await editWithBiovia(new Uint8Array(), { platform: 'darwin' }),
    await convertWithBiovia(new Uint8Array(), 'skc', { platform: 'darwin' }),
  ]).toEqual(['user-cancelled', 'not-installed', 'unknown-error', 'os-not-supported', null]);
});

test('a metafile becomes a PNG; one that was not converted is no picture', async () => {
  const run = async (_: string, [input, output]: readonly string[]) => {
    writeFileSync(output!, `${readFileSync(input!)} as ${output!.slice(-4)}`);
    return '';
  };
  expect(String(await convertEmfToPng(Buffer.from('emf'), '.emf', { platform, run }))).toBe('emf as .png');
  // This helper succeeds but writes nothing, so the output file is still empty and counts as a
  // failure.
  expect(await convertEmfToPng(Buffer.from('emf'), '.emf', { platform, run: async () => '' })).toBeNull();
});

test('the words taught to Office are read once each, without marks of the file', async () => {
  // Encoded as the reader expects it, with a byte-order mark in front that must not end up in the
  // first word.
  const words = (text: string) => Buffer.from(`\ufeff${text}`, 'utf16le');
  // The ending is compared with its letter case, so this file is passed over.
  file('home/AppData/Roaming/Microsoft/UProof/CUSTOM.DIC', words('not this'));
  // The lone "\r" ends a line too, which leaves a blank line to skip. "spline" loses its spaces,
  // and the second "gasket" is dropped.
  file('home/AppData/Roaming/Microsoft/UProof/a.dic', words('gasket\r\n spline \r\r\ngasket'));
  // Kept before the spy takes its place; the other folders are still read with it.
  const { readdir } = files;
  file('home/AppData/Roaming/Microsoft/Protect/key', '');
  // One unreadable folder must not cost the words found beside it.
  vi.spyOn(files, 'readdir').mockImplementation(((path: string, options: object) =>
    path.endsWith('Protect') ? Promise.reject(new Error('EPERM')) : readdir(path, options)) as typeof readdir);
  expect(await getMsOfficeCustomDictionary({ platform, homeDir: join(folder, 'home') })).toEqual(['gasket', 'spline']);
  expect(await getMsOfficeCustomDictionary({ platform, homeDir: join(folder, 'nowhere') })).toEqual([]);
});

test('a word list is added without blanks, numbers and repeats', async () => {
  const dictionary = { addWord: async (word: string) => word !== 'refused', removeWord: async () => true };
  expect(await addWordList(dictionary, [' spline ', 'spline', '12', '3.5', '', 'refused'])).toEqual({
    added: ['spline'],
    failed: ['refused'],
  });
});

test('documents open in other programs; what could run does not', async () => {
  const opened: string[] = [];
  // Notes the path and answers with an empty text, which means that no error occurred.
  const desktop = { openExternal: async (path: string) => (opened.push(path), '') };
  await openExternally(desktop, Buffer.from('x'), 'oa', '.PDF');
  expect([opened[0]!.slice(-4), existsSync(opened[0]!)]).toEqual(['.PDF', true]);
  // The file is left in place after opening, as the other program may still be reading it, so the
  // test removes it.
  rmSync(opened[0]!);
  // In turn: a kind not on the list, a second ending behind a harmless one, a folder in the
  // prefix, a folder in the suffix, and no ending.
  for (const [prefix, suffix] of [
    ['package', '.exe'],
    ['package', '.pdf.lnk'],
    ['../a', '.pdf'],
    ['a', '/../b.pdf'],
    ['a', ''],
  ] as const)
    await expect(openExternally(desktop, new Uint8Array(), prefix, suffix)).rejects.toThrow('are not opened');
  expect(opened).toHaveLength(1);
});
