/** Where windows may stand. */
import type { AppWindow } from './app-window.ts';
import type { Rectangle } from './desktop.ts';
import type { Pipe } from './pipe.ts';

/** Title bar and borders, at most. Some systems do not count them as part of the window. */
const FRAME = 60;

/** The area that shares most with the rectangle, else the first. */
export function bestArea(areas: readonly Rectangle[], near?: Rectangle): Rectangle {
  const length = (start: number, size: number, otherStart: number, otherSize: number) =>
    Math.max(0, Math.min(start + size, otherStart + otherSize) - Math.max(start, otherStart));
  const shared = (area: Rectangle) =>
    near ? length(area.x, area.width, near.x, near.width) * length(area.y, area.height, near.y, near.height) : 0;
  return areas.reduce((best, area) => (shared(area) > shared(best) ? area : best));
}

export async function workArea(cdp: Pipe, near?: Rectangle): Promise<Rectangle> {
  const { screenInfos } = await cdp.send('Emulation.getScreenInfos');
  const areas = screenInfos
    .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
    .map(({ availLeft: x, availTop: y, availWidth: width, availHeight: height }) => ({ x, y, width, height }));
  return bestArea(areas, near);
}

/** Without a place a window stands in the middle of the screen that the user looks at. */
export async function placeWindow(cdp: Pipe, window: AppWindow, focused: AppWindow | undefined): Promise<void> {
  const { x, y, width = 800, height = 600 } = window.options;
  const { place } = window;
  if (x !== undefined && y !== undefined) await place.setBounds({ x, y, width, height });
  else {
    const area = await workArea(cdp, await focused?.place.outerBounds());
    const middle = (start: number, room: number, size: number) => Math.round(start + Math.max(0, room - size) / 2);
    await place.setBounds({ x: middle(area.x, area.width, width), y: middle(area.y, area.height, height), width, height });
  }
  // a window that fills the screen begins below its title bar, and would end below the screen
  const outer = await place.outerBounds();
  const area = await workArea(cdp, outer);
  const fit = (start: number, size: number, from: number, room: number) =>
    size + FRAME < room ? size : Math.min(size, from + room - start);
  const fits = [fit(outer.x, outer.width, area.x, area.width), fit(outer.y, outer.height, area.y, area.height)] as const;
  if (fits[0] !== outer.width || fits[1] !== outer.height) await place.setOuterSize(...fits);
}
