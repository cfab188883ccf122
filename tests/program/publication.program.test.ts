import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

test.each(['US 2024/0123456 A1', 'EP 23 999 101.9'])('the published application %s becomes a document', async (number) => {
  await using program = await startProgram();
  await (await program.page('/landing')).getByRole('button', { name: 'A published application' }).click();
  const window = await program.page('/import-application');
  await window.getByLabel('Publication number').fill(number);
  await window.getByText('Self-Sealing Fluid Coupling').waitFor();
  await window.getByRole('button', { name: 'Import Publication' }).click();
  const page = await program.page('/application/authoring/invention/document');
  await page.getByText('Figures loaded successfully.').waitFor();
  await expect.poll(() => page.locator('.zq-claim').allInnerTexts()).toHaveLength(3);
  const listed = (await page.getByRole('treeitem').allInnerTexts()).map((name) => name.toLowerCase());
  expect(new Set(listed).size).toBe(listed.length); // nothing is listed twice
  expect(program.server.requests.map(({ route }) => route)).toContain('POST /ai/ocr/start');
});
