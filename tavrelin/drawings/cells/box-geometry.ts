/** Boxes on a sheet, also turned ones. Angles are degrees, clockwise, about the centre. */
import type { Point, Size } from './cell-attributes.ts';

export interface Box extends Point, Size {
  readonly angle?: number;
}

/** Where a handle sits on a box that isn't turned: -1 is left or top, 1 is right or bottom. */
export const handleSides = {
  'top-left': [-1, -1],
  top: [0, -1],
  'top-right': [1, -1],
  right: [1, 0],
  'bottom-right': [1, 1],
  bottom: [0, 1],
  'bottom-left': [-1, 1],
  left: [-1, 0],
} as const satisfies Record<string, readonly [horizontal: number, vertical: number]>;

export type ResizeHandle = keyof typeof handleSides;

export function turn({ x, y }: Point, degrees: number): Point {
  const radians = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.sin(radians), Math.cos(radians)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

const SMALLEST = 1;

export interface ResizeOptions {
  readonly keepRatio?: boolean;
  /** Sizes are multiples of it. */
  readonly grid?: number;
}

/**
 * The box after its handle was dragged by `drag` on the sheet. The opposite side or corner stays where it is, so on a turned box
 * the position has to stay unrounded: rounding it would let that corner tremble.
 */
export function resizeBox(box: Box, handle: ResizeHandle, drag: Point, { keepRatio, grid }: ResizeOptions = {}): Box {
  const { angle = 0 } = box;
  const [side, end] = handleSides[handle];
  const own = turn(drag, -angle);
  const grow = (length: number, by: number) => Math.max(SMALLEST, by && grid ? Math.round((length + by) / grid) * grid : length + by);
  let width = grow(box.width, side * own.x);
  let height = grow(box.height, end * own.y);
  if (keepRatio) {
    const scale = Math.max(side ? width / box.width : 0, end ? height / box.height : 0);
    width = box.width * scale;
    height = box.height * scale;
  }
  const growth = { x: width - box.width, y: height - box.height };
  const shift = turn({ x: (side * growth.x) / 2, y: (end * growth.y) / 2 }, angle);
  return { x: box.x + shift.x - growth.x / 2, y: box.y + shift.y - growth.y / 2, width, height, angle };
}

/** The upright box around a turned one. */
export function boundsOf({ x, y, width, height, angle = 0 }: Box): Box {
  if (!angle) return { x, y, width, height };
  const [a, b] = [turn({ x: width, y: height }, angle), turn({ x: width, y: -height }, angle)];
  const size = { width: Math.max(Math.abs(a.x), Math.abs(b.x)), height: Math.max(Math.abs(a.y), Math.abs(b.y)) };
  return { x: x + (width - size.width) / 2, y: y + (height - size.height) / 2, ...size };
}

export function unite(boxes: readonly Box[]): Box {
  const x = Math.min(...boxes.map((box) => box.x));
  const y = Math.min(...boxes.map((box) => box.y));
  const right = Math.max(...boxes.map((box) => box.x + box.width));
  const bottom = Math.max(...boxes.map((box) => box.y + box.height));
  return { x, y, width: right - x, height: bottom - y };
}

/** Scaled down to fit, never up. */
export function fitWithin(width: number, height: number, maximumWidth: number, maximumHeight: number): Size {
  const scale = Math.min(1, maximumWidth / width, maximumHeight / height);
  return { width: width * scale, height: height * scale };
}
