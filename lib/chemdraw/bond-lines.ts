/** The strokes that show a bond: as many as it has side by side, or a wedge that leaves the plane of the page. */
import { orderOf, pointOf, type CdxmlDrawing, type Point } from './cdxml-drawing.ts';

export interface Stroke {
  readonly x1: number;
  readonly y1: number;
  readonly x2: number;
  readonly y2: number;
}

/** Points between two bonds side by side, and as wide as a wedge ends. */
const GAP = 5;
const WEDGE_STROKES = 6;

export function linesOf(drawing: CdxmlDrawing, bond: Element): readonly Stroke[] {
  const [one, other] = drawing.endsOf(bond).map(pointOf) as [Point, Point];
  const wedge = /^Wedge(dHash)?(Begin|End)$/.exec(bond.getAttribute('Display') ?? '');
  if (wedge) return wedge[2] === 'Begin' ? wedgeOf(one, other, !!wedge[1]) : wedgeOf(other, one, !!wedge[1]);
  const across = acrossOf(one, other);
  const count = Math.ceil(orderOf(bond));
  return Array.from({ length: count }, (_, index) => lineAt(one, other, across, index - (count - 1) / 2));
}

/** Stands across the line from one to the other and is as long as a gap. */
function acrossOf(one: Point, other: Point): Point {
  const length = Math.hypot(one.x - other.x, one.y - other.y) || 1;
  return { x: ((one.y - other.y) * GAP) / length, y: ((other.x - one.x) * GAP) / length };
}

const lineAt = (one: Point, other: Point, { x, y }: Point, shift: number): Stroke => ({
  x1: one.x + x * shift,
  y1: one.y + y * shift,
  x2: other.x + x * shift,
  y2: other.y + y * shift,
});

/** Solid towards the reader, hashed away from him. */
function wedgeOf(tip: Point, end: Point, isHashed: boolean): readonly Stroke[] {
  const across = acrossOf(tip, end);
  return Array.from({ length: WEDGE_STROKES }, (_, index) => {
    const part = index / (WEDGE_STROKES - 1);
    if (!isHashed) return { ...lineAt(tip, end, across, part - 0.5), x1: tip.x, y1: tip.y };
    const centre = { x: tip.x + (end.x - tip.x) * part, y: tip.y + (end.y - tip.y) * part };
    const half = { x: (across.x * part) / 2, y: (across.y * part) / 2 };
    return { x1: centre.x - half.x, y1: centre.y - half.y, x2: centre.x + half.x, y2: centre.y + half.y };
  });
}
