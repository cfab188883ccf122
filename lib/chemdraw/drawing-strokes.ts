/** What a stroke of a tool adds to a drawing: bonds in the usual angles, and rings on whatever is there. */
import { distance, orderOf, pointOf, type BondOrder, type CdxmlDrawing, type Point } from './cdxml-drawing.ts';

const STEP = Math.PI / 6;

const towards = (from: Point, angle: number, length: number): Point => ({
  x: from.x + Math.cos(angle) * length,
  y: from.y + Math.sin(angle) * length,
});
const angleTo = (from: Point, to: Point): number => Math.atan2(to.y - from.y, to.x - from.x);

/** The direction with the most room: a chain goes on in zigzag. */
function freeAngle(drawing: CdxmlDrawing, atom: Element): number {
  const taken = drawing.neighbours(atom).map((other) => angleTo(pointOf(atom), pointOf(other)));
  if (!taken.length) return -STEP;
  if (taken.length === 1) return taken[0]! + 4 * STEP * (Math.sin(taken[0]!) > 0 ? -1 : 1);
  const sorted = taken.toSorted((one, other) => one - other);
  const gaps = sorted.map((angle, index) => ({ angle, size: (sorted[index + 1] ?? sorted[0]! + 2 * Math.PI) - angle }));
  const widest = gaps.reduce((best, gap) => (gap.size > best.size + 0.01 ? gap : best));
  return widest.angle + widest.size / 2;
}

/** From a place or an atom there to another, or on its own when the pointer has hardly moved. */
export function drawBond(drawing: CdxmlDrawing, from: Point, to: Point, order: BondOrder): void {
  const { bondLength } = drawing;
  const start = drawing.ensureAtom(from);
  const target = drawing.atomNear(to);
  const isShort = distance(from, to) < bondLength / 3;
  if (target && target !== start) return drawing.ensureBond(start, target, order);
  const angle = isShort ? freeAngle(drawing, start) : Math.round(angleTo(pointOf(start), to) / STEP) * STEP;
  drawing.ensureBond(start, drawing.ensureAtom(towards(pointOf(start), angle, bondLength)), order);
}

/** On a bond it shares that bond, on an atom it hangs there. An aromatic one gets double bonds where its atoms have none yet. */
export function drawRing(drawing: CdxmlDrawing, place: Point | Element, size: number, isAromatic: boolean): void {
  const { bondLength } = drawing;
  const turn = (2 * Math.PI) / size;
  const isElement = place instanceof Element;
  let [start, angle]: [Point, number] = [isElement ? pointOf(place) : place, 0];
  if (isElement && place.tagName === 'b') {
    const [one, other] = drawing.endsOf(place).map(pointOf) as [Point, Point];
    [start, angle] = isRoomLeft(drawing, one, other) ? [one, angleTo(one, other)] : [other, angleTo(other, one)];
  } else if (isElement) angle = freeAngle(drawing, place) - (Math.PI - turn) / 2;
  else {
    const radius = bondLength / (2 * Math.sin(turn / 2));
    start = towards(place, -Math.PI / 2, radius);
    angle = turn / 2;
  }
  const corners = [start];
  for (let index = 1; index < size; index++) corners.push(towards(corners.at(-1)!, angle + turn * (index - 1), bondLength));
  const atoms = corners.map((corner) => drawing.ensureAtom(corner));
  const isSaturated = (atom: Element) => drawing.bondsOf(atom).some((bond) => orderOf(bond) > 1);
  atoms.forEach((atom, index) => {
    const next = atoms[(index + 1) % size]!;
    drawing.ensureBond(atom, next, isAromatic && !isSaturated(atom) && !isSaturated(next) ? 2 : 1);
  });
}

/** Whether the side on which a ring from one to the other would lie has fewer atoms. */
function isRoomLeft(drawing: CdxmlDrawing, one: Point, other: Point): boolean {
  const sideOf = ({ x, y }: Point) => Math.sign((other.x - one.x) * (y - one.y) - (other.y - one.y) * (x - one.x));
  return drawing.atoms.reduce((sum, atom) => sum + sideOf(pointOf(atom)), 0) <= 0;
}
