/**
 * Kills the program at random moments while a document is written and saved, and looks what the next start finds.
 * The whole check takes a quarter of an hour: KELVO_KILLS=200 npm test -- --project program kills
 */
import { readFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame } from 'playwright-core';
import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import type { ShellSettings } from '../../shell/ipc/shell-settings.ts';
import { startProgram, type Program } from './program.ts';

const KILLS = Number(process.env.KELVO_KILLS ?? 4);
const DOCUMENT = '/application/authoring/invention/document';
/** All are written together and hold the same number. */
const FILES = Array.from({ length: 12 }, (_, index) => `term/${index}.json`);
/** Long enough that a write takes its time. */
const PADDING = ' '.repeat(100_000);

/** Runs in the page: one round of what a session does. Ends when the folder has the number. */
async function write([paths, text]: [string[], string]): Promise<void> {
  const { invokeIpcCommand, sendIpcEvent } = (globalThis as any).ShellBridge;
  sendIpcEvent('file-event', 'mark-dirty');
  await invokeIpcCommand('requestWriteData');
  const one = new TextEncoder().encode(text);
  const content = new Uint8Array(one.length * paths.length);
  const written = paths.map((path, index) => ({ path, offset: index * one.length, size: one.length }));
  for (const { offset } of written) content.set(one, offset);
  await invokeIpcCommand('writeDocumentFolder', { written, content, deleted: [] });
  sendIpcEvent('file-event', 'write-data-complete');
}
const call = (page: Frame, ...command: string[]) =>
  page.evaluate((all) => (globalThis as any).ShellBridge.invokeIpcCommand(...all), command);

async function numbersInFolder(page: Frame): Promise<string[]> {
  const texts = await page.evaluate(async () => {
    const { invokeIpcCommand, sendIpcEvent } = (globalThis as any).ShellBridge;
    await invokeIpcCommand('requestReadData');
    const { entries, content } = await invokeIpcCommand('readDocumentFolder', {});
    sendIpcEvent('file-event', 'read-data-complete');
    const terms = entries.filter(({ path }: { path: string }) => path.startsWith('term/'));
    return terms.map(({ offset }: { offset: number }) => new TextDecoder().decode(content.subarray(offset, offset + 20)));
  });
  return texts.map((text: string) => text.trim());
}
async function numbersInFile(path: string): Promise<string[]> {
  const zip = await ZipArchive.open(readFileSync(path));
  return Promise.all(FILES.map(async (name) => (await zip.file(name)!.text()).trim()));
}

test(
  `after ${KILLS} kills nothing is missing, and the user's file is always whole`,
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'kelvo-kills-'));
    const path = join(folder, 'a.kv');
    let number = 0;
    let saved = 0;
    const round = async (page: Frame) => {
      await page.evaluate(write, [FILES, `${number + 1}${PADDING}`] as [string[], string]);
      number++;
      await call(page, 'saveFile');
    };
    const saveAs = async (program: Program, page: Frame) => {
      const isSaved = call(page, 'saveFileAs');
      await program.choose(path);
      if (saved) await program.answer('Replace');
      await isSaved;
      await expect.poll(() => numbersInFile(path).catch(() => [])).toEqual(FILES.map(() => String(number)));
      saved = number;
    };

    /** Killed between a save and the next change, the program has nothing to bring back: all is in the user's file. */
    const wasUnsaved = () => {
      const { openFileViews } = JSON.parse(readFileSync(join(folder, 'data/config.json'), 'utf8')) as ShellSettings;
      return openFileViews!.some(({ isDirty }) => isDirty);
    };

    for (let kill = 0; kill <= KILLS; kill++) {
      const isUnsaved = !kill || wasUnsaved();
      await using program = await startProgram({ userData: join(folder, 'data'), args: isUnsaved ? [] : [path] });
      if (!kill) await call(await program.page('/landing'), 'newFile', 'drafting');
      const page = await program.page(DOCUMENT);
      if (kill) {
        if (isUnsaved) await program.answer('OK');
        const [found, ...others] = new Set(await numbersInFolder(page));
        expect([others, Number(found) - number]).toEqual([[], expect.toBeOneOf([0, 1])]); // the last answer may have been under way
        number = Number(found);
        const [inFile, ...rest] = new Set(await numbersInFile(path));
        expect([rest, Number(inFile) >= saved && Number(inFile) <= number]).toEqual([[], true]);
      } else await page.evaluate(write, [FILES, `${++number}${PADDING}`] as [string[], string]);
      if (isUnsaved) await saveAs(program, page);
      const end = new Promise((next) => setTimeout(next, Math.random() * 700)).then(() => program.kill());
      while (
        await round(page).then(
          () => true,
          () => false,
        )
      );
      await end;
    }
    await rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  },
  (KILLS + 1) * 30_000,
);
