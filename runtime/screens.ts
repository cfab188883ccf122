/** Where windows may stand. */
import type { AppWindow, AppWindowOptions } from './app-window.ts';
import type { Rectangle } from './desktop.ts';
import type { Pipe } from './pipe.ts';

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

/** Without a place it is the middle of the screen that the user looks at. */
export async function placeWindow(cdp: Pipe, options: AppWindowOptions, focused: AppWindow | undefined): Promise<Rectangle> {
  const { x, y, width = 800, height = 600 } = options;
  if (x !== undefined && y !== undefined) return { x, y, width, height };
  const area = await workArea(cdp, await focused?.place.outerBounds());
  const middle = (start: number, room: number, size: number) => Math.round(start + Math.max(0, room - size) / 2);
  return { x: middle(area.x, area.width, width), y: middle(area.y, area.height, height), width, height };
}
