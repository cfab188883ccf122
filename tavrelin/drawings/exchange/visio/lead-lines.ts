/** Finds the shape that a number beside it names: a line leads from the number to the shape's outline. */
import { closestPointOnPath } from './analyse-visio-text.ts';
import type { Box } from './drawing-texts.ts';
import type { Point } from '../../cells/cell-attributes.ts';

/** An outline of a shape that may be named. Boxes and points are those of the screen. */
export interface IndexedPath {
  readonly key: string;
  readonly path: SVGPathElement;
  readonly isClosed: boolean;
  readonly box: Box;
}

export interface LeadLineTarget {
  readonly entry: IndexedPath;
  readonly point: Point;
  readonly distance: number;
  /** Ends of the lead line at the shape and at the number. */
  readonly far: Point;
  readonly near: Point;
}

/** A line that ends this close to a shape names it. */
export const TOLERANCE = 5;
const SEARCH = 19;
const NUMBER_MARGIN = 10;

/** The last outline that was tried counts when none is close enough. */
export function findLeadLineTarget(
  lines: readonly SVGPathElement[],
  number: Box,
  index: readonly IndexedPath[],
): LeadLineTarget | undefined {
  let target: LeadLineTarget | undefined;
  for (const line of lines) {
    const [far, near] = endsOf(line, centerOf(number)) as [Point, Point];
    const around = { x: far.x - SEARCH, y: far.y - SEARCH, width: 2 * SEARCH, height: 2 * SEARCH };
    for (const entry of index) {
      if (entry.path === line || !meet(entry.box, around)) continue;
      const { point, distance } = closestPointOnPath(entry.path, far);
      target = { entry, point, distance, far, near };
      if (distance <= TOLERANCE) return target;
    }
  }
  return target;
}

/** For a number that has no line of its own: the nearest open line of another shape that `mayLend`. */
export function borrowLine(
  key: string,
  number: Box,
  index: readonly IndexedPath[],
  mayLend: (key: string) => boolean,
): IndexedPath | undefined {
  const around = {
    ...{ x: number.x - NUMBER_MARGIN, y: number.y - NUMBER_MARGIN },
    ...{ width: number.width + 2 * NUMBER_MARGIN, height: number.height + 2 * NUMBER_MARGIN },
  };
  const center = centerOf(number);
  const distanceTo = (entry: IndexedPath) => distance(endsOf(entry.path, center)[1]!, center);
  return index
    .filter((entry) => entry.key !== key && !entry.isClosed && meet(entry.box, around) && mayLend(entry.key))
    .sort((a, b) => distanceTo(a) - distanceTo(b))[0];
}

/** Counter-clockwise from the right, 0 to 360. */
export const angleBetween = (from: Point, to: Point): number => ((Math.atan2(from.y - to.y, to.x - from.x) * 180) / Math.PI + 360) % 360;
export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y);
export const centerOf = ({ x, y, width, height }: Box): Point => ({ x: x + width / 2, y: y + height / 2 });

/** The end that is farther from the point comes first. */
function endsOf(path: SVGPathElement, from: Point): Point[] {
  const matrix = path.getScreenCTM()!;
  const ends = [0, path.getTotalLength()].map((length) => path.getPointAtLength(length).matrixTransform(matrix));
  return distance(ends[0]!, from) >= distance(ends[1]!, from) ? ends : ends.reverse();
}

const meet = (a: Box, b: Box) => a.x <= b.x + b.width && b.x <= a.x + a.width && a.y <= b.y + b.height && b.y <= a.y + a.height;
