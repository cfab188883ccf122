import { readdirSync, readFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Frame } from 'playwright-core';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { startProgram } from './program.ts';

const DOCUMENT = '/application/authoring/invention/document';
let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'kelvo-road-'))));
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }));

const text = (page: Frame) => page.getByRole('textbox', { name: 'Description' });
const textOf = (page: Frame) => text(page).innerText();
/** Far down a page, it has its editor when it is clicked. */
async function write(page: Frame, words: string): Promise<void> {
  await text(page).click();
  await text(page).and(page.locator(':focus')).fill(words);
}
/** The section that the test writes. */
const written = (texts: readonly string[]) => texts.find((each) => />(A fluid coupling|Not saved)/.test(each));
const savedText = async (path: string) => {
  const { entries } = await ZipArchive.open(readFileSync(path));
  return written(await Promise.all(entries.map((entry) => entry.text())));
};
const unsavedText = (userData: string) => {
  const documents = join(userData, 'tmp');
  const name = readdirSync(documents).find((each) => each.endsWith('.kv'))!;
  const folderOfTexts = join(documents, name, 'spec');
  return written(readdirSync(folderOfTexts).map((each) => readFileSync(join(folderOfTexts, each), 'utf8')));
};

test('a document is written, followed by its second window, saved, opened again, and comes back after a crash', async () => {
  const userData = join(folder, 'data');
  const path = join(folder, 'Self-sealing coupling.kv');
  {
    await using program = await startProgram({ userData });
    const landing = await program.page('/landing');
    await landing.getByRole('button', { name: 'New application' }).click();
    await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
    const page = await program.page(DOCUMENT);
    await page.getByRole('textbox', { name: 'Title', exact: true }).and(page.locator(':focus')).waitFor();
    await page.page().keyboard.type('Self-sealing coupling');
    await page.getByRole('textbox', { name: 'Title Page' }).getByText('Self-sealing coupling').waitFor();
    await page.getByLabel('Docket number').fill('4102-0117');
    await write(page, 'A fluid coupling');
    await program.menu(page, 'File', 'New Window');
    const second = await program.page(DOCUMENT, 1);
    await expect.poll(() => textOf(second)).toBe('A fluid coupling');
    const countWords = async () => parseInt(await page.getByText(/words$/).innerText(), 10);
    const wordsBefore = await countWords();
    await write(second, 'A fluid coupling with a seal');
    await expect.poll(() => textOf(page)).toBe('A fluid coupling with a seal');
    await expect.poll(countWords).toBe(wordsBefore + 3);
    await program.screenshot(page, 'document');
    await program.menu(second, 'File', 'Save As...');
    await program.choose(path);
    await expect.poll(() => savedText(path).catch(() => '')).toBe('<p data-is-numbered="true">A fluid coupling with a seal</p>');
    expect(await program.quit()).toBe(0);
  }
  {
    await using program = await startProgram({ userData, args: [path] });
    const page = await program.page(DOCUMENT);
    expect(await page.getByLabel('Docket number').inputValue()).toBe('4102-0117');
    await write(page, 'Not saved');
    await expect.poll(() => unsavedText(userData)).toBe('<p data-is-numbered="true">Not saved</p>');
    await program.kill();
  }
  await using program = await startProgram({ userData });
  expect(await program.answer('OK')).toContain("The application closed with unsaved changes to 'Self-sealing coupling.kv'.");
  const page = await program.page(DOCUMENT);
  expect(await textOf(page)).toBe('Not saved');
  expect(await savedText(path)).toContain('with a seal');
}, 90_000);

test('a Word file becomes an application, with its comments', async () => {
  await using program = await startProgram({ userData: join(folder, 'data') });
  const landing = await program.page('/landing');
  await landing.getByRole('button', { name: 'Open...' }).click();
  await program.choose(join(import.meta.dirname, '../../tavrelin/docx-library/fixtures/comments.docx'));
  await landing.getByRole('button', { name: 'Continue' }).click();
  const page = await program.page(DOCUMENT);
  await page.getByText('Word 15 has a bunch of improvements').first().waitFor({ timeout: 20_000 });
  await page.getByText('12 comments').waitFor();
  await program.kill();
}, 90_000);
