/** The real mouse over a sheet of a test. */
import type { dia } from '@joint/core';
import { cdp } from 'vitest/browser';

/** On the sheet. */
export type Spot = readonly [x: number, y: number];

/**
 * Bits of the protocol's `modifiers` field: both keys held together are 2 | 8 = 10.
 */
export const modifierKeys = { ctrl: 2, shift: 8 } as const;

export class SheetMouse {
  private readonly paper: () => dia.Paper;

  constructor(paper: () => dia.Paper) {
    this.paper = paper;
  }

  /**
   * The test runs in a frame that may be shown scaled, while the protocol counts from the corner
   * of the outer page. A frame at left 20, shown 500 wide for 1000 inner pixels, puts client x 300
   * at 20 + 300 * 0.5 = 170. `more` is spread last, so it overrides the left button.
   */
  async send(type: 'Moved' | 'Pressed' | 'Released' | 'Wheel', [x, y]: Spot, more: object = {}): Promise<void> {
    const { left, top, width } = window.frameElement!.getBoundingClientRect();
    const scale = width / innerWidth;
    const point = this.paper().localToClientPoint(x, y);
    const place = { x: left + point.x * scale, y: top + point.y * scale };
    const session = cdp() as unknown as { send(method: string, parameters: object): Promise<void> };
    await session.send('Input.dispatchMouseEvent', { type: `mouse${type}`, ...place, button: 'left', clickCount: 1, ...more });
  }

  async click(spot: Spot, more: { readonly modifiers?: number; readonly button?: string } = {}): Promise<void> {
    await this.send('Moved', spot, { button: 'none' });
    await this.send('Pressed', spot, more);
    await this.send('Released', spot, more);
  }

  async drag([x, y]: Spot, [dx, dy]: Spot, { isHeld = false, ...more }: { isHeld?: boolean; modifiers?: number } = {}): Promise<void> {
    await this.send('Moved', [x, y], { button: 'none' });
    await this.send('Pressed', [x, y], more);
    // Two moves, halfway and at the goal. With `isHeld` the button stays down, and the test has to
    // send 'Released' itself.
    for (const part of [0.5, 1]) await this.send('Moved', [x + dx * part, y + dy * part], more);
    if (!isHeld) await this.send('Released', [x + dx, y + dy], more);
  }
}
