/** Runs code of the pages in a browser, for benchmarks of what needs one. */
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { encodeEnvironment, ENVIRONMENT_NAME, pageEnvironment } from '../lib/service-interfaces/page-environment.ts';
import { findBrowser } from '../tools/machine.mjs';

export interface OneRun {
  /** In milliseconds. */
  readonly time: number;
  /** The longest time in which the page answered nothing. */
  readonly longestStep: number;
  /** The bytes that the function gave. */
  readonly result: Uint8Array | undefined;
}

export interface BenchPage {
  /** For work of seconds: calls an exported function of the module once. */
  once(name: string, bytes?: Uint8Array): Promise<OneRun>;
  /** Median in milliseconds of an exported function of the module, called with the bytes. */
  median(name: string, bytes: Uint8Array): Promise<number>;
  /** Calls several functions in turn, and counts only the time in which the page could do nothing else: no waiting for the next frame. */
  busy(...names: string[]): Promise<number[]>;
  close(): Promise<void>;
}

const record = encodeEnvironment(pageEnvironment('production', '0.0.0'));
const EMPTY_PAGE = `<!doctype html><meta name="${ENVIRONMENT_NAME}" content="${record}">`;
const root = join(import.meta.dirname, '..');

/** `file` lies in the folder `pages`. What imports Ember or styles is built as the application is. */
export async function openBenchPage(file: string, { asApplication = false } = {}): Promise<BenchPage> {
  const entry = join(import.meta.dirname, 'pages', file);
  const built = await build({
    configFile: asApplication && join(root, 'vite.config.ts'),
    root: join(root, 'tavrelin'),
    logLevel: 'error',
    build: { write: false, target: 'es2024', lib: { entry, formats: ['iife'], name: 'subject' } },
  });
  const { output } = (built as [Rollup.RollupOutput])[0];
  const browser = await chromium.launch({ executablePath: findBrowser(), args: process.getuid?.() === 0 ? ['--no-sandbox'] : [] });
  const page = await browser.newPage();
  // a blank page has no secure context, and so lacks some of the browser's functions
  await page.route('**', (route) => route.fulfill({ contentType: 'text/html', body: EMPTY_PAGE }));
  await page.goto('http://localhost/');
  for (const file of output) if (file.type === 'asset') await page.addStyleTag({ content: String(file.source) });
  // a plain script has no address, which assets need
  await page.addScriptTag({ content: output[0].code.replaceAll('{}.url', 'document.baseURI') });
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' }); // others may use the machine too
  const busyTime = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  return {
    once: async (name, bytes = new Uint8Array()) => {
      const { base64, ...run } = await page.evaluate(
        async ([called, input]) => {
          const steps = [0];
          const note = (entries: readonly PerformanceEntry[]) => steps.push(...entries.map(({ duration }) => duration));
          const observer = new PerformanceObserver((list) => note(list.getEntries()));
          observer.observe({ type: 'longtask' });
          const start = performance.now();
          const result = await (globalThis as any).subject[called]((Uint8Array as any).fromBase64(input));
          const time = performance.now() - start;
          await new Promise((noted) => setTimeout(noted, 100));
          note(observer.takeRecords());
          observer.disconnect();
          return { time, longestStep: Math.max(...steps), base64: result?.toBase64?.() as string | undefined };
        },
        [name, Buffer.from(bytes).toString('base64')] as const,
      );
      return { ...run, result: base64 === undefined ? undefined : Buffer.from(base64, 'base64') };
    },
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
    busy: async (...names) => {
      const times: number[][] = names.map(() => []);
      for (let round = 0; round <= 5; round++)
        for (const [index, name] of names.entries()) {
          const start = await busyTime();
          await page.evaluate((called) => (globalThis as any).subject[called](), name);
          if (round) times[index]!.push((await busyTime()) - start);
        }
      return times.map((all) => all.sort((a, b) => a - b)[2]!);
    },
    close: () => browser.close(),
  };
}
