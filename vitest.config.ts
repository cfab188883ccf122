/** Three kinds of tests: `node` (pure logic), `page` (components, in a browser) and `program` (the whole program). */
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { convertWithOffice } from './tests/office-command.ts';
import { findBrowser } from './tools/machine.mjs';
import vite from './vite.config.ts';

const browser = findBrowser();
const args = ['--disable-background-networking', '--disable-component-update', '--disable-sync', '--no-first-run'];
const shared = {
  unstubGlobals: true,
  unstubEnvs: true,
  restoreMocks: true,
  // a busy machine or disk must not fail a test
  testTimeout: 60_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 20_000 } },
};

export default defineConfig({
  test: {
    reporters: ['dot', './tools/count-reporter.ts'],
    experimental: { fsModuleCache: true },
    projects: [
      mergeConfig(vite, {
        root: '.',
        logLevel: 'warn',
        test: {
          ...shared,
          name: 'page',
          include: ['{tavrelin,lib,tolvenic,tarnel,workbench}/**/*.page.test.{ts,gts}'],
          setupFiles: ['tests/page-globals.ts'],
          isolate: false, // one page runs many files: 17 s instead of 250 s for 300 files
          sequence: { groupOrder: 1 },
          maxWorkers: 2, // each page loads the modules anew; more pages are slower
          browser: {
            enabled: true,
            headless: true,
            connectTimeout: 300_000,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: browser, args } }),
            instances: [{ browser: 'chromium' }],
            commands: { convertWithOffice },
          },
        },
      }),
      mergeConfig(vite, {
        root: '.',
        test: {
          ...shared,
          name: 'node',
          isolate: false,
          include: ['{runtime,shell,tavrelin,lib,tolvenic,tarnel,demo-server,tools}/**/*.node.test.ts'],
        },
      }),
      {
        test: {
          ...shared,
          name: 'program',
          env: { KELVO_BROWSER: browser },
          include: ['tests/program/**/*.program.test.ts'],
          maxWorkers: 2, // each program has its own data, ports and windows; most of the time a test waits for them
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
});
