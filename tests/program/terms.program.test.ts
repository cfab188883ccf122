import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

const WINDOWS = '/application/authoring/invention';

test('a term of the claims is defined and renamed in the tools window, and the document follows', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
  const document = await program.page(`${WINDOWS}/document`);
  const { keyboard } = document.page();
  await document.getByRole('treeitem', { name: 'Claims', exact: true }).click();
  await document.getByRole('button', { name: 'New Claim' }).click();
  const claim = document.getByRole('textbox', { name: 'Claim 1' });
  await claim.click();
  await keyboard.type('A coupling comprising a valve and an annular seal');
  for (let letters = 'annular seal'.length; letters; letters--) await keyboard.press('Shift+ArrowLeft');
  await program.menu(document, 'Terms', 'Convert to Term');
  await program.menu(document, 'Tools', 'Terms Manager...');

  const tools = await program.page(`${WINDOWS}/tools/terms`);
  await tools.getByText('annular seal').first().click();
  await tools.getByRole('button', { name: 'Edit term' }).click();
  const name = tools.getByRole('dialog').getByRole('textbox').first();
  await name.fill('gasket');
  await tools.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => claim.innerText()).toContain('a valve and a gasket');

  // a new term is defined at once, without a click
  await tools.getByRole('button', { name: 'Add', exact: true }).click();
  await name.and(tools.locator(':focus')).waitFor();
  await tools.page().keyboard.type('spring');
  await tools.page().keyboard.press('Enter');
  const definition = tools.getByRole('textbox', { name: 'Definition of spring' });
  await definition.and(tools.locator('.ck-focused')).waitFor();
  await tools.page().keyboard.type('an elastic part.');
  await expect.poll(() => definition.innerText()).toBe('"Spring" refers to an elastic part.');

  await program.menu(tools, 'Tools', 'Search and Replace...');
  await tools.getByLabel('Find').fill('valve');
  await expect.poll(() => tools.getByText('1 match in 1 section').count()).toBe(1);
  await tools.getByLabel('Find').fill('elastic');
  await tools.getByRole('heading', { name: 'Definitions' }).waitFor();

  await tools.getByRole('button', { name: 'Terms', exact: true }).click();
  await tools.getByText('gasket', { exact: true }).first().click();
  await tools.locator('.zq-entry[aria-current]').getByRole('button', { name: 'Show uses' }).click();
  await tools.getByText('1 match in 1 section').waitFor();
}, 90_000);
