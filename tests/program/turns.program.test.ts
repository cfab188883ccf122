/** Work that takes its time ends while the user writes in another window: neither may lose anything. */
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Frame } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { modelGateway } from '../../demo-server/services/model-gateway.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { startProgram, type Program } from './program.ts';

const WINDOWS = '/application/authoring/invention';
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="80" height="40"><rect width="80" height="40" fill="teal"/></svg>';

let folder: string;
beforeEach(async () => void (folder = await mkdtemp(join(tmpdir(), 'kelvo-turns-'))));
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 }));

async function save(program: Program, page: Frame, name: string): Promise<Record<string, string>> {
  const path = join(folder, name);
  await program.menu(page, 'File', 'Save As...');
  await program.choose(path);
  await expect.poll(() => statSync(path, { throwIfNoEntry: false })?.size ?? 0).toBeGreaterThan(0);
  const archive = await ZipArchive.open(readFileSync(path));
  return Object.fromEntries(await Promise.all(archive.entries.map(async (entry) => [entry.path, await entry.text()] as const)));
}

test('what is still at work when the user goes on in another window comes into the document, beside what is typed there', async () => {
  const picture = join(folder, 'picture.svg');
  writeFileSync(picture, PICTURE);
  let saved: Record<string, string>;
  const typed: string[] = [];
  {
    await using program = await startProgram();
    await (await program.page('/landing')).getByRole('button', { name: 'New application' }).click();
    await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
    const text = await program.page(`${WINDOWS}/document`);
    await program.menu(text, 'File', 'New Window');
    const other = await program.page(`${WINDOWS}/document`, 1);
    await program.menu(text, 'Tools', 'Terms Manager...');
    const tools = await program.page(`${WINDOWS}/tools`);
    await program.menu(text, 'Tools', 'Drawing Tool...');
    const drawings = await program.page(`${WINDOWS}/drawings`);

    /** The user goes on elsewhere as soon as the work has begun; `end` lets it end. */
    const meanwhile = async (work: string, end?: () => unknown) => {
      const words = `Typed during ${work}.`;
      const section = other.getByRole('textbox', { name: 'Technical Field', exact: true }).first();
      await section.click();
      await section.press('Control+a');
      await section.press('ArrowRight');
      await other.page().keyboard.type(words);
      await end?.();
      typed.push(words);
    };
    const claim = text.getByRole('textbox', { name: 'Claim 1', exact: true });
    const go = (page: string) => tools.locator('.zq-rail').getByRole('button', { name: page, exact: true }).click();

    await claim.click();
    await text.page().keyboard.type('A coupling comprising a valve');
    await program.menu(text, 'Specification', 'Insert', 'Image...');
    await meanwhile('the choice of a picture', () => program.choose(picture));
    await expect.poll(() => other.locator('.zq-claim img').count()).toBe(1);

    await program.menu(text, 'File', 'Merge Content...');
    await text.locator('dialog input[type=file]').setInputFiles(resolve('tavrelin/docx-library/fixtures/comments.docx'));
    await text.getByRole('button', { name: 'Merge', exact: true }).click();
    await meanwhile('a merge');
    await other.getByText('improvements to the commenting scenario').first().waitFor();

    await program.menu(text, 'Terms', 'Import Terms');
    const names = Array.from({ length: 200 }, (_, index) => `lever ${String.fromCharCode(97 + (index % 26))}${index}`);
    await text.getByRole('dialog').getByRole('textbox').fill(names.join('\n'));
    await text.getByRole('button', { name: 'Import terms' }).click();
    await meanwhile('an import of terms');

    await go('Sequences');
    await program.menu(tools, 'Sequences', 'Import Sequences...');
    const buffer = Buffer.from(Array.from({ length: 100 }, (_, index) => `>Protein ${index}\nMYRMQLLSCI\n`).join(''));
    await tools.locator('input[type=file]').setInputFiles({ name: 'many.faa', mimeType: 'text/plain', buffer });
    await tools.getByRole('button', { name: 'Import sequences' }).click();
    await meanwhile('an import of sequences');

    await go('Terms');
    await tools.getByRole('button', { name: 'Add', exact: true }).click();
    await tools.getByRole('dialog').getByRole('textbox').first().and(tools.locator(':focus')).waitFor();
    await tools.page().keyboard.type('seat');
    await tools.page().keyboard.press('Enter');
    await tools.locator('[data-button-dropdown]').click();
    await tools.getByRole('menuitemcheckbox', { name: 'OpenAI' }).click();
    await tools.getByRole('button', { name: 'Define Term OpenAI' }).click();
    const [route, reply] = Object.entries(modelGateway.answers)[0]!;
    const answer = Promise.withResolvers<typeof reply>();
    program.server.answer(route, () => answer.promise);
    await tools.getByRole('dialog').getByRole('button', { name: 'Send' }).click();
    await meanwhile('the answer of a model', () => answer.resolve(reply));
    await tools.getByRole('textbox', { name: 'Definition of seat' }).getByText('something that the model').waitFor();

    await drawings.getByRole('button', { name: 'Figure', exact: true }).click();
    await drawings.locator('.joint-paper').waitFor();
    await drawings.getByRole('button', { name: 'Insert', exact: true }).click();
    await drawings.getByText('Add Picture...').click();
    await meanwhile('the choice of a drawn picture', () => program.choose(picture));
    await expect.poll(() => drawings.locator('.zq-sheet .joint-element').count()).toBe(2); // the figure's label and the picture

    for (const words of typed) await other.getByText(words).waitFor();
    saved = await save(program, other, 'Coupling.kv');
    expect(await program.quit()).toBe(0);
  }
  const content = Object.values(saved).join('\n');
  for (const words of typed) expect(content).toContain(words);
  expect(Object.keys(saved).filter((name) => name.startsWith('term/') && !name.endsWith('metadata.json'))).toHaveLength(201);

  await using program = await startProgram({ args: [join(folder, 'Coupling.kv')] });
  expect(await save(program, await program.page(`${WINDOWS}/document`), 'Copy.kv')).toEqual(saved);
}, 240_000);
