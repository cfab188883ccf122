/** Puts the program on a desktop that has just started: what its pages may call and load, then its first windows. */
import { join } from 'node:path';
import type { RunningDesktop } from '../runtime/start-desktop.ts';
import { AppScheme } from './app-scheme.ts';
import { AppSettings } from './app-settings.ts';
import { App } from './app.ts';
import { FindView } from './find-view.ts';
import { ipcCommands } from './ipc/commands.ts';
import { SETTINGS_FILE } from './ipc/shell-settings.ts';
import { createLogger } from './logger.ts';
import { networkRules } from './network-rules.ts';
import type { OpenFileManager } from './open-file-manager.ts';
import { bridgeCommands, lentFunctions } from './page-bridge/lent-functions.ts';
import { designFolder, logFolder, resourcesFolder } from './program-info.ts';
import { rejectionNavigator } from './rejection-navigator.ts';
import { runMigrations } from './run-migrations.ts';
import { checkModelServer } from './startup-test.ts';
import { getWebappServeDirectory } from './webapp-location.ts';

const log = createLogger('index');
/** The starter begins anew when the shell ends with it. */
const RESTART = 75;

interface Options {
  readonly desktop: RunningDesktop;
  readonly openFileManager: OpenFileManager;
  readonly userData: string;
  /** Pages of an earlier run have stored something. */
  readonly hasPageData: boolean;
  readonly isStartupTest: boolean;
  readonly end: (code: number) => void;
}

/** Fails when the program is to end instead. */
export async function startApp({ desktop, openFileManager, userData, hasPageData, isStartupTest, end }: Options): Promise<void> {
  const { KELVO_TEST_RELAY } = process.env;
  const app = new App({
    desktop,
    openFileManager,
    settings: new AppSettings(join(userData, SETTINGS_FILE)),
    userData,
    logFolder: logFolder(userData),
    createFindBar: (window) => new FindView(window),
    exit: ({ isRestart }) => end(isRestart ? RESTART : 0),
    isStartupTest,
    ...(KELVO_TEST_RELAY && { splashTime: 0 }),
  });
  const scheme = new AppScheme({ applicationFolder: getWebappServeDirectory(), resourcesFolder, designFolder });
  scheme.onRequest((request) => rejectionNavigator(request, (windowId) => app.windowManager.getFileView(windowId)));
  desktop.serve({
    commands: { ...ipcCommands(app), ...bridgeCommands },
    onEvent: app.events.emit,
    lent: lentFunctions(desktop),
    answer: scheme.answer,
    rules: networkRules(),
  });
  quitOnSignal(app, () => end(0));
  if (KELVO_TEST_RELAY) {
    const { relay } = await import('../runtime/relay.ts');
    process.stdin.on('end', () => process.exit()).resume(); // the tests' process is gone
    console.log(`relay ${await relay(desktop.cdp)}`);
  }

  log.info('App ready');
  if (isStartupTest) await checkModelServer();
  await runMigrations(app.appSettings, { hasPageData, runInHiddenPage: (...page) => desktop.runInHiddenPage(...page) });
  await app.start();
}

/** Who asks twice does not wait for answers: unsaved documents come back at the next start. */
function quitOnSignal(app: App, endNow: () => void): void {
  let lastAsked = -Infinity;
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, () => {
      if (performance.now() - lastAsked < 5000) return endNow();
      lastAsked = performance.now();
      app.windowManager.quit();
    });
  }
}
