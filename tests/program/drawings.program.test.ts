import { existsSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startProgram, type Program } from './program.ts';

const DOCUMENT = '/application/authoring/invention/document';
const DRAWINGS = '/application/authoring/invention/drawings';

/** The numbers of all elements but the figure's label. */
const numbersOn = async (drawings: Frame) =>
  (await drawings.locator('.zq-sheet .joint-element').allTextContents()).flatMap((text) => /^(?!FIG).*?(\d+)$/.exec(text)?.[1] ?? []);

async function beginApplication(program: Program): Promise<void> {
  await (await program.page('/landing')).getByRole('button', { name: 'New application' }).click();
  await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
}

async function openDrawings(program: Program): Promise<{ readonly text: Frame; readonly drawings: Frame }> {
  const text = await program.page(DOCUMENT);
  await program.menu(text, 'Tools', 'Drawing Tool...');
  return { text, drawings: await program.page(DRAWINGS) };
}

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'kelvo-drawings-'))));
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }));

test('a figure with three numbered parts is drawn, seen in the document window, saved and opened again', async () => {
  const path = join(folder, 'Coupling.kv');
  const numbers = ['102', '104', '106'];
  {
    await using program = await startProgram();
    await beginApplication(program);
    const { text, drawings } = await openDrawings(program);
    await drawings.getByRole('button', { name: 'Figure', exact: true }).click();
    await drawings.getByRole('button', { name: 'Rectangle', exact: true }).click();
    const sheet = (await drawings.locator('.joint-paper').boundingBox())!;
    const { keyboard, mouse } = drawings.page();
    for (const y of [100, 200, 300]) await mouse.click(sheet.x + 100, sheet.y + y);
    await expect.poll(() => numbersOn(drawings)).toEqual(numbers);
    await keyboard.press('Escape');
    await keyboard.press('Delete');
    await expect.poll(() => numbersOn(drawings)).toEqual(numbers.slice(0, 2));
    await keyboard.press('Control+z');
    await expect.poll(() => numbersOn(drawings)).toEqual(numbers);

    await keyboard.type('coil');
    // the first editor of a window takes a moment; an undo before it would leave letters on their way
    await expect.poll(() => drawings.locator('.zq-sheet').textContent()).toContain('COIL 106');
    for (let step = 0; step < 2; step++) await keyboard.press('Control+z'); // the name, and what was done before it
    await expect.poll(() => numbersOn(drawings)).toEqual(numbers.slice(0, 2));
    await keyboard.press('Control+Shift+z');
    await expect.poll(() => numbersOn(drawings)).toEqual(numbers);
    await keyboard.type('spring');
    await keyboard.press('Escape');

    await text.getByRole('tab', { name: 'Tags' }).click();
    for (const word of [...numbers, 'spring']) await text.getByRole('tabpanel').getByText(word, { exact: true }).waitFor();
    await program.menu(text, 'File', 'Save As...');
    await program.choose(path);
    await expect.poll(() => existsSync(path), { timeout: 10_000 }).toBe(true);
    expect(await program.quit()).toBe(0);
  }
  await using program = await startProgram({ args: [path] });
  const { drawings } = await openDrawings(program);
  await expect.poll(() => numbersOn(drawings)).toEqual(numbers);
}, 90_000);

test('words of a claim become a step of a flowchart, of which the document window drafts the description', async () => {
  await using program = await startProgram();
  await beginApplication(program);
  const text = await program.page(DOCUMENT);
  await text.getByRole('treeitem', { name: 'Claims', exact: true }).click();
  await text.getByRole('textbox', { name: 'Claim 1' }).click();
  await text.page().keyboard.type('Releasing a poppet');

  const { drawings } = await openDrawings(program);
  await drawings.getByRole('button', { name: 'Figure', exact: true }).click();
  await drawings.getByRole('tab', { name: 'Claims' }).click();
  await drawings.getByRole('textbox', { name: 'Claim 1' }).click();
  await drawings.page().keyboard.press('Control+a');
  await drawings.getByRole('button', { name: 'Add Flowchart Step or Description' }).click();
  await expect.poll(() => numbersOn(drawings)).toEqual(['102']);

  await text.getByRole('treeitem', { name: /^FIG. 1/ }).click();
  const description = text.getByRole('textbox', { name: 'Detailed Description, FIG. 1' });
  await description.click();
  await text.page().keyboard.type('Now: ');
  await program.menu(text, 'Drawings', 'Generate Figure Description');
  await expect.poll(() => description.innerText()).toContain('the method includes releasing a poppet at block 102.');
  expect(await description.innerText()).toContain('Now:'); // typed before the window could write, with a menu open
}, 90_000);
