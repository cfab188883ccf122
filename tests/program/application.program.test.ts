import { readFileSync, statSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { startProgram, type Program } from './program.ts';

const DOCUMENT = '/application/authoring/invention/document';
const DRAWINGS = '/application/authoring/invention/drawings';

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'kelvo-application-'))));
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }));

const names = [
  'valve body',
  'annular seal',
  'poppet',
  'spring',
  'inlet port',
  'outlet port',
  'wear sensor',
  'locking sleeve',
  'seat',
  'housing',
];
const sections = ['Technical Field', 'Background', 'Summary', 'Conclusion', 'Abstract', 'Title Page'];
const textOf = (section: string) => ` The ${names[sections.indexOf(section)]} is told of in the section ${section}.`;

/** At the end of a text, wherever it stands. */
async function typeInto(page: Frame, section: string, text: string): Promise<void> {
  await page.getByRole('treeitem', { name: section, exact: true }).click();
  const field = page.getByRole('textbox', { name: section, exact: true });
  await field.click();
  await field.press('Control+a');
  await field.press('ArrowRight');
  await page.page().keyboard.type(text);
}

async function saveAs(program: Program, page: Frame, path: string): Promise<Record<string, string>> {
  await program.menu(page, 'File', 'Save As...');
  await program.choose(path);
  await expect.poll(() => statSync(path, { throwIfNoEntry: false })?.size ?? 0, { timeout: 15_000 }).toBeGreaterThan(0);
  const archive = await ZipArchive.open(readFileSync(path));
  return Object.fromEntries(await Promise.all(archive.entries.map(async (entry) => [entry.path, await entry.text()] as const)));
}

test('an application is written from nothing in two windows by turns, drawn, saved, and the same when it is opened again', async () => {
  const path = join(folder, 'Coupling.kv');
  let saved: Record<string, string>;
  {
    await using program = await startProgram();
    await (await program.page('/landing')).getByRole('button', { name: 'New application' }).click();
    await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
    const first = await program.page(DOCUMENT);
    await first.getByRole('textbox', { name: 'Title', exact: true }).click();
    await first.page().keyboard.type('Self-sealing fluid coupling');
    await first.getByLabel('Docket number').fill('4102-0117');

    await program.menu(first, 'Terms', 'Import Terms');
    await first.getByRole('dialog').getByRole('textbox').fill(names.join('\n'));
    await first.getByRole('button', { name: 'Import terms' }).click();

    await program.menu(first, 'File', 'New Window');
    const windows = [first, await program.page(DOCUMENT, 1)];
    for (const [index, section] of sections.entries()) await typeInto(windows[index % 2]!, section, textOf(section));

    await first.getByRole('treeitem', { name: 'Claims', exact: true }).click();
    await first.getByRole('textbox', { name: 'Claim 1', exact: true }).click();
    await first.page().keyboard.type('A fluid coupling comprising a valve body and an annular seal.');
    for (let number = 2; number <= 12; number++) {
      await first.page().keyboard.press('Enter');
      await first.getByRole('textbox', { name: `Claim ${number}`, exact: true }).waitFor();
      await first.page().keyboard.type(`The fluid coupling of claim ${number - 1}, further comprising a ${names[number - 3] ?? 'cap'}.`);
    }

    await program.menu(first, 'Tools', 'Drawing Tool...');
    const drawings = await program.page(DRAWINGS);
    await drawings.getByRole('button', { name: 'Figure', exact: true }).click();
    await drawings.getByRole('button', { name: 'Rectangle', exact: true }).click();
    const sheet = (await drawings.locator('.joint-paper').boundingBox())!;
    for (let part = 0; part < 15; part++)
      await drawings.page().mouse.click(sheet.x + 80 + 130 * (part % 3), sheet.y + 60 + 90 * Math.floor(part / 3));

    await expect.poll(() => first.getByText('12 claims, 1 independent').count(), { timeout: 15_000 }).toBe(1);
    await expect.poll(() => first.getByRole('treeitem', { name: /^FIG. 1/ }).count(), { timeout: 15_000 }).toBeGreaterThan(0);
    saved = await saveAs(program, first, path);
    expect(await program.quit()).toBe(0);
  }

  const texts = Object.entries(saved).filter(([name]) => name.endsWith('.html'));
  const words = (html: string) => html.replaceAll(/<[^>]*>/g, '');
  for (const section of sections) expect(texts.some(([, html]) => words(html).includes(textOf(section)))).toBe(true);
  expect(texts.filter(([name]) => name.startsWith('claims/'))).toHaveLength(12);
  expect(JSON.parse(saved['parts/parts.json']!)).toMatchObject({ series: [{ parts: { length: 15 } }] });

  await using program = await startProgram({ args: [path] });
  const page = await program.page(DOCUMENT);
  await page.getByText('12 claims, 1 independent').waitFor();
  expect(await saveAs(program, page, join(folder, 'Copy.kv'))).toEqual(saved);
}, 240_000);
