import { execFileSync, spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startProgram } from './program.ts';

const DOCUMENT = '/application/authoring/invention/document';
const fixtures = resolve(import.meta.dirname, '../../lib/zip-archive/fixtures');
let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'kelvo-failures-'))));
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }));

test('after damaged settings and a hostile document the program is there all the same', async () => {
  const userData = join(folder, 'data');
  const path = join(folder, 'received.kv');
  mkdirSync(userData);
  writeFileSync(join(userData, 'config.json'), '{"openFileViews":[{"isDirty":');
  cpSync(join(fixtures, 'wrong-entry-sizes.zip'), path);
  await using program = await startProgram({ userData, args: [path] });
  expect(await program.answer('OK')).toBe(`The file located at '${path}' is not a valid Kelvo Variraz file.`);
  await program.page('/landing');
  expect(readdirSync(userData).filter((name) => name.startsWith('config.json.damaged'))).toHaveLength(1);
});

test('a document whose folder is gone stays open until it is saved elsewhere', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
  const page = await program.page(DOCUMENT);
  await page.getByLabel('Docket number').fill('A fluid coupling');
  const gone = join(folder, 'gone');
  mkdirSync(gone);
  await program.menu(page, 'File', 'Save As...');
  await program.choose(join(gone, 'a.kv'));
  await expect.poll(() => readdirSync(gone)).toEqual(['a.kv']);

  await page.getByLabel('Docket number').fill('A fluid coupling with a seal');
  rmSync(gone, { recursive: true });
  await program.menu(page, 'File', 'Save');
  expect(await program.answer('OK')).toMatch(/^The folder where this file was saved has been deleted/);
  await program.menu(page, 'File', 'Close');
  await program.answer('Save');
  await program.answer('OK');
  const path = join(folder, 'b.kv');
  await program.menu(page, 'File', 'Save As...');
  await program.choose(path);
  await expect.poll(() => readFileSync(path).length).toBeGreaterThan(500);
});

test.skipIf(process.platform !== 'linux')('a browser that the system ends takes no document with it', async () => {
  const userData = join(folder, 'data');
  {
    await using program = await startProgram({ userData });
    const landing = await program.page('/landing');
    await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
    const page = await program.page(DOCUMENT);
    await page.getByLabel('Docket number').fill('A fluid coupling');
    await program.menu(page, 'File', 'New Window'); // what was typed is written first
    await (await program.page(DOCUMENT, 1)).getByLabel('Docket number').waitFor();
    const [browser] = execFileSync('pgrep', ['-o', '-f', '--', `--user-data-dir=${userData}`])
      .toString()
      .split('\n');
    process.kill(Number(browser), 'SIGTERM');
    await expect.poll(() => landing.page().context().pages().length).toBe(0);
  }
  await using program = await startProgram({ userData });
  expect(await program.answer('OK')).toContain('unsaved changes to a new document');
  expect(await (await program.page(DOCUMENT)).getByLabel('Docket number').inputValue()).toBe('A fluid coupling');
});

test('on a full disk the old file stays, and nothing is lost', async ({ skip }) => {
  const disk = join(folder, 'disk');
  const path = join(disk, 'a.kv');
  mkdirSync(disk);
  const mounted = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=64k', 'tmpfs', disk]);
  skip(mounted.status !== 0, 'only some may make a small disk');
  try {
    await using program = await startProgram();
    const landing = await program.page('/landing');
    await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
    const page = await program.page(DOCUMENT);
    await page.getByLabel('Docket number').fill('A fluid coupling');
    await program.menu(page, 'File', 'Save As...');
    await program.choose(path);
    await expect.poll(() => readdirSync(disk)).toEqual(['a.kv']);
    const before = readFileSync(path);

    const filler = join(disk, 'filler');
    expect(() => writeFileSync(filler, Buffer.alloc(2 ** 17))).toThrow('ENOSPC');
    await page.getByLabel('Docket number').fill('A fluid coupling with a seal');
    await program.menu(page, 'File', 'Save');
    expect(await program.answer('OK')).toMatch(/^An unexpected error occurred while trying to save/);
    expect(readFileSync(path).equals(before)).toBe(true);
    rmSync(filler);
    await program.menu(page, 'File', 'Save');
    await expect.poll(() => readFileSync(path).equals(before)).toBe(false);
  } finally {
    execFileSync('umount', [disk]);
  }
});
