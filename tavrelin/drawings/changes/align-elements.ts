/** Lines elements up, or spreads them at equal gaps, each in one undo step. What the user has grouped moves as one. */
import { boundsOf, unite, type Box } from '../cells/box-geometry.ts';
import type { ElementCell } from '../cells/cell.ts';
import { moveTogether } from '../cells/move-together.ts';
import type { Figure } from '../figures/figure.ts';
import { trackMoveOperation } from './cell-operations.ts';
import type { UndoStack } from './undo-stack.ts';

export type Axis = 'x' | 'y';
/** "min" is left or top. */
export type AlignMode = 'min' | 'center' | 'max';

export interface ElementsToAlign {
  readonly undoStack: UndoStack;
  readonly figure: Figure;
  readonly elements: readonly ElementCell[];
  /** On the sheet; otherwise within the box that holds all of them. */
  readonly isToSheet: boolean;
}

interface Unit {
  readonly elements: readonly ElementCell[];
  readonly box: Box;
}

const lengths = { x: 'width', y: 'height' } as const;
const shares: Readonly<Record<AlignMode, number>> = { min: 0, center: 0.5, max: 1 };

const boxOf = ({ position, size, angle }: ElementCell): Box => boundsOf({ ...position, ...size, angle });

/** A group counts as one only when all of it is there. Locked elements stay where they are. */
function unitsOf({ figure, elements }: ElementsToAlign): readonly Unit[] {
  const free = new Set(elements.filter(({ isLocked }) => !isLocked));
  const groups = Map.groupBy(figure.elements, ({ groupID }) => groupID);
  const isWhole = ({ groupID }: ElementCell) => !!groupID && groups.get(groupID)!.every((member) => free.has(member));
  const units = Map.groupBy(free, (element) => (isWhole(element) ? element.groupID : element));
  return Array.from(units.values(), (members) => ({ elements: members, box: unite(members.map(boxOf)) }));
}

function moveUnits({ undoStack, figure }: ElementsToAlign, axis: Axis, moves: readonly (readonly [unit: Unit, place: number])[]): void {
  const moved = moves.flatMap(([{ elements }]) => elements);
  const operation = trackMoveOperation(figure, moved, () => {
    for (const [{ elements, box }, place] of moves) {
      const way = place - box[axis];
      moveTogether(elements, axis === 'x' ? way : 0, axis === 'y' ? way : 0);
    }
  });
  if (operation) undoStack.add(operation);
}

export function alignElements(aligned: ElementsToAlign, axis: Axis, mode: AlignMode): void {
  const units = unitsOf(aligned);
  const { width, height } = aligned.figure.canvas;
  const whole = aligned.isToSheet ? { x: 0, y: 0, width, height } : unite(units.map(({ box }) => box));
  const length = lengths[axis];
  const placeOf = ({ box }: Unit) => whole[axis] + (whole[length] - box[length]) * shares[mode];
  moveUnits(
    aligned,
    axis,
    units.map((unit) => [unit, placeOf(unit)]),
  );
}

/** The first and the last stay, except on the sheet. */
export function distributeElements(aligned: ElementsToAlign, axis: Axis): void {
  const { figure, isToSheet } = aligned;
  const units = unitsOf(aligned).toSorted((a, b) => a.box[axis] - b.box[axis]);
  if (units.length < (isToSheet ? 1 : 3)) return;
  const length = lengths[axis];
  const inner = isToSheet ? units : units.slice(1, -1);
  const [first, last] = [units[0]!.box, units.at(-1)!.box];
  const [start, end] = isToSheet ? [0, figure.canvas[length]] : [first[axis] + first[length], last[axis]];
  const gap = (end - start - inner.reduce((sum, { box }) => sum + box[length], 0)) / (inner.length + 1);
  let cursor = start;
  const moves = inner.map((unit) => {
    const place = cursor + gap;
    cursor = place + unit.box[length];
    return [unit, place] as const;
  });
  moveUnits(aligned, axis, moves);
}
