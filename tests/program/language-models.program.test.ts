import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startProgram } from './program.ts';

const WINDOWS = '/application/authoring/invention';
const standIn = resolve(import.meta.dirname, '../../shell/llm/testing/llama-server.ts');
let extras: string;
beforeEach(() => {
  extras = mkdtempSync(join(tmpdir(), 'kelvo-extras-'));
  const program = join(extras, 'llama-ubuntu/llama-server');
  mkdirSync(join(extras, 'llama-ubuntu'));
  writeFileSync(program, `#!/bin/sh\nexec "${process.execPath}" "${standIn}" "$@"\n`);
  chmodSync(program, 0o755);
});
afterEach(() => rmSync(extras, { recursive: true }));

test.runIf(process.platform === 'linux')(
  'a model defines a term; a cloud model only after the user has agreed',
  async () => {
    await using program = await startProgram({ env: { KELVO_EXTRAS: extras } });
    const model = new Uint8Array(5000);
    for (const method of ['HEAD', 'GET']) program.server.answer(`${method} /models/language-models/:file`, model);
    const landing = await program.page('/landing');
    await landing.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('newFile', 'drafting'));
    const document = await program.page(`${WINDOWS}/document`);
    await document.getByRole('treeitem', { name: 'Claims', exact: true }).click();
    await document.getByRole('button', { name: 'New Claim' }).click();
    await document.getByRole('textbox', { name: 'Claim 1' }).click();
    await document.page().keyboard.type('A coupling comprising a valve');
    await program.menu(document, 'Tools', 'Terms Manager...');

    const tools = await program.page(`${WINDOWS}/tools/terms`);
    const { keyboard } = tools.page();
    const add = async (name: string) => {
      await tools.getByRole('button', { name: 'Add', exact: true }).click();
      await tools.getByRole('dialog').getByRole('textbox').first().and(tools.locator(':focus')).waitFor();
      await keyboard.type(name);
      await keyboard.press('Enter');
      return tools.getByRole('textbox', { name: `Definition of ${name}` });
    };
    const valve = await add('valve');
    await tools.getByRole('button', { name: 'Define Term' }).click();
    await expect.poll(() => valve.innerText()).toBe('"Valve" refers to an answer of this machine.');

    const seat = await add('seat');
    await tools.locator('[data-button-dropdown]').click();
    await tools.getByRole('menuitemcheckbox', { name: 'OpenAI' }).click();
    await tools.getByRole('button', { name: 'Define Term OpenAI' }).click();
    const question = tools.getByRole('dialog', { name: 'Send to a cloud model' });
    expect(await question.innerText()).toContain('This sends the term and claim 1 to OpenAI');
    const sent = () => program.server.requests.filter(({ route }) => route.includes('model-gateway'));
    await question.getByRole('button', { name: 'Cancel' }).click();
    expect(sent()).toEqual([]);
    await tools.getByRole('button', { name: 'Define Term OpenAI' }).click();
    await question.getByRole('button', { name: 'Send' }).click();
    await expect.poll(() => seat.innerText()).toMatch(/^"Seat" refers to something that the model/);
    expect(new TextDecoder().decode(sent()[0]!.body)).toContain('A coupling comprising a valve');
  },
  90_000,
);
