import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { officeFile } from '../../demo-server/office-file.ts';
import { startProgram } from './program.ts';

const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const texts = ['DETAILED DESCRIPTION', 'The arm turns.', 'CLAIMS', '1. A bracket comprising an arm, wherein the lever turns the arm.'];

function wordFile(): Uint8Array {
  const path = 'word/document.xml';
  const body = texts.map((text) => `<w:p><w:pPr><w:pStyle w:val="House"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`).join('');
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml';
  return officeFile(path, { [path]: type }, { [path]: `<w:document xmlns:w="${WORD}"><w:body>${body}</w:body></w:document>` });
}

const savedText = (path: string): string =>
  Object.entries(unzipSync(readFileSync(path)))
    .filter(([name]) => name.startsWith('spec/'))
    .map(([, bytes]) => new TextDecoder().decode(bytes))
    .join('');

test('a Word file is reviewed, comes back with the comments in it, and goes on as an application', async () => {
  await using program = await startProgram();
  await (await program.page('/landing')).getByRole('button', { name: 'Review a document' }).click();
  const start = await program.page('/application/review/new-document');
  const file = join(program.userData, 'bracket.docx');
  writeFileSync(file, wordFile());
  const { x, y } = (await start.locator('.zq-drop').boundingBox())!;
  const client = await start.page().context().newCDPSession(start.page());
  const data = { items: [], files: [file], dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await client.send('Input.dispatchDragEvent', { type, x: x + 20, y: y + 20, data });
  await start.getByText('bracket.docx').waitFor();
  await start.getByRole('checkbox', { name: 'Acronyms' }).click();
  await start.getByRole('button', { name: 'Review File' }).click();

  const page = await program.page('/application/review/document');
  const tools = await program.page('/application/review/tools/overview');
  await tools.getByRole('button', { name: 'Claim 1 ¶1' }).first().click();
  expect(await tools.getByText('Acronyms').count()).toBe(0);
  await expect.poll(() => page.evaluate(() => getSelection()!.toString())).toBe('lever');
  await tools.getByRole('button', { name: 'Add comment' }).first().click();
  await page.getByText('has no introductions').waitFor();

  // what is ignored stays so when the text changes, and a closed tools window comes back
  await tools.getByRole('button', { name: 'Ignore', exact: true }).first().click();
  await tools.getByText('has no introductions').waitFor({ state: 'detached' });
  const review = join(program.userData, 'bracket.kvx');
  await program.menu(page, 'File', 'Save');
  await program.choose(review);
  await expect.poll(() => existsSync(review)).toBe(true);
  await page.getByText('The arm turns.').click();
  await page.page().keyboard.type('Seldom.');
  await program.menu(page, 'File', 'Save');
  await expect.poll(() => savedText(review)).toContain('Seldom.');
  await program.menu(tools, 'View', 'Ignored, Accepted, and Current Issues');
  await tools.locator('tr.is-ignored').getByRole('button', { name: 'Claim 1 ¶1' }).click();
  await expect.poll(() => page.evaluate(() => getSelection()!.toString())).toBe('lever');
  await program.screenshot(tools, 'ignored');
  await tools.page().close();
  await program.menu(page, 'Tools', 'Proofreading Overview...');
  await program.page('/application/review/tools/overview');

  await page.getByRole('button', { name: 'Export to Word' }).click();
  const path = join(program.userData, 'reviewed.docx');
  await program.choose(path);
  const read = (name: string) => new TextDecoder().decode(unzipSync(readFileSync(path))[name]);
  await expect.poll(() => read('word/comments.xml')).toContain('has no introductions');
  const xml = read('word/document.xml');
  expect(xml).toContain('House'); // it is the very file
  expect(xml.replaceAll(/<w:ins .*?<\/w:ins>|<[^>]*>/g, '').trim()).toBe(texts.join(''));
  expect(xml).toMatch(/<w:commentRangeStart[^>]*>(?:<(?!w:comment)[^>]*>)*lever</);

  await page.getByRole('button', { name: 'Open as Preparation File' }).click();
  const application = await program.page('/application/authoring/invention/document');
  await application.getByRole('textbox', { name: 'Claim 1' }).waitFor();
  await application.getByRole('button', { name: 'Bold' }).waitFor(); // it is no review any more
}, 120_000);
