/** The picture at the start. It stays until its page has fetched the app configuration and looked for an update. */
import type { Desktop } from '../runtime/desktop.ts';
import type { PageEventHub } from './ipc/page-event-hub.ts';
import { createLogger } from './logger.ts';
import { startWindows } from './window-kinds.ts';
import { centredBounds } from './window-placement.ts';
import { Window } from './window.ts';

const log = createLogger('splash-manager');

export class SplashManager {
  readonly #desktop: Desktop;
  readonly #events: PageEventHub;
  readonly #showTimeout: number;
  #window: Window | undefined;

  /** Shown for at least these milliseconds: a picture that only flashes up looks like a fault. */
  constructor(desktop: Desktop, events: PageEventHub, showTimeout = 3000) {
    this.#showTimeout = showTimeout;
    this.#desktop = desktop;
    this.#events = events;
  }

  /** Ends when the splash may close; fails when its page cannot go on, after the user was told. */
  async open(): Promise<void> {
    const { url, title, ...size } = startWindows.splash;
    const isClosed = Promise.withResolvers<never>();
    const window = new Window({ desktop: this.#desktop, onClose: () => isClosed.reject(new Error('The splash window was closed')) });
    this.#window = window;
    isClosed.promise.catch(() => {}); // after the start nobody waits for it
    const isReady = this.#events.next('splash-page-ready');
    const isDone = this.#events.next('splash-page-done');
    const win = await window.open({ page: url, title, isPlain: true, ...(await centredBounds(this.#desktop, undefined, size)) });
    await Promise.race([isReady, isClosed.promise]);
    win.focus();
    const shownSince = performance.now();
    const [errorMessage, debugMessage] = await Promise.race([isDone, isClosed.promise]);
    if (errorMessage) {
      log.error(errorMessage, debugMessage);
      await this.#desktop.showMessageBox({ type: 'error', title: 'Startup error', message: errorMessage });
      throw new Error(debugMessage ?? errorMessage);
    }
    const rest = this.#showTimeout - (performance.now() - shownSince);
    if (rest > 0) await new Promise((next) => setTimeout(next, rest));
  }

  close(): void {
    this.#window?.win?.destroy();
    this.#window = undefined;
  }
}
