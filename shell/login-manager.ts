/** Makes sure that somebody is signed in before documents open. */
import type { Desktop } from '../runtime/desktop.ts';
import type { AppConfig } from './app-config.ts';
import type { PageEventHub } from './ipc/page-event-hub.ts';
import { startWindows } from './window-kinds.ts';
import { centredBounds } from './window-placement.ts';
import { Window, type MenuBuilder } from './window.ts';

export interface LoginManagerOptions {
  readonly desktop: Desktop;
  readonly events: PageEventHub;
  readonly appConfig: AppConfig;
  readonly appMenuBuilder: MenuBuilder;
}

export class LoginManager {
  readonly #options: LoginManagerOptions;

  constructor(options: LoginManagerOptions) {
    this.#options = options;
  }

  /** Fails when the user closes the sign-in window instead. */
  async ensureLogin(): Promise<void> {
    const { desktop, events, appConfig, appMenuBuilder } = this.#options;
    if (appConfig.isLoggedIn) return;
    const { url, title, ...size } = startWindows.login;
    const { promise: isClosed, resolve: onClose } = Promise.withResolvers<void>();
    const window = new Window({ desktop, appMenuBuilder, onClose });
    // the page hands over the configuration first; without a user in it nobody has signed in
    const stopListening = events.on('login-complete', () => {
      if (appConfig.isLoggedIn) window.close();
    });
    try {
      await window.open({ page: url, title, ...(await centredBounds(desktop, undefined, size)) });
      await isClosed;
    } finally {
      stopListening();
    }
    if (!appConfig.isLoggedIn) throw new Error('Login aborted');
  }
}
