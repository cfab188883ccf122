/** Runs code of the pages in a browser, for benchmarks of what needs one. */
import { chromium } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { findBrowser } from '../tools/machine.mjs';

export interface BenchPage {
  /** Median in milliseconds of an exported function of the module, called with the bytes. */
  median(name: string, bytes: Uint8Array): Promise<number>;
  close(): Promise<void>;
}

/** `file` lies in the folder `pages`. */
export async function openBenchPage(file: string): Promise<BenchPage> {
  const entry = `${import.meta.dirname}/pages/${file}`;
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, target: 'es2024', lib: { entry, formats: ['iife'], name: 'subject' } },
  });
  const { output } = (built as [Rollup.RollupOutput])[0];
  const browser = await chromium.launch({ executablePath: findBrowser(), args: process.getuid?.() === 0 ? ['--no-sandbox'] : [] });
  const page = await browser.newPage();
  await page.addScriptTag({ content: output[0].code });
  return {
    median: (name, bytes) =>
      page.evaluate(
        async ([called, base64]) => {
          const content = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
          const times: number[] = [];
          for (let round = 0; round <= 5; round++) {
            const start = performance.now();
            await (globalThis as any).subject[called](content);
            if (round) times.push(performance.now() - start);
          }
          return times.sort((a, b) => a - b)[2]!;
        },
        [name, Buffer.from(bytes).toString('base64')] as const,
      ),
    close: () => browser.close(),
  };
}
