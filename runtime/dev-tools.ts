/** The browser's developer tools for one window. */
import { setTimeout as pause } from 'node:timers/promises';
import type { Pipe } from './pipe.ts';
import type { Target } from './targets.ts';

/** Until tools that just opened know the page. */
const SETTLE_MS = 1000;

export class DevTools {
  readonly #cdp: Pipe;
  readonly #target: Target;
  /** The session of the tools' own window. */
  #session: string | undefined;

  constructor(cdp: Pipe, target: Target) {
    this.#cdp = cdp;
    this.#target = target;
  }

  get isOpen(): boolean {
    return this.#session !== undefined;
  }

  /** Also brings them to the front. `at`: the place in the window whose element they show. */
  async open(at?: { readonly x: number; readonly y: number }): Promise<void> {
    const wasOpen = this.isOpen;
    const { targetId } = await this.#cdp.send('Target.openDevTools', { targetId: this.#target.id });
    const session = (this.#session ??= await this.#attach(targetId));
    if (at) await this.#pick(session, at, wasOpen);
    await this.#cdp.send('Page.bringToFront', undefined, session);
  }

  async #attach(targetId: string): Promise<string> {
    const { sessionId: session } = await this.#cdp.send('Target.attachToTarget', { targetId, flatten: true });
    const stop = this.#cdp.on('Target.detachedFromTarget', ({ sessionId }) => {
      if (sessionId !== session) return;
      stop();
      this.#session = undefined;
    });
    return session;
  }

  /** As a user picks an element: first the tools' button, then a press on the page. */
  async #pick(session: string, at: { readonly x: number; readonly y: number }, wasOpen: boolean): Promise<void> {
    if (!wasOpen) await pause(SETTLE_MS);
    await this.#cdp.send('Runtime.evaluate', { expression: 'DevToolsAPI.enterInspectElementMode()' }, session);
    await pause(100);
    for (const type of ['mouseMoved', 'mousePressed', 'mouseReleased'] as const) {
      const button = type === 'mouseMoved' ? 'none' : 'left';
      await this.#cdp.send('Input.dispatchMouseEvent', { type, ...at, button, clickCount: 1 }, this.#target.session);
    }
  }
}
