/** Where a new window goes: in the middle of the display where the user works, and never larger than its work area. */
import type { Desktop, Rectangle } from '../runtime/desktop.ts';

export async function centredBounds(
  desktop: Pick<Desktop, 'workArea'>,
  near: Rectangle | undefined,
  target: { readonly width: number; readonly height: number },
): Promise<Rectangle> {
  const area = await desktop.workArea(near);
  const width = Math.min(target.width, area.width);
  const height = Math.min(target.height, area.height);
  return { x: area.x + Math.round((area.width - width) / 2), y: area.y + Math.round((area.height - height) / 2), width, height };
}
