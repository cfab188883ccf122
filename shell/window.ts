/** One window that shows a page, with its menu and its find bar. Every window of the program is one, from the splash to the documents'. */
import type { Desktop, PageWindow, PageWindowOptions } from '../runtime/desktop.ts';
import type { MenuItem } from '../runtime/dialog-options.ts';
import { getConfig } from './configuration.ts';
import { reportError } from './crash-reports.ts';
import { createLogger } from './logger.ts';

const log = createLogger('window');

/** Puts a page's own menus between those that every window has. */
export interface MenuBuilder {
  build(
    template: readonly MenuItem[],
    overrides: readonly MenuItem[],
    window: Window,
    options?: { readonly forceDisabled?: boolean },
  ): readonly MenuItem[];
}

/** A bar over the page that searches its text. */
export interface FindBar {
  /** Also when it is open already. */
  open(text?: string): void;
}

export interface WindowOptions {
  readonly desktop: Desktop;
  /** Without one the window has no menu at all. */
  readonly appMenuBuilder?: MenuBuilder;
  /** Makes the find bar when the window opens. */
  readonly createFindBar?: (window: PageWindow) => FindBar;
  /** Answering false refuses the close. */
  readonly willClose?: () => boolean | Promise<boolean>;
  readonly onClose?: () => void;
  readonly onFocus?: () => void;
  readonly onBlur?: () => void;
  /** Its page is gone; only a new one can help. Without this it is loaded again at once. */
  readonly onCrash?: () => void;
  /** Its page does not answer; even the window's close button does nothing then. */
  readonly onHang?: () => void;
  readonly disabled?: boolean;
}

export class Window {
  readonly #options: WindowOptions;
  #appMenuTemplate: readonly MenuItem[] = [];
  #appMenuOverrides: readonly MenuItem[] = [];
  #disabled: boolean;
  #intercomLauncherVisible = true;
  /** From the call of `open`: two calls in a row must not make two windows. */
  #isOpening = false;
  /** Asked to close before it was open. */
  #isCloseDue = false;

  /** undefined while not open. */
  win: PageWindow | undefined;
  findView: FindBar | undefined;

  constructor(options: WindowOptions) {
    this.#options = options;
    this.#disabled = options.disabled ?? false;
  }

  /** As the page last set it; the Help menu shows it. */
  get intercomLauncherVisible(): boolean {
    return this.#intercomLauncherVisible;
  }

  /** A disabled window has every item of its menu greyed. */
  get disabled(): boolean {
    return this.#disabled;
  }
  set disabled(isDisabled: boolean) {
    this.#disabled = isDisabled;
    this.refreshAppMenu();
  }

  async open(options: Omit<PageWindowOptions, 'willClose'>): Promise<PageWindow> {
    if (this.win || this.#isOpening) throw new Error(`Window already open (${options.title})`);
    this.#isOpening = true;
    const { desktop, willClose, createFindBar } = this.#options;
    try {
      const win = await desktop.openWindow({ ...options, ...(willClose && { willClose }) });
      this.win = win;
      this.#listen(win);
      this.findView = createFindBar?.(win);
      this.setAppMenu();
      if (getConfig('showDevTools')) win.openDevTools();
      if (this.#isCloseDue) win.close();
      return win;
    } finally {
      this.#isOpening = false;
    }
  }

  /** Asks, as the close button does. One that is still opening closes then, else quitting at that moment would never end. */
  close(): void {
    if (this.win) this.win.close();
    else this.#isCloseDue = true;
  }

  setAppMenu(template: readonly MenuItem[] = [], overrides: readonly MenuItem[] = []): void {
    this.#appMenuTemplate = template;
    this.#appMenuOverrides = overrides;
    this.refreshAppMenu();
  }

  refreshAppMenu(): void {
    const { appMenuBuilder } = this.#options;
    if (!appMenuBuilder || !this.win?.isOpen) return;
    this.win.setMenu(appMenuBuilder.build(this.#appMenuTemplate, this.#appMenuOverrides, this, { forceDisabled: this.#disabled }));
  }

  setIntercomLauncherVisible(isVisible: boolean): void {
    this.#intercomLauncherVisible = isVisible;
    this.refreshAppMenu();
  }

  #listen(win: PageWindow): void {
    const { onFocus, onBlur, onClose, onCrash, onHang } = this.#options;
    win.on('focus', () => onFocus?.());
    win.on('blur', () => onBlur?.());
    win.on('contextMenu', (request) => win.send('context-menu:open', request));
    win.on('loadFailed', (error) => reportError(error, { window: win.title }));
    win.on('unresponsive', () => {
      log.error(`[${win.title}] unresponsive`);
      onHang?.();
    });
    // queries may hold tokens, and the log goes to the support
    win.on('console', (level, text) => log[level](`[${win.title}] ${text.replace(/(\bhttps?:[^\s?"')]+\?)[^\s"')]*/g, '$1…')}`));
    win.on('responsive', () => log.error(`[${win.title}] responsive`));
    win.on('crashed', (reason, exitCode) => {
      log.error(`[${win.title}] render-process-gone reason=${reason} exitCode=${exitCode}`);
      if (onCrash) onCrash();
      else win.load(win.page).catch(reportError);
    });
    win.on('closed', () => {
      onClose?.();
      this.win = undefined;
      this.findView = undefined;
    });
  }
}
