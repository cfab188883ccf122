import { expect, test } from 'vitest';
import { textRecognition } from '../../demo-server/services/text-recognition.ts';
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

test('drawings that are read while the user draws in another window come into the document', async () => {
  await using program = await startProgram();
  const [route, text] = Object.entries(textRecognition.answers).at(-1)!;
  const recognised = Promise.withResolvers<typeof text>();
  program.server.answer(route, () => recognised.promise);
  await (await program.page('/landing')).getByRole('button', { name: 'A published application' }).click();
  const window = await program.page('/import-application');
  await window.getByLabel('Publication number').fill('US 2024/0123456 A1');
  await window.getByText('Self-Sealing Fluid Coupling').waitFor();
  await window.getByRole('button', { name: 'Import Publication' }).click();
  const page = await program.page('/application/authoring/invention/document');
  await page.getByText('Finishing loading figure data...').waitFor();

  await program.menu(page, 'Tools', 'Drawing Tool...');
  const drawings = await program.page('/application/authoring/invention/drawings');
  await drawings.getByRole('button', { name: 'Figure', exact: true }).click();
  await drawings.locator('.joint-paper').waitFor();
  recognised.resolve(text);
  await page.getByText('Figures loaded successfully.').waitFor();
  await drawings.getByRole('button', { name: 'Rectangle', exact: true }).click();
  const sheet = (await drawings.locator('.joint-paper').boundingBox())!;
  await drawings.page().mouse.click(sheet.x + 150, sheet.y + 250);
  const shapes = () => drawings.locator('.zq-sheet .joint-element').count();
  await expect.poll(shapes).toBe(8); // picture, label and five numbers of the first sheet, and the rectangle
  await new Promise((written) => setTimeout(written, 5000));
  expect(await shapes()).toBe(8);
}, 90_000);
