import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

test('an application leaves the program as Word files and drawings, all in one zip', async () => {
  await using program = await startProgram();
  await (await program.page('/landing')).getByRole('button', { name: 'A published application' }).click();
  const window = await program.page('/import-application');
  await window.getByLabel('Publication number').fill('US 2024/0123456 A1');
  await window.getByText('Self-Sealing Fluid Coupling').waitFor();
  await window.getByRole('button', { name: 'Import Publication' }).click();
  const page = await program.page('/application/authoring/invention/document');
  await page.getByText('Figures loaded successfully.').waitFor();

  await program.menu(page, 'File', 'Export...');
  const dialog = page.getByRole('dialog');
  for (const form of ['Claims', 'SVG', 'VSDX']) await dialog.getByText(form, { exact: true }).click();
  await dialog.getByRole('button', { name: 'Export', exact: true }).click();
  const path = join(program.userData, 'export.zip');
  await program.choose(path);
  await dialog.getByText("'export.zip' was saved, containing:").waitFor();
  expect(existsSync(path)).toBe(true);
  const files = unzipSync(readFileSync(path));
  const name = 'Self-Sealing Fluid Coupling - ';
  expect(Object.keys(files).map((file) => file.replace(name, ''))).toEqual([
    'Specification-Clean.docx',
    'Claims-Clean.docx',
    'Figures.pdf',
    'Figures/1.svg',
    'Figures/2.svg',
    'Figures.vsdx',
  ]);
  const claims = new TextDecoder().decode(unzipSync(files[`${name}Claims-Clean.docx`]!)['word/document.xml']).replace(/<[^>]*>/g, '');
  expect(claims).toContain('The fluid coupling of claim 1, wherein the annular seal is elastic.');
  expect(claims).not.toContain('BACKGROUND');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await page.getByText('Get the Font').waitFor(); // Visio needs it
}, 90_000);
