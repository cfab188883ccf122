import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

const ROOT = '/application/authoring/invention';

test('what is set, replaced or found in the tools window shows at once in the document window beside it', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.getByRole('button', { name: 'New application' }).click();
  await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
  const page = await program.page(`${ROOT}/document`);
  const { keyboard } = page.page();
  const lastClaim = async () => (await page.locator('.zq-claim').last().innerText()).replaceAll(/[\s\u2060]+/g, ' ').trim();

  await page.getByRole('textbox', { name: 'Claim 1' }).click();
  const claims = [
    'A method of closing a valve.',
    'The method of claim 1, wherein the lever is hot.',
    'The method of claim 1 or 2, wherein the valve is old.',
  ];
  for (const [index, claim] of claims.entries()) {
    if (index) await keyboard.press('Enter');
    await page
      .getByRole('textbox', { name: `Claim ${index + 1}` })
      .and(page.locator(':focus'))
      .waitFor();
    await keyboard.type(claim);
  }
  await page.getByRole('textbox', { name: 'Claim 1' }).click(); // references are made when the caret leaves a claim

  await program.menu(page, 'Specification', 'Generate from Selected Claims', 'Define Claim Template...');
  const tools = await program.page(`${ROOT}/tools/settings/claims`);
  await tools.getByLabel('Contiguous Two Parents', { exact: true }).selectOption({ label: 'either claim 1 or 2' });
  await expect.poll(lastClaim).toBe('3. The method of either claim 1 or 2, wherein the valve is old.');

  await tools.getByRole('button', { name: 'Document Styles' }).click();
  const textWidth = async () => (await page.getByRole('textbox', { name: 'Description' }).boundingBox())!.width;
  const before = await textWidth();
  await tools.getByText('Wide margin for notes').click();
  await expect.poll(textWidth).toBeLessThan(before);

  await tools.getByRole('button', { name: 'Claim tree' }).click();
  await tools.getByText('3 claims, 1 independent').waitFor();
  await tools.getByRole('button', { name: 'Search' }).click();
  await tools.getByLabel('Find').fill('old');
  await tools.getByText('wherein the valve is').click();
  await expect.poll(() => page.evaluate(() => getSelection()!.toString())).toBe('old');
  await tools.getByLabel('Replace with').fill('open');
  await tools.getByRole('button', { name: 'Replace 1 selected' }).click();
  await expect.poll(lastClaim).toBe('3. The method of either claim 1 or 2, wherein the valve is open.');
  await tools.getByText('Undo', { exact: true }).click();
  await expect.poll(lastClaim).toBe('3. The method of either claim 1 or 2, wherein the valve is old.');

  // the search is still there after a look at another page
  await tools.getByRole('button', { name: 'Claim tree' }).click();
  await tools.getByRole('button', { name: 'Search' }).click();
  await tools.getByText('Replace 1 selected').waitFor();

  await program.menu(page, 'Tools', 'Proofreading Overview...');
  await tools.getByRole('button', { name: 'Review File' }).click();
  await tools.getByRole('button', { name: 'Claim 2 ¶1' }).first().click();
  await expect.poll(() => page.evaluate(() => getSelection()!.toString())).toBe('lever');
  await tools.getByRole('button', { name: 'Add comment' }).first().click();
  await page.getByText('has no introductions').waitFor();

  await page.page().emulateMedia({ colorScheme: null }); // else the test's driver decides
  const isDark = () => page.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches);
  await tools.getByRole('button', { name: 'Settings' }).click();
  await tools.getByRole('button', { name: 'Preferences', exact: true }).click();
  for (const look of ['Dark', 'Light']) {
    await tools.getByText(look, { exact: true }).click();
    await expect.poll(isDark).toBe(look === 'Dark');
  }
});
