import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

test('the content of a Word file comes into the open document, comments included', async () => {
  await using program = await startProgram();
  await (await program.page('/landing')).evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
  const page = await program.page('/application/authoring/invention/document');
  await program.menu(page, 'File', 'Merge Content...');
  await page.locator('dialog input[type=file]').setInputFiles(resolve('tavrelin/docx-library/fixtures/comments.docx'));
  await page.getByRole('heading', { name: 'Merge "comments"' }).waitFor();
  await page.getByRole('button', { name: 'Merge', exact: true }).click();
  await page.getByText('improvements to the commenting scenario').first().waitFor();
  await expect.poll(() => page.getByRole('treeitem', { name: /\d+ comments/ }).count()).toBeGreaterThan(0);
}, 90_000);
