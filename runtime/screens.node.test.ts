/*
 * Checks that `placeWindow` keeps a nearly screen-high window reachable and inside the screen,
 * whether or not the system counts the title bar as part of it. A fake pipe reports one screen,
 * and a fake place records the outer bounds.
 */
import { expect, test } from 'vitest';
import type { AppWindow } from './app-window.ts';
import type { Rectangle } from './desktop.ts';
import type { Pipe } from './pipe.ts';
import { placeWindow } from './screens.ts';

test.each([
  ['above its place, which leaves room for it', 0, { x: 245, y: 40, width: 790, height: 760 }],
  ['part of it', 20, { x: 245, y: 15, width: 790, height: 785 }],
])("on a small screen a window's title bar can be reached: it is %s", async (_, titleBar, placed) => {
  const screen = { isPrimary: true, availLeft: 0, availTop: 0, availWidth: 1280, availHeight: 800 };
  const cdp = { send: async () => ({ screenInfos: [screen] }) } as unknown as Pipe;
  const wanted = { x: 245, y: 15, width: 790, height: 770 };
  let outer: Rectangle = wanted;
  const place = {
    // The height given is without the title bar: 770 becomes 790 with a bar of 20. A move without
    // a height takes the bar off first, so the size stays.
    setBounds: async ({ height = outer.height - titleBar, ...bounds }: Rectangle) =>
      void (outer = { ...outer, ...bounds, height: height + titleBar }),
    setOuterSize: async (width: number, height: number) => void (outer = { ...outer, width, height }),
    outerBounds: async () => outer,
  };
  await placeWindow(cdp, { options: wanted, place } as unknown as AppWindow, undefined);
  expect(outer).toEqual(placed);
});
