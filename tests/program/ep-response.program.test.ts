import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import type { Locator } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { couplingPdf } from '../../demo-server/coupling.ts';
import { claimsFile } from '../../demo-server/office-action.ts';
import { startProgram } from './program.ts';

test('a European office action is answered by letter and claims, and the response goes on after it was closed', async () => {
  await using program = await startProgram();
  await (await program.page('/landing')).getByRole('button', { name: 'EP office action' }).click();
  const page = await program.page('/application/ep-prosecution');
  const next = (name = 'Next') => page.getByRole('button', { name, exact: true }).last().click();
  const drop = (name: string, mimeType: string, buffer: Uint8Array) =>
    page.locator('input[type=file]').setInputFiles({ name, mimeType, buffer: Buffer.from(buffer) });
  await drop('letter.pdf', 'application/pdf', couplingPdf());
  await page.getByText('14.10.2026').waitFor();
  await next('Confirm');
  await drop('claims.docx', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', claimsFile());
  await page.getByText('the poppet is hollow').waitFor();
  await next();
  await page.getByText('is not new within the meaning of').first().waitFor();
  await next('Generate Package');
  await page.getByText('Cited Documents (clean)').waitFor({ timeout: 30_000 });

  await page.getByRole('button', { name: 'Response', exact: true }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByText('Respectfully submitted,').waitFor();
  const path = join(program.userData, 'response.zip');
  await page.getByRole('button', { name: 'Export Response' }).click();
  await page.getByRole('button', { name: 'Export', exact: true }).click();
  await program.choose(path);
  expect(Object.keys(await vi.waitFor(() => unzipSync(readFileSync(path)), 10_000))).toEqual([
    'EP23999101.1 2026-10-14 OA response.pdf',
    'EP23999101.1 2026-10-14 OA claims with annotations.pdf',
    'EP23999101.1 2026-10-14 OA claims without annotations.pdf',
  ]);

  const document = join(program.userData, 'a.kvr');
  await program.menu(page, 'File', 'Save As...');
  await program.choose(document);
  await expect.poll(() => existsSync(document)).toBe(true);
  await program.menu(page, 'File', 'Close');
  await (await program.page('/landing')).getByText('a.kvr').click();
  await (await program.page('/application/ep-prosecution/response-builder/files')).getByText('Cited Documents (clean)').waitFor();
}, 120_000);

/** Presses a key until the control has the focus. */
async function reach(control: Locator, key = 'Tab'): Promise<void> {
  await expect.poll(() => control.isEnabled(), { timeout: 30_000 }).toBe(true);
  for (let steps = 0; !(await control.evaluate((element) => element === element.ownerDocument.activeElement)); steps++) {
    if (steps === 50) throw new Error(`${key} does not lead to ${String(control)}`);
    await control.page().keyboard.press(key);
  }
}

test('a European office action is found by its number and answered by keys alone', async () => {
  await using program = await startProgram();
  const open = (await program.page('/landing')).getByRole('button', { name: 'EP office action' });
  await reach(open);
  await open.page().keyboard.press('Enter');
  const page = await program.page('/application/ep-prosecution');
  const { keyboard } = page.page();
  const press = async (name: string, key?: string) => {
    await reach(page.getByRole('button', { name, exact: true }), key);
    await keyboard.press('Enter');
  };
  await reach(page.getByLabel('European application number'));
  await keyboard.type('23 999 101.1');
  await keyboard.press('Enter');
  await press('Confirm');
  await press('Load from Register');
  await page.getByText('wherein the annular seal is elastic').waitFor();
  await press('Next');
  await reach(page.getByRole('textbox', { name: 'Office action' }));
  await keyboard.press('F6'); // Tab stays in a text
  await press('Generate Package');
  await reach(page.getByRole('button', { name: 'Files', exact: true }));
  await press('Response', 'ArrowRight');
  await press('OK');
  await reach(page.getByRole('treeitem', { name: 'Preamble' }), 'F6');
  await keyboard.press('Enter');
  await expect.poll(() => page.evaluate(() => document.activeElement!.ariaLabel)).toBe('Preamble');
  await keyboard.press('Control+End');
  await expect.poll(() => page.evaluate(() => document.activeElement!.ariaLabel)).toBe('Claim 3');
  await keyboard.type(' of steel');
  await reach(page.getByRole('button', { name: 'Sections', exact: true }), 'F6');
  await press('Export Response', 'End');
  await press('Export');
  const path = join(program.userData, 'response.zip');
  await program.choose(path);
  expect(Object.keys(await vi.waitFor(() => unzipSync(readFileSync(path)), 10_000))).toHaveLength(3);
}, 120_000);
