/** One invention from a Word draft to its second office action, as its attorney has it on the screen. */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import type { Frame } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { coupling, couplingPdf } from '../../demo-server/coupling.ts';
import { claimsFile } from '../../demo-server/office-action.ts';
import { escapeXml, officeFile } from '../../demo-server/office-file.ts';
import { startProgram, type Program } from './program.ts';
import { goToClaims, pressNext } from './response-steps.ts';

const AUTHORING = '/application/authoring/invention';
const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const MAIN_PART = 'word/document.xml';
const WORD_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

function draft(): Uint8Array {
  const claims = coupling.claims.flatMap(([first, ...clauses], index) => [`${index + 1}. ${first}`, ...clauses]);
  const texts = [coupling.title, ...coupling.description.flat(), 'CLAIMS', ...claims, 'ABSTRACT', coupling.abstract];
  const body = texts.map((text) => `<w:p><w:r><w:t>${escapeXml(text)}</w:t></w:r></w:p>`).join('');
  return officeFile(
    MAIN_PART,
    { [MAIN_PART]: `${WORD_TYPE}.main+xml` },
    { [MAIN_PART]: `<w:document xmlns:w="${WORD}"><w:body>${body}</w:body></w:document>` },
  );
}

/** The partner adds a claim behind the last one, with changes tracked. */
function withNewClaim(file: Uint8Array, claim: string): Uint8Array {
  const files = unzipSync(file);
  const change = 'w:id="9001" w:author="Paula Partner" w:date="2027-01-02T10:00:00Z"';
  const added = `<w:ins ${change}><w:r><w:t>${claim}</w:t></w:r></w:ins>`;
  const xml = strFromU8(files[MAIN_PART]!);
  const paragraphs = xml.match(/<w:p[ >].*?<\/w:p>/gs)!;
  const about = (words: string) => paragraphs.findLast((paragraph) => paragraph.replaceAll(/<[^>]*>/g, '').includes(words))!;
  const properties = /<w:pPr>.*?<\/w:pPr>/s.exec(about('is elastic'))![0];
  const last = about('by a spring');
  const marked = properties.replace(/<w:rPr>.*?<\/w:rPr>|(?=<\/w:pPr>)/s, `<w:rPr><w:ins ${change}/></w:rPr>`);
  files[MAIN_PART] = strToU8(xml.replace(last, `${last}<w:p>${marked}${added}</w:p>`));
  return zipSync(files);
}

async function save(program: Program, page: Frame, path: string): Promise<void> {
  await program.menu(page, 'File', 'Save As...');
  await program.choose(path);
  await expect.poll(() => page.page().title()).not.toContain('*');
}

const textOf = async (page: Frame, name: string) =>
  (await page.getByRole('textbox', { name, exact: true }).innerText()).replaceAll(/[\s\u2060]+/g, ' ').trim();

test('an application is drafted, merged, filed, defended twice and drawn on by the next one', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  const folder = join(program.userData, 'work');
  const path = (name: string) => join(folder, name);
  mkdirSync(folder);
  writeFileSync(path('Draft.docx'), draft());

  // the draft
  await landing.getByRole('button', { name: 'Open...' }).click();
  await program.choose(path('Draft.docx'));
  await landing.getByRole('button', { name: 'Continue' }).click();
  const text = await program.page(`${AUTHORING}/document`);
  await text.getByText('3 claims, 2 independent').waitFor();
  await text.getByRole('textbox', { name: 'Claim 2', exact: true }).click();
  const { keyboard } = text.page();
  await keyboard.press('End');
  await keyboard.press('Enter');
  await text.getByRole('textbox', { name: 'Claim 3', exact: true }).and(text.locator(':focus')).waitFor();
  await keyboard.type('The fluid coupling of claim 2, wherein the lever is hollow.');
  await text.getByText('4 claims, 2 independent').waitFor();

  await program.menu(text, 'Tools', 'Proofreading Overview...');
  const tools = await program.page(`${AUTHORING}/tools/overview`);
  await tools.getByRole('button', { name: 'Review File' }).click();
  await tools.getByRole('button', { name: 'Claim 3 ¶1' }).first().click();
  await expect.poll(() => text.evaluate(() => getSelection()!.toString())).toBe('lever');
  await keyboard.type('poppet');
  await expect.poll(() => textOf(text, 'Claim 3')).toBe('The fluid coupling of claim 2, wherein the poppet is hollow.');

  await tools.getByRole('button', { name: 'Terms', exact: true }).click();
  await tools.getByText('annular seal', { exact: true }).first().click();
  await tools.getByRole('textbox', { name: 'Definition of annular seal' }).click();
  await tools.page().keyboard.type('a ring that holds back the fluid.');

  // to the partner and back
  await program.menu(text, 'File', 'Export...');
  const dialog = text.getByRole('dialog');
  await dialog.getByRole('button', { name: 'Export', exact: true }).click();
  await program.choose(path('To file.zip'));
  await dialog.getByRole('button', { name: 'OK' }).click();
  const filed = unzipSync(readFileSync(path('To file.zip')));
  const [word, figures] = Object.keys(filed).sort().reverse();
  expect([word, figures]).toEqual([`${coupling.title} - Specification-Clean.docx`, `${coupling.title} - Figures.pdf`]);
  writeFileSync(path('Partner.docx'), withNewClaim(filed[word!]!, '5. The method of claim 4, wherein the hose is hot.'));
  await program.menu(text, 'File', 'Merge Content...');
  await text.locator('dialog input[type=file]').setInputFiles(path('Partner.docx'));
  await text.getByRole('button', { name: 'Merge', exact: true }).click();
  await text.getByText('5 claims, 2 independent').waitFor();
  await save(program, text, path('Coupling.kv'));
  const written = await textOf(text, 'Claim 5');
  expect(written).toContain('wherein the hose is hot.');
  await program.menu(text, 'File', 'Close');

  // the first office action: claim 1 is amended
  await startResponse(program, (claims) => claims.getByRole('button', { name: 'Fetch Claims' }).click());
  const response = await program.page('/application/prosecution/package/editor/response-builder');
  const first = response.getByRole('textbox', { name: 'Claim 1', exact: true });
  await first.click();
  for (const key of ['Control+ArrowDown', 'ArrowLeft']) await response.page().keyboard.press(key);
  await response.page().keyboard.type(' by more than a millimeter');
  await response.getByText('Currently Amended').first().waitFor();
  await response.getByRole('button', { name: 'Export Response' }).click();
  await program.choose(path('Response.docx'));
  await vi.waitFor(() => unzipSync(readFileSync(path('Response.docx'))), 10_000);
  await save(program, response, path('Response.kvr'));
  await program.menu(response, 'File', 'Close');

  // the second one begins with what was filed
  await startResponse(program, (claims) => claims.locator('input[type=file]').setInputFiles(path('Response.docx')));
  const second = await program.page('/application/prosecution/package/editor/response-builder');
  await expect.poll(() => textOf(second, 'Claim 1')).toContain('is worn by more than a millimeter.');
  await save(program, second, path('Second response.kvr'));
  await program.menu(second, 'File', 'Close');

  // the European Patent Office
  await landing.getByRole('button', { name: 'EP office action' }).click();
  const letter = await program.page('/application/ep-prosecution');
  const files = letter.locator('input[type=file]');
  await files.setInputFiles({ name: 'letter.pdf', mimeType: 'application/pdf', buffer: Buffer.from(couplingPdf()) });
  await letter.getByText('14.10.2026').waitFor();
  await letter.getByRole('button', { name: 'Confirm', exact: true }).click();
  await files.setInputFiles({ name: 'claims.docx', mimeType: WORD_TYPE, buffer: Buffer.from(claimsFile()) });
  await letter.getByText('the poppet is hollow').waitFor();
  await letter.getByRole('button', { name: 'Next', exact: true }).last().click();
  await letter.getByRole('button', { name: 'Generate Package', exact: true }).click();
  await letter.getByText('Cited Documents (clean)').waitFor();
  await save(program, letter, path('Letter.kvr'));
  await program.menu(letter, 'File', 'Close');

  // the next application takes what the first one has
  await landing.getByRole('button', { name: 'New application' }).click();
  await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
  const next = await program.page(`${AUTHORING}/document`);
  await program.menu(next, 'Tools', 'Drafting Library...');
  const library = await program.page(`${AUTHORING}/tools/drafting-library`);
  await library.getByRole('button', { name: 'Add Sources' }).click();
  await library.getByRole('button', { name: 'Select Folders' }).click();
  await program.choose(folder);
  await library.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await library.getByRole('tab', { name: 'Terms' }).click();
  await library.getByRole('button', { name: 'Insert annular seal' }).click();
  await library.getByText('"annular seal" was added.').waitFor();
  await library.getByRole('tab', { name: 'Figures' }).click();
  await library.getByRole('button', { name: 'FIG. 0' }).first().click();
  await library.getByText('1 Figure(s) added.').waitFor();
  await save(program, next, path('Next.kv'));
  await program.menu(next, 'File', 'Close');

  // all of it is there the next time
  await landing.getByText('Coupling.kv').click();
  const again = await program.page(`${AUTHORING}/document`);
  await again.getByText('5 claims, 2 independent').waitFor();
  expect(await textOf(again, 'Claim 5')).toBe(written);
}, 300_000);

/** Up to the written response; `bringClaims` on the page that asks for them. */
async function startResponse(program: Program, bringClaims: (page: Frame) => Promise<void>): Promise<void> {
  await (await program.page('/landing')).getByRole('button', { name: 'US office action' }).click();
  const page = await program.page('/application/prosecution');
  await page.getByLabel('Enter the application number').fill('17/412,386');
  await page.getByRole('button', { name: 'Search' }).click();
  await page.getByText('03/14/2024').waitFor();
  await goToClaims(page);
  await bringClaims(page);
  await page.getByText('the poppet is hollow').waitFor();
  await pressNext(page);
  await page.getByText('being anticipated by').waitFor();
  await pressNext(page, 'Generate Response');
  await page.getByText('Preview: Response Shell').waitFor();
  await page.getByRole('button', { name: 'Response', exact: true }).click();
}
