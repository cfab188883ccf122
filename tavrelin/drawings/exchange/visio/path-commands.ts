/** Lines as lists of commands, so that their points can be moved. */
import { g } from '@joint/core';
import type { Box } from '../../cells/box-geometry.ts';
import type { Point } from '../../cells/cell-attributes.ts';

/** "M", "L" or "C" with its points in pixels; the last is where it ends. */
export interface PathCommand {
  readonly type: string;
  readonly points: readonly Point[];
}

/** Reads what `V.normalizePathData` gives: absolute lines and cubic curves. */
export function pathCommands(data: string, place = (point: Point): Point => point): PathCommand[] {
  let start: Point = { x: 0, y: 0 };
  return Array.from(data.matchAll(/([MLCZ])([^MLCZ]*)/g), ([, type = '', text = '']) => {
    const numbers = (text.match(/-?[\d.]+(?:e-?\d+)?/g) ?? []).map(Number);
    const points = Array.from({ length: numbers.length >> 1 }, (_, at) => place({ x: numbers[2 * at]!, y: numbers[2 * at + 1]! }));
    if (type === 'M') start = points[0]!;
    return type === 'Z' ? { type: 'L', points: [start] } : { type, points };
  });
}

export const pathDataOf = (commands: readonly PathCommand[]): string =>
  commands.map(({ type, points }) => type + points.map(({ x, y }) => `${x} ${y}`).join(' ')).join(' ');

export function boxOf(commands: readonly PathCommand[]): Box {
  const { x, y, width, height } = new g.Path(pathDataOf(commands)).bbox() ?? new g.Rect();
  return { x, y, width, height };
}

export const movePoints = (commands: readonly PathCommand[], move: (point: Point) => Point): PathCommand[] =>
  commands.map(({ type, points }) => ({ type, points: points.map(move) }));

/** Goes on in its direction by so many pixels at either end. */
export function lengthenLine(commands: readonly PathCommand[], atStart: number, atEnd: number): PathCommand[] {
  const points = commands.flatMap((command) => command.points);
  const [first, second, next, last] = [points[0]!, points[1]!, points.at(-2)!, points.at(-1)!];
  return movePoints(commands, (point) => {
    if (point === first) return new g.Point(first).move(second, atStart);
    return point === last ? new g.Point(last).move(next, atEnd) : point;
  });
}
