/** The running program: what the shell consists of, and the order in which a start goes on once the desktop is there. */
import type { Desktop, PageWindow } from '../runtime/desktop.ts';
import { AppConfig } from './app-config.ts';
import { AppMenuBuilder } from './app-menu-builder.ts';
import { AppSettings } from './app-settings.ts';
import { AutoUpdater } from './auto-updater.ts';
import { captureLogFile } from './capture-log-file.ts';
import { reportError } from './crash-reports.ts';
import { getMsOfficeCustomDictionary } from './integrations/office-dictionaries.ts';
import { addWordList } from './integrations/word-lists.ts';
import type { CommandContext } from './ipc/command-context.ts';
import { NamedMutex } from './ipc/named-mutex.ts';
import { PageEventHub } from './ipc/page-event-hub.ts';
import type { SettingKey } from './ipc/shell-settings.ts';
import { createLogger } from './logger.ts';
import { LoginManager } from './login-manager.ts';
import type { OpenFileManager } from './open-file-manager.ts';
import { platformInstaller } from './platform-installer.ts';
import { resourcesFolder, version } from './program-info.ts';
import { SplashManager } from './splash-manager.ts';
import { WindowManager } from './window-manager.ts';
import type { FindBar } from './window.ts';

const log = createLogger('app');

export interface AppOptions {
  readonly desktop: Desktop;
  readonly openFileManager: OpenFileManager;
  readonly settings: AppSettings;
  readonly userData: string;
  readonly logFolder: string;
  readonly createFindBar: (window: PageWindow) => FindBar;
  /** Ends the process; with `isRestart` it is started again without arguments. */
  readonly exit: (options: { readonly isRestart: boolean }) => void;
  /** Milliseconds that the start-up picture stays at least. */
  readonly splashTime?: number;
  /** Only looks whether the program can start. */
  readonly isStartupTest?: boolean;
}

/**
 * Builds the managers once and connects them through the shared `events`, `appConfig` and menu
 * builder. `start` then runs the steps one after another, and each end of the process that begins
 * here goes through `#exit`.
 */
export class App implements CommandContext {
  readonly desktop: Desktop;
  readonly userData: string;
  readonly events = new PageEventHub();
  readonly appSettings: AppSettings;
  readonly appConfig = new AppConfig();
  readonly mutex = new NamedMutex();
  readonly autoUpdater: AutoUpdater;
  readonly splashManager: SplashManager;
  readonly loginManager: LoginManager;
  readonly windowManager: WindowManager;
  readonly #options: AppOptions;
  /**
   * Read only in `#exit`. It has to be set before quitting begins, because the window manager's
   * `exit` callback carries no information about a restart.
   */
  #isRestart = false;

  constructor(options: AppOptions) {
    this.#options = options;
    const { desktop, settings, userData, logFolder, createFindBar } = options;
    const { events, appConfig } = this;
    // Nobody awaits the menu command, so a failure is caught here and reported instead of becoming
    // an unhandled rejection.
    const captureLogs = () => void captureLogFile(desktop, logFolder).catch(reportError);
    const appMenuBuilder = new AppMenuBuilder({ version, captureLogFile: captureLogs });
    this.desktop = desktop;
    this.userData = userData;
    this.appSettings = settings;
    // `windowManager` is assigned only further down. The arrow function looks it up when the
    // installer wants to quit, so it must not be replaced by a reference taken here.
    this.autoUpdater = new AutoUpdater({ appConfig, version, installer: platformInstaller(() => this.windowManager.quit()) });
    this.splashManager = new SplashManager(desktop, events, options.splashTime);
    this.loginManager = new LoginManager({ desktop, events, appConfig, appMenuBuilder });
    this.windowManager = new WindowManager({
      desktop,
      events,
      settings,
      userData,
      appMenuBuilder,
      createFindBar,
      bundleAssets: resourcesFolder,
      // The flag is read at the moment of exit, so a restart requested long after construction
      // still counts.
      exit: () => this.#exit(),
    });
  }

  /** Fails when the program is to end instead. */
  async start(): Promise<void> {
    // The order matters: nothing else opens until the splash is through, and documents are not
    // handed over until the login has succeeded.
    await this.splashManager.open();
    this.splashManager.close();
    if (this.#options.isStartupTest) return log.info('In startup test mode, skipping login check');
    log.info('Checking login');
    // Whatever goes wrong during the login, the caller sees the same message; the actual error is
    // kept as its cause.
    await this.loginManager.ensureLogin().catch((error) => {
      throw new Error('Login aborted, quitting', { cause: error });
    });
    // The open-file manager gets the window manager only now, after the login. The landing page is
    // opened only if the answer is falsy, so a start with a document shows that document alone.
    if (!(await this.#options.openFileManager.setBooted(this.windowManager))) {
      log.info('Launching landing page');
      await this.windowManager.openLandingWindow();
      for (const recovered of this.windowManager.fileViews) recovered.focus(); // the start window would hide what it is about
    }
    // Both one-time steps come after the windows are open. `#once` catches their failures, so
    // neither can make a start fail that has already succeeded for the user.
    await this.#once('hasImportedMSOfficeCustomDictionary', 'Failed to import MS Office custom dictionary', async () => {
      const words = await getMsOfficeCustomDictionary();
      // An empty list adds nothing but still counts as done, so the import is not repeated at the
      // next start.
      if (words.length) await addWordList(this.desktop.spelling, words);
    });
    await this.#once('hasResetEnabledSpellcheckerLanguages', 'Failed to reset enabled spellchecker languages', () => {
      const { spelling, locale } = this.desktop;
      const offered = spelling.availableLanguages;
      // The exact locale wins if it is offered, else the first offered language that starts with
      // "en". With the locale "de-DE" and no dictionary for it, "en-US" can be the result.
      spelling.languages = [offered.includes(locale) ? locale : offered.find((language) => language.startsWith('en'))!];
    });
  }

  /**
   * An arrow function in a field, so that it keeps its `this` when it is passed on as a callback.
   * With "ask" the window manager does the quitting, and the callback given to it takes the
   * restart back, so that a later ordinary exit does not start the program again. With "at once"
   * the windows are not consulted.
   */
  readonly restart = (how: 'ask' | 'at once'): void => {
    this.#isRestart = true;
    if (how === 'ask') this.windowManager.quit(() => (this.#isRestart = false));
    else this.#exit();
  };

  #exit(): void {
    this.#options.exit({ isRestart: this.#isRestart });
  }

  /** Something that every user needs once. After a failure the next start tries again. */
  async #once(setting: SettingKey & `has${string}`, failure: string, run: () => void | Promise<void>): Promise<void> {
    // The setting is written only after `run` has finished. If it were written first, a failed
    // step would never be tried again.
    if (this.appSettings.get(setting)) return;
    try {
      await run();
      this.appSettings.set(setting, true);
    } catch (error) {
      reportError(error);
      log.error(failure, error);
    }
  }
}
