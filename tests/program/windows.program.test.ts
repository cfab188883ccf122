import { expect, test } from 'vitest';
import { startProgram } from './program.ts';

test('the program starts with its landing page, whose window calls the shell', async () => {
  await using program = await startProgram();
  const page = await program.page('/landing');
  const answer = await page.evaluate(() => (globalThis as any).ShellBridge.invokeIpcCommand('getResourcesDir'));
  expect(answer).toMatch(/bundle-assets$/);
  await program.screenshot(page, 'landing');
  expect(await program.quit()).toBe(0);
});
