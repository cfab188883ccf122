/** Starts the desktop alone, with pages that the test writes itself, and a client that clicks and types in them. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Frame, type Page } from 'playwright-core';
import type { PageWindow, PageWindowOptions } from '../../runtime/desktop.ts';
import type { PageServices } from '../../runtime/page-services.ts';
import { relay } from '../../runtime/relay.ts';
import { startDesktop } from '../../runtime/start-desktop.ts';
import { lentFunctions } from '../../shell/page-bridge/lent-functions.ts';
import { pageScripts } from '../../shell/page-bridge/page-scripts.ts';
import { designFolder, resourcesFolder } from '../../shell/program-info.ts';

export interface TestWindow {
  readonly window: PageWindow;
  /** The window's own page, with menu bar and dialogs. */
  readonly host: Page;
  /** The application's page inside. */
  readonly page: Frame;
}

/** `pages`: the body of each page by its path, such as "/editor". */
export async function startTestDesktop(pages: Readonly<Record<string, string>>, services: Partial<PageServices> = {}) {
  const dataFolder = mkdtempSync(join(tmpdir(), 'kelvo-'));
  const desktop = await startDesktop({
    name: 'Kelvo Variraz',
    executable: process.env.KELVO_BROWSER!,
    dataFolder,
    designFolder,
    dictionariesFolder: join(resourcesFolder, 'dictionaries'),
    scripts: pageScripts(),
    isHeadless: true,
  });
  desktop.serve({
    commands: {},
    lent: lentFunctions(desktop),
    answer: async ({ url }) => {
      const body = pages[new URL(url).pathname];
      if (body === undefined) return { status: 404 };
      return { headers: { 'Content-Type': 'text/html; charset=utf-8' }, body: `<!doctype html><title>Page</title>${body}` };
    },
    ...services,
  });
  const client = await chromium.connectOverCDP(await relay(desktop.cdp));
  const context = client.contexts()[0]!;

  return {
    desktop,
    context,
    /** Opens a window with this page and waits until it is there. */
    async open(path: string, options: Partial<PageWindowOptions> = {}): Promise<TestWindow> {
      const window = await desktop.openWindow({ page: path, title: 'Test', width: 900, height: 700, ...options });
      const isHost = (page: Page) => URL.parse(page.url())?.pathname === `/${window.id}`;
      const host = context.pages().find(isHost) ?? (await context.waitForEvent('page', isHost));
      const frame = await host.waitForSelector('#page');
      const page = (await frame.contentFrame())!;
      await page.waitForURL((url) => url.pathname === path);
      return { window, host, page };
    },
    async end() {
      await client.close();
      await desktop.quit();
      rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
