import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { startProgram } from './program.ts';

const label = {
  id: 'f',
  type: 'qv.FigureLabelElement',
  shape: 'figureLabel',
  position: { x: 200, y: 600 },
  size: { width: 80, height: 20 },
};
const coupling = {
  'title.html': '<p>Self-sealing coupling</p>',
  'claims/index.json': { claims: [{ filename: 'a.html' }] },
  'claims/a.html': '<p>A coupling with a conductive ring.</p>',
  'term/metadata.json': { definitionTemplate: true },
  'term/t.json': { html: 'wear sensor', definition: '<p>It feels wear.</p>', plural: 'wear sensors', isCustomPlural: false },
  'drawings/index.json': { drawings: ['drawings/sheets/s.json'] },
  'drawings/sheets/s.json': { drawingData: { cells: [label], qvVersion: 14 }, figures: ['f'], migrations: {} },
  'parts/parts.json': { series: [{ id: 's', parts: [] }] },
};

test('an earlier application is found by its words, and gives its figure and its term to the open one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-library-'));
  const archive = new ZipArchive();
  for (const [path, content] of Object.entries(coupling))
    archive.file(path, typeof content === 'string' ? content : JSON.stringify(content));
  writeFileSync(join(folder, 'Coupling.kv'), await archive.generateAsync());

  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.getByRole('button', { name: 'The drafting library' }).click();
  const library = await program.page('/content-repository');
  await library.getByRole('button', { name: 'Add Sources' }).click();
  await library.getByRole('button', { name: 'Select Folders' }).click();
  await program.choose(folder);
  await library.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await library.getByRole('textbox', { name: 'Search the library' }).fill('"conductive ring"');
  await library.getByRole('button', { name: 'Claims (1)' }).click();
  await expect.poll(() => library.locator('mark').innerText()).toBe('conductive ring');

  await landing.getByRole('button', { name: 'New application' }).click();
  await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
  const text = await program.page('/application/authoring/invention/document');
  await program.menu(text, 'Tools', 'Drafting Library...');
  const tools = await program.page('/application/authoring/invention/tools/drafting-library');
  await tools.getByRole('tab', { name: 'Terms' }).click(); // the sources are those of the other window
  await tools.getByRole('button', { name: 'Insert wear sensor' }).click();
  await tools.getByText('"wear sensor" was added.').waitFor();
  await tools.getByRole('tab', { name: 'Figures' }).click();
  await tools.getByRole('button', { name: 'FIG. 0' }).click();
  await tools.getByText('1 Figure(s) added.').waitFor();
  await tools.getByRole('button', { name: 'FIG. 1' }).waitFor(); // the next one goes behind it
  await text.getByRole('tab', { name: 'Tags' }).click();
  await text.getByRole('tabpanel').getByText('wear sensor', { exact: true }).waitFor();
  rmSync(folder, { recursive: true });
});
