/** Keeps linked steps of a flowchart apart when one of them grows or another is put beside it. None of it records undo steps. */
import type { dia } from '@joint/core';
import type { Direction } from '../canvas/sheet-paper.ts';
import type { Box } from '../cells/box-geometry.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import { wrapCell, type ElementCell, type LinkCell } from '../cells/cell.ts';
import type { CellModel } from '../cells/graph-models.ts';
import { moveTogether } from '../cells/move-together.ts';
import type { Figure } from './figure.ts';
import { isFlowchartStep } from './flowchart-order.ts';

export const flowchartHorizontalGap = Math.round(pixelsPerCm * 1.75);
export const flowchartVerticalGap = Math.round(pixelsPerCm * 0.6);

interface Side {
  /** The coordinate in which the neighbour lies on this side. */
  readonly axis: 'x' | 'y';
  /** 1: to the right or below. */
  readonly sign: 1 | -1;
  readonly gap: number;
}

const sides: Readonly<Record<Direction, Side>> = {
  north: { axis: 'y', sign: -1, gap: flowchartVerticalGap },
  south: { axis: 'y', sign: 1, gap: flowchartVerticalGap },
  west: { axis: 'x', sign: -1, gap: flowchartHorizontalGap },
  east: { axis: 'x', sign: 1, gap: flowchartHorizontalGap },
};

const rangeOf = ({ x, y, width, height }: Box, axis: 'x' | 'y'): readonly [start: number, end: number] =>
  axis === 'x' ? [x, x + width] : [y, y + height];

/** From the edge that looks to the neighbour; negative when they overlap. */
function gapBetween(element: Box, neighbour: Box, { axis, sign }: Side): number {
  const [[start, end], [from, to]] = [rangeOf(element, axis), rangeOf(neighbour, axis)];
  return sign > 0 ? from - end : start - to;
}

function liesOn({ axis, sign }: Side, element: Box, other: Box): boolean {
  const across = axis === 'x' ? 'y' : 'x';
  const [[start, end], [from, to]] = [rangeOf(element, across), rangeOf(other, across)];
  const centre = (box: Box) => (rangeOf(box, axis)[0] + rangeOf(box, axis)[1]) / 2;
  return from <= end && to >= start && (centre(other) - centre(element)) * sign > 0;
}

const outgoingLinks = ({ model, graph }: ElementCell): readonly LinkCell[] =>
  (graph?.getConnectedLinks(model as dia.Cell, { outbound: true }) ?? []).map((link) => wrapCell(link as CellModel) as LinkCell);

/** The one step that is linked on that side. A link with a bend leads to where it turns first. */
export function linkedNeighbourInDirection(
  element: ElementCell,
  direction: Direction,
): { readonly link: LinkCell; readonly element: ElementCell } | undefined {
  const found = outgoingLinks(element).map((link) => ({ link, element: link.getTargetElement() }));
  if (!found.every((neighbour): neighbour is { link: LinkCell; element: ElementCell } => !!neighbour.element)) return undefined;
  const there = found.filter(({ link, element: target }) => {
    const [bend] = link.vertices ?? [];
    return liesOn(sides[direction], element.getBBox(), bend ? { ...bend, width: 0, height: 0 } : target.getBBox());
  });
  return there.length === 1 ? there[0] : undefined;
}

/** Moves the neighbour and all steps after it, when there is not enough room; gives what moved. */
export function pushFlowchartElementsApart(
  neighbour: ElementCell,
  element: ElementCell,
  direction: Direction,
  { ignoreElements = [] }: { readonly ignoreElements?: readonly ElementCell[] } = {},
): readonly ElementCell[] {
  const side = sides[direction];
  const missing = side.gap - gapBetween(element.getBBox(), neighbour.getBBox(), side);
  if (missing <= 0) return [];
  const met = new Set<ElementCell>();
  const follow = (step: ElementCell | undefined): void => {
    if (!step || met.has(step) || !isFlowchartStep(step)) return;
    met.add(step);
    for (const link of outgoingLinks(step)) follow(link.getTargetElement());
  };
  follow(neighbour);
  const moved = [...met].filter((step) => !ignoreElements.includes(step));
  const way = missing * side.sign;
  moveTogether(moved, side.axis === 'x' ? way : 0, side.axis === 'y' ? way : 0);
  return moved;
}

/** Around a change of the element's size. */
export function keepFlowchartSpacing(element: ElementCell, resize: () => void): void {
  const directions = Object.keys(sides) as Direction[];
  const neighbours = directions.map((direction) => linkedNeighbourInDirection(element, direction)?.element);
  const edge = ({ axis, sign }: Side) => rangeOf(element.getBBox(), axis)[sign > 0 ? 1 : 0];
  const before = directions.map((direction) => edge(sides[direction]));
  resize();
  directions.forEach((direction, index) => {
    const neighbour = neighbours[index];
    if (neighbour && edge(sides[direction]) !== before[index])
      pushFlowchartElementsApart(neighbour, element, direction, { ignoreElements: [element] });
  });
}

/** Steps that were pushed beyond the foot of the page would be out of reach: all of them move closer together. */
export function keepStepsOnPage({ canvas, elements, element: label }: Pick<Figure, 'canvas' | 'elements' | 'element'>): void {
  const steps = elements.filter((step) => isFlowchartStep(step) && !step.isLocked).map((step) => ({ step, box: step.getBBox() }));
  const lowest = steps.reduce((low, each) => (each.box.y + each.box.height > low.box.y + low.box.height ? each : low), steps[0]!);
  if (!lowest || lowest.box.y + lowest.box.height <= canvas.height) return;
  const top = Math.min(...steps.map(({ box }) => box.y));
  const foot = label.position.y > canvas.height / 2 ? label.position.y : canvas.height;
  const share = Math.max(0, foot - lowest.box.height - top) / (lowest.box.y - top || 1);
  for (const { step, box } of steps) step.translate(0, (box.y - top) * (share - 1));
}

/** The outline of the last one lies half outside of it. Pixels. */
const OUTLINE = 2;

/** Steps beside the given one that don't fit the page become narrower, each as much as the others, and higher where their words need it. */
export function keepRowOnPage({ canvas }: Pick<Figure, 'canvas'>, step: ElementCell, direction: Direction): void {
  const { axis, sign, gap } = sides[direction];
  if (axis === 'y') return;
  const row: ElementCell[] = [];
  let next = linkedNeighbourInDirection(step, direction)?.element;
  while (next && next.id !== step.id && !row.some(({ id }) => id === next!.id)) {
    row.push(next);
    next = linkedNeighbourInDirection(next, direction)?.element;
  }
  const { x, width } = step.getBBox();
  let edge = sign > 0 ? x + width : x;
  const room = (sign > 0 ? canvas.width - edge : edge) - OUTLINE;
  const share = room / row.reduce((sum, { size }) => sum + gap + size.width, 0);
  if (!(share < 1)) return;
  for (const each of row) {
    const { size, position } = each;
    const narrow = size.width * share;
    edge += gap * share * sign;
    each.position = { x: sign > 0 ? edge : edge - narrow, y: position.y };
    edge += narrow * sign;
    keepFlowchartSpacing(each, () => {
      each.resize(narrow, size.height);
      canvas.autosizeElement(each, 'vertical');
      if (each.size.height < size.height) each.resize(narrow, size.height);
    });
  }
}
