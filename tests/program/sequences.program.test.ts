import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

const WINDOWS = '/application/authoring/invention';

test('sequences are imported, moved and exported in the tools window, and the claims follow their numbers', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
  const document = await program.page(`${WINDOWS}/document`);
  await program.menu(document, 'Tools', 'Sequences Manager...');
  const tools = await program.page(`${WINDOWS}/tools/sequences`);
  await program.menu(tools, 'Sequences', 'Import Sequences...');
  const buffer = Buffer.from('>IL-2 <img src=x>\nMYRMQLLSCI\nALSLALVTNS\n>TNF\nMSTESMIRDV\n');
  await tools.locator('input[type=file]').setInputFiles({ name: 'two.faa', mimeType: 'text/plain', buffer });
  await tools.getByRole('button', { name: 'Import sequences' }).click();
  const rows = tools.getByRole('treeitem');
  await expect.poll(() => rows.allInnerTexts()).toEqual(['1 - IL-2 <img src=x>', '2 - TNF']);

  await document.getByRole('treeitem', { name: 'Claims', exact: true }).click();
  await document.getByRole('button', { name: 'New Claim' }).click();
  const claim = document.getByRole('textbox', { name: 'Claim 1' });
  await claim.click();
  await expect
    .poll(async () => {
      await document.page().keyboard.press('Control+A');
      await document.page().keyboard.type('A protein of SEQ ID NO: 2, dried.');
      return claim.locator('[data-type="sequence"]').allInnerTexts();
    })
    .toEqual(['SEQ ID NO: 2']); // once the window has taken them over

  await rows.last().click();
  await rows.last().press('Alt+ArrowUp');
  await expect.poll(() => rows.allInnerTexts()).toEqual(['1 - TNF', '2 - IL-2 <img src=x>']);
  await expect.poll(() => claim.innerText()).toContain('A protein of SEQ ID NO: 1');

  await program.menu(tools, 'Sequences', 'Export to ST.26...');
  await tools.getByText('Without an organism: SEQ ID NO: 1–2').waitFor();
  await tools.getByRole('button', { name: 'Export', exact: true }).click();
  const path = join(program.userData, 'listing.xml');
  await program.choose(path);
  await expect.poll(() => existsSync(path) && readFileSync(path, 'utf8')).toMatch(/<INSDSeq_sequence>MSTESMIRDV<.*MYRMQLLSCIALSLALVTNS</);
}, 90_000);
