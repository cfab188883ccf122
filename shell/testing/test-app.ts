/** The application over a desktop in memory, with folders of its own, for tests of starts and commands. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { FakeDesktop } from '../../runtime/testing/fake-desktop.ts';
import type { FakeWindow } from '../../runtime/testing/fake-window.ts';
import { App, type AppOptions } from '../app.ts';
import { AppSettings } from '../app-settings.ts';
import { ipcCommands } from '../ipc/commands.ts';
import { OpenFileManager } from '../open-file-manager.ts';

export interface TestApp extends Disposable {
  readonly app: App;
  readonly desktop: FakeDesktop;
  readonly folder: string;
  /** What it ended with. */
  readonly ends: { readonly isRestart: boolean }[];
  /** Waits for the window that shows this page. */
  window(page: string): Promise<FakeWindow>;
}

/**
 * The folder is new for each call, so tests do not see each other's settings or documents.
 * `options` is spread last and can replace any of the defaults, even `exit`; then `ends` stays
 * empty.
 */
export async function testApp(args: readonly string[] = [], options: Partial<AppOptions> = {}): Promise<TestApp> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-app-'));
  const desktop = new FakeDesktop();
  const ends: { isRestart: boolean }[] = [];
  const openFileManager = new OpenFileManager({
    instance: { acquire: () => true, onSecondInstance: () => {} },
    bringToFront: () => {},
  });
  // The first argument stands for the program itself, as in a real `argv`; the test's own
  // arguments follow it.
  await openFileManager.setup(['kelvo', ...args]);
  const app = new App({
    desktop,
    openFileManager,
    settings: new AppSettings(join(folder, 'config.json')),
    userData: folder,
    logFolder: folder,
    createFindBar: () => ({ open: () => {} }),
    // An end is only noted down, so the test process lives on and can count the ends.
    exit: (how) => void ends.push(how),
    splashTime: 0,
    ...options,
  });
  desktop.serve({ commands: ipcCommands(app), onEvent: app.events.emit, answer: async () => ({}) });
  return {
    app,
    desktop,
    folder,
    ends,
    async window(page) {
      // Looks again after each millisecond, with no limit of its own: a page that never opens
      // keeps the test waiting until the runner gives up. Faked timers would have to be advanced
      // for it.
      while (!desktop.windows.some((window) => window.page.startsWith(page))) await new Promise((next) => setTimeout(next, 1));
      return desktop.window(page);
    },
    // With `force`, a folder that the test has already removed is no error.
    [Symbol.dispose]: () => rmSync(folder, { recursive: true, force: true }),
  };
}
