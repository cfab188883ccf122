import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { unzipSync } from 'fflate';
import type { Frame } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import type { DemoServer } from '../../demo-server/demo-server.ts';
import { startProgram } from './program.ts';
import { goToClaims, pressNext } from './response-steps.ts';

async function findByNumber(page: Frame): Promise<void> {
  await page.getByLabel('Enter the application number').fill('17/412,386');
  await page.getByRole('button', { name: 'Search' }).click();
  await page.getByText('03/14/2024').waitFor();
}
/** They only add to a response. */
const sideServices = [
  'GET /statistics/*',
  'GET /patent-office/metadata',
  'GET /publications/cached',
  'POST /publications/*',
  'POST /responses/*',
];
const down = () => new Response(new ReadableStream({ start: (stream) => stream.error(new Error('Down')) }));

const ways: readonly (readonly [string, (page: Frame, server: DemoServer) => Promise<unknown>])[] = [
  ['found by its number', findByNumber],
  [
    'found while many services are down',
    async (page, server) => {
      for (const route of sideServices) server.answer(route, down);
      await findByNumber(page);
    },
  ],
  [
    'scanned',
    (page) =>
      page.locator('input[type=file]').setInputFiles({ name: 'scan.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF') }),
  ],
  [
    'chosen in the document service',
    async (page) => {
      await page.getByRole('button', { name: 'Select Nimbrel' }).click();
      await page.frameLocator('iframe').getByText('Non-Final Rejection.docx').click();
      await page.getByRole('button', { name: 'Remove File' }).waitFor();
    },
  ],
];

test.each(ways)(
  'an office action that was %s is answered in Word, and the response goes on after a restart',
  async (_, bring) => {
    await using program = await startProgram();
    await (await program.page('/landing')).getByRole('button', { name: 'US office action' }).click();
    const page = await program.page('/application/prosecution');
    await bring(page, program.server);
    await goToClaims(page);
    await page.getByRole('button', { name: 'Fetch Claims' }).click();
    await page.getByText('the poppet is hollow').waitFor();
    await pressNext(page);
    await page.getByText('being anticipated by').waitFor();
    await expect.poll(() => page.getByLabel('Examiner').inputValue()).toBe('TELLER, JORDAN A');
    await pressNext(page, 'Generate Response');
    await page.getByText('Preview: Response Shell').waitFor();

    await page.getByRole('button', { name: 'Response', exact: true }).click();
    await page.getByText('(Original)').first().waitFor();
    const path = join(program.userData, 'response.docx');
    await page.getByRole('button', { name: 'Export Response' }).click();
    await program.choose(path);
    const files = await vi.waitFor(() => unzipSync(readFileSync(path)), 10_000);
    const text = new TextDecoder().decode(files['word/document.xml']).replace(/<[^>]*>/g, '');
    expect(text).toContain(
      'Claims 1–3 were rejected under 35 U.S.C. § 102(a)(1) as allegedly anticipated by Alder et al. (US 2019/0123456 A1).',
    );
    expect(text).toContain('Ada N. Marsh');

    const document = join(program.userData, 'a.kvr');
    await program.menu(page, 'File', 'Save As...');
    await program.choose(document);
    await expect.poll(() => existsSync(document)).toBe(true);
    await program.menu(page, 'File', 'Close');
    const landing = await program.page('/landing');
    await landing.getByText('a.kvr').click();
    await (await program.page('/application/prosecution/package/editor/package')).getByText('Preview: Response Shell').waitFor();
  },
  120_000,
);

test('a response that the case management starts gets its office action and its claims from there', async () => {
  const launch = 'kelvo://prosecution?source=FoundationIP&MatterId=1&ActivityId=1&auth=secret';
  await using program = await startProgram({ args: [launch] });
  const page = await program.page('/application/prosecution/fip');
  await page.getByLabel('Non-Final Rejection (DOCX)').check();
  await page.getByRole('button', { name: 'Next', exact: true }).click();
  await page.getByLabel('Claims as filed (DOCX)').check();
  await page.getByRole('button', { name: 'Enter Response Flow' }).click();
  await page.getByText('Final/Non-Final - Style 1').waitFor();
  await expect.poll(() => page.getByText('17/412,386').count()).toBeGreaterThan(0);
  const asked = program.server.requests.find(({ route }) => route.endsWith('/matters/1'));
  expect(asked?.headers.get('Authorization')).toBe('secret');
});

test('an office action is answered by keys alone', async () => {
  await using program = await startProgram();
  /** Presses the key until the focus is on what has this name. */
  const reach = async (page: Frame, name: string, key = 'Tab') => {
    const read = () =>
      page.evaluate(() => {
        const element = document.activeElement as HTMLInputElement;
        return (element.ariaLabel ?? element.labels?.[0]?.textContent ?? element.textContent).replace(/\s+/g, ' ').trim();
      });
    for (let presses = 0; !(await read()).startsWith(name); presses++) {
      if (presses > 60) throw new Error(`${key} never reached "${name}", but "${(await read()).slice(0, 80)}"`);
      await page.page().keyboard.press(key);
    }
  };
  const press = async (page: Frame, name: string, key?: string) => {
    await reach(page, name, key);
    await page.page().keyboard.press('Enter');
  };
  await press(await program.page('/landing'), 'US office action');
  const page = await program.page('/application/prosecution');
  const { keyboard } = page.page();
  await page.getByLabel('Enter the application number').waitFor();
  await reach(page, 'Enter the application number');
  await keyboard.type('17/412,386');
  await keyboard.press('Enter');
  await page.getByText('03/14/2024').waitFor();
  await press(page, 'Next');
  await page.getByText('Final/Non-Final - Style 1').waitFor();
  await press(page, 'Next');
  await page.getByRole('dialog').waitFor();
  await reach(page, 'Select a Responding Attorney');
  await keyboard.type('Ada');
  await page.getByRole('option').waitFor();
  await keyboard.press('ArrowDown');
  await keyboard.press('Enter');
  await press(page, 'Next');
  await page.getByRole('button', { name: 'Fetch Claims' }).waitFor();
  await press(page, 'Fetch Claims');
  await page.getByText('the poppet is hollow').waitFor();
  await press(page, 'Next');
  await page.getByText('being anticipated by').waitFor();
  await reach(page, 'Add Document', 'F6'); // Tab stays in a text
  await press(page, 'Generate Response');
  await page.getByText('Preview: Response Shell').waitFor();

  await reach(page, 'Package');
  await press(page, 'Response', 'ArrowRight');
  await page.getByText('(Original)').first().waitFor();
  await reach(page, 'Introduction', 'F6');
  await press(page, '1 Original', 'ArrowDown');
  await reach(page, 'Claim 1', 'F6');
  await keyboard.type('Amended: ');
  await reach(page, '1 Currently amended', 'F6');
  await reach(page, '5 Original', 'ArrowDown');
  await keyboard.press('Delete');
  await page.getByText('Claim 5 is canceled. Claim 1 is currently amended. Claims 1–4 are pending.').waitFor();
  await reach(page, 'Sections', 'F6');
  await press(page, 'Export Response', 'ArrowRight');
  const path = join(program.userData, 'response.docx');
  await program.choose(path);
  const files = await vi.waitFor(() => unzipSync(readFileSync(path)), 10_000);
  const text = new TextDecoder().decode(files['word/document.xml']).replace(/<[^>]*>/g, '');
  expect(text).toMatch(/1\.\(Currently amended\) Amended: A fluid coupling.*5\.\(Canceled\) AMENDMENTS TO THE DRAWINGS/);
}, 120_000);
