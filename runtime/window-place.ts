/** Where a window is and how large. Sizes are those of the content, so that a remembered window does not grow by its frame. */
import { setTimeout as pause } from 'node:timers/promises';
import type { Rectangle } from './desktop.ts';
import type { Pipe } from './pipe.ts';
import type { Target } from './targets.ts';

const ANSWER_MS = 1000;

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

export class WindowPlace {
  readonly #cdp: Pipe;
  readonly #target: Target;
  readonly #windowId: Promise<number>;
  /** Before it was maximised or minimised. */
  #normal: Rectangle | undefined;

  constructor(cdp: Pipe, target: Target) {
    this.#cdp = cdp;
    this.#target = target;
    this.#windowId = cdp.send('Browser.getWindowForTarget', { targetId: target.id }).then(({ windowId }) => windowId);
    this.#windowId.catch(() => {}); // closed at once
  }

  async state(): Promise<State> {
    return (await this.#read()).windowState ?? 'normal';
  }
  async setState(windowState: State): Promise<void> {
    const windowId = await this.#windowId;
    // one special state can only follow the normal one
    if (windowState !== 'normal') await this.#cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
    await this.#cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState } });
  }

  async setBounds({ x, y, width, height }: Partial<Rectangle>): Promise<void> {
    const windowId = await this.#windowId;
    if (x !== undefined) await this.#cdp.send('Browser.setWindowBounds', { windowId, bounds: { left: x, top: y } });
    if (width !== undefined) await this.#cdp.send('Browser.setContentsSize', { windowId, width, height });
    await this.remember();
  }

  async setOuterSize(width: number, height: number): Promise<void> {
    await this.#cdp.send('Browser.setWindowBounds', { windowId: await this.#windowId, bounds: { width, height } });
    await this.remember();
  }

  /** Call whenever the window may have changed. */
  async remember(): Promise<void> {
    const { windowState, left = 0, top = 0 } = await this.#read();
    if ((windowState ?? 'normal') !== 'normal') return;
    const expression = '[innerWidth, innerHeight]';
    const { result } = await this.#cdp.send('Runtime.evaluate', { expression, returnByValue: true }, this.#target.session);
    const [width, height] = result.value as [number, number];
    this.#normal = { x: left, y: top, width, height };
  }
  /** With its frame, as it stands now; a hanging page does not matter. */
  async outerBounds(): Promise<Rectangle> {
    const { left: x = 0, top: y = 0, width = 0, height = 0 } = await this.#read();
    return { x, y, width, height };
  }
  async normalBounds(): Promise<Rectangle> {
    await Promise.race([this.remember().catch(() => {}), pause(ANSWER_MS)]); // a page that hangs still has its last place
    return this.#normal ?? { x: 0, y: 0, width: 800, height: 600 };
  }

  /** Brings it to the front; a maximised window stays so. */
  async show(): Promise<void> {
    if ((await this.state()) === 'minimized') await this.setState('normal');
    await this.#cdp.send('Page.bringToFront', undefined, this.#target.session);
  }

  async #read() {
    return (await this.#cdp.send('Browser.getWindowBounds', { windowId: await this.#windowId })).bounds;
  }
}
