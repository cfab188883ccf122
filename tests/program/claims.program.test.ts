import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

test('claims are written one after another, turned into claims of another category, deleted and brought back', async () => {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  await landing.getByRole('button', { name: 'New application' }).click();
  await (await program.page('/new-file')).getByRole('button', { name: 'New File from 01 - Kelvo Default.kv' }).click();
  const page = await program.page('/application/authoring/invention/document');
  const { keyboard } = page.page();
  const claims = async () => {
    const texts = await page.locator('.zq-claim').allInnerTexts();
    return texts.map((text) => text.replaceAll(/[\s\u2060]+/g, ' ').trim());
  };

  await page.getByRole('textbox', { name: 'Claim 1' }).click();
  for (const [index, clauses] of [
    ['A method comprising:', 'receiving a signal; and', 'closing a valve.'],
    ['The method of claim 1, further comprising sending a report.'],
    ['The method of any one of claims 1 to 2, wherein the signal is digital.'],
  ].entries()) {
    if (index) await keyboard.press('Enter');
    await page
      .getByRole('textbox', { name: `Claim ${index + 1}` })
      .and(page.locator(':focus'))
      .waitFor();
    for (const [place, clause] of clauses.entries()) {
      if (place) await keyboard.press('Enter');
      await keyboard.type(clause);
    }
  }
  await program.menu(page, 'Specification', 'New Dependent Claim', 'New Child Claim');
  await expect.poll(async () => (await claims())[3]).toBe('4. The method of claim 3,');
  await keyboard.type('wherein it is short.');

  await keyboard.press('Control+f');
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(false);
  await keyboard.type('short');
  await expect.poll(() => page.evaluate(() => [...(CSS.highlights.get('found-active') ?? [])].join())).toBe('short');
  await keyboard.press('Escape');
  await expect.poll(() => page.evaluate(() => document.hasFocus() && String(getSelection()))).toBe('short');
  await keyboard.type('binary');

  // a new comment leaves the page where it is
  const scrolled = () => page.locator('.zq-desk').evaluate((desk) => desk.scrollTop);
  await page.getByRole('textbox', { name: 'Claim 1' }).dblclick();
  const before = await scrolled();
  expect(before).toBeGreaterThan(0);
  await page.getByRole('button', { name: 'Add Comment', exact: true }).click();
  await page.getByPlaceholder('Comment').and(page.locator(':focus')).waitFor();
  expect(await scrolled()).toBe(before);
  await keyboard.type('Which one?');
  await keyboard.press('Enter');

  await page.getByRole('button', { name: 'Select claim 1', exact: true }).click();
  await page.getByRole('button', { name: 'Select claim 2', exact: true }).click({ modifiers: ['Shift'] });
  await program.menu(page, 'Specification', 'Generate from Selected Claims', 'CRM Claims');
  const all = [
    '1. A method comprising: receiving a signal; and closing a valve.',
    '2. The method of claim 1, further comprising sending a report.',
    '3. The method of any one of claims 1 to 2, wherein the signal is digital.',
    '4. The method of claim 3, wherein it is binary.',
    expect.stringMatching(/cause the computer to: receive a signal; and close a valve\.$/),
    expect.stringMatching(/medium of claim 5, wherein the instructions further cause the computer to send a report\.$/),
  ];
  await expect.poll(claims).toEqual(all);

  await page.getByRole('button', { name: 'Select claim 2', exact: true }).click();
  await program.menu(page, 'Specification', 'Delete Claims');
  await expect
    .poll(async () => (await claims()).slice(1, 3))
    .toEqual(['2. The method of claim 1, wherein the signal is digital.', '3. The method of claim 2, wherein it is binary.']);
  await page.getByText('Undo', { exact: true }).click();
  await expect.poll(claims).toEqual(all);

  // writing goes on behind what was pasted, and an undo there takes all of it back
  await page.getByRole('button', { name: 'Select claim 6', exact: true }).click();
  await program.menu(page, 'Specification', 'New Independent Claim');
  await page.getByRole('textbox', { name: 'Claim 7' }).and(page.locator(':focus')).waitFor();
  await page.evaluate(() => navigator.clipboard.writeText('1. A valve.\n2. The valve of claim 1, closed.'));
  await keyboard.press('Control+v');
  await page.getByRole('textbox', { name: 'Claim 8' }).and(page.locator(':focus')).waitFor();
  await keyboard.type(' Or open.');
  await expect.poll(async () => (await claims()).slice(6)).toEqual(['7. A valve.', '8. The valve of claim 7, closed. Or open.']);
  for (const count of [8, 7]) {
    await keyboard.press('Control+z');
    await expect.poll(async () => (await claims()).length).toBe(count);
  }

  await page.getByRole('textbox', { name: 'Claim 5', exact: true }).click();
  await page.getByRole('textbox', { name: 'Claim 6', exact: true }).click({ modifiers: ['Shift'] });
  await program.menu(page, 'Edit', 'Delete');
  await expect.poll(async () => (await claims()).length).toBe(5);
  await program.menu(page, 'Edit', 'Undo');
  await expect.poll(async () => (await claims()).slice(0, 6)).toEqual(all);
});
