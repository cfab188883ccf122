/** Where windows may stand. */
import type { AppWindow } from './app-window.ts';
import type { Rectangle } from './desktop.ts';
import type { Pipe } from './pipe.ts';

/** Title bar and borders, at most. Some systems do not count them as part of the window. */
const FRAME = 60;
/** Where it is not counted, it stands above the window's place. */
const TITLE_BAR = 40;

/** In square pixels. */
function shared(a: Rectangle, b: Rectangle): number {
  const length = (start: number, size: number, otherStart: number, otherSize: number) =>
    Math.max(0, Math.min(start + size, otherStart + otherSize) - Math.max(start, otherStart));
  return length(a.x, a.width, b.x, b.width) * length(a.y, a.height, b.y, b.height);
}

/** The area that shares most with the rectangle, else the first. */
export function bestArea(areas: readonly Rectangle[], near?: Rectangle): Rectangle {
  return areas.reduce((best, area) => (near && shared(area, near) > shared(best, near) ? area : best));
}

export async function workArea(cdp: Pipe, near?: Rectangle): Promise<Rectangle> {
  const { screenInfos } = await cdp.send('Emulation.getScreenInfos');
  const areas = screenInfos
    .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
    .map(({ availLeft: x, availTop: y, availWidth: width, availHeight: height }) => ({ x, y, width, height }));
  return bestArea(areas, near);
}

/** Without a place, or when the screen of its place is gone, a window stands in the middle of the screen that the user looks at. */
export async function placeWindow(cdp: Pipe, window: AppWindow, focused: AppWindow | undefined): Promise<void> {
  const { x, y, width = 800, height = 600 } = window.options;
  const { place } = window;
  const wanted = x !== undefined && y !== undefined && { x, y, width, height };
  if (wanted && shared(await workArea(cdp, wanted), wanted)) await place.setBounds(wanted);
  else {
    const area = await workArea(cdp, await focused?.place.outerBounds());
    const middle = (start: number, room: number, size: number) => Math.round(start + Math.max(0, room - size) / 2);
    await place.setBounds({ x: middle(area.x, area.width, width), y: middle(area.y, area.height, height), width, height });
  }
  let outer = await place.outerBounds();
  const area = await workArea(cdp, outer);
  if (outer.height <= height && outer.y >= area.y && outer.y < area.y + TITLE_BAR) {
    await place.setBounds({ x: outer.x, y: area.y + TITLE_BAR });
    outer = await place.outerBounds();
  }
  // a window that fills the screen begins below its title bar, and would end below the screen
  const fit = (start: number, size: number, from: number, room: number) => {
    const most = Math.min(size, room);
    const beyond = start + most - from - room;
    return size + FRAME < room || beyond > FRAME ? most : most - Math.max(0, beyond); // the user had moved it further out
  };
  const fits = [fit(outer.x, outer.width, area.x, area.width), fit(outer.y, outer.height, area.y, area.height)] as const;
  if (fits[0] !== outer.width || fits[1] !== outer.height) await place.setOuterSize(...fits);
}
