import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

const WINDOWS = '/application/authoring';

test('a structure drawn in its own window stands in a claim, brings its R-group, and is opened again by a double click', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
  const document = await program.page(`${WINDOWS}/invention/document`);
  await document.getByRole('treeitem', { name: 'Claims', exact: true }).click();
  await document.getByRole('button', { name: 'New Claim' }).click();
  const claim = document.getByRole('textbox', { name: 'Claim 1' });
  await claim.click();
  await document.page().keyboard.type('A compound of formula ');

  await program.menu(document, 'Tools', 'ChemDraw Tool...');
  const editor = await program.page(`${WINDOWS}/chemdraw-editor`);
  const drawing = editor.getByRole('application');
  const atoms = drawing.locator('circle');
  await editor.getByRole('button', { name: 'Benzene' }).click();
  await drawing.click();
  await expect.poll(() => atoms.count()).toBe(6);
  await editor.getByRole('button', { name: 'Single bond' }).click();
  await atoms.first().click();
  await expect.poll(() => atoms.count()).toBe(7);
  await editor.getByRole('button', { name: 'Atom R1' }).click();
  await atoms.last().click();
  await editor.getByLabel('Import r-groups').check();
  await editor.getByRole('button', { name: 'Insert all into Document' }).click();
  const picture = claim.locator('img[src^="blob:"]');
  await picture.waitFor();

  await editor.getByRole('button', { name: 'Erase' }).click();
  await atoms.last().click();
  await expect.poll(() => atoms.count()).toBe(6);
  await picture.dblclick();
  await expect.poll(() => atoms.count()).toBe(7);

  await program.menu(document, 'Tools', 'R-groups Manager...');
  const tools = await program.page(`${WINDOWS}/invention/tools/r-groups`);
  await tools.getByRole('treeitem', { name: 'R1' }).waitFor();
}, 90_000);
