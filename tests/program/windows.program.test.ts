import { afterAll, beforeAll, expect, test } from 'vitest';
import { startProgram } from './program.ts';

let program: Awaited<ReturnType<typeof startProgram>>;
beforeAll(async () => void (program = await startProgram()));
afterAll(() => program?.end());

test('a page calls the shell', async () => {
  const { page, content } = program.window('/webapp/landing');
  await content.getByRole('heading', { name: 'Kelvo Variraz' }).waitFor();
  const answer = await page.frames()[1]!.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('getResourcesDir'));
  expect(answer).toMatch(/bundle-assets$/);
});
