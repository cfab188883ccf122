/** Undo for a step that is added beside another step of a flowchart: into the line to the next one, or at the end of it. */
import type { Direction } from '../canvas/sheet-paper.ts';
import type { ElementAttributes } from '../cells/cell-attributes.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import type { Figure } from '../figures/figure.ts';
import {
  flowchartHorizontalGap,
  flowchartVerticalGap,
  keepRowOnPage,
  keepStepsOnPage,
  linkedNeighbourInDirection,
  pushFlowchartElementsApart,
} from '../figures/flowchart-spacing.ts';
import { AddDeleteCellOperator, type CellWithPart } from './add-delete-cells.ts';
import { getCellChanges, getObjectProperties, type CellChange, type ObjectSnapshot } from './object-changes.ts';
import { findFigure, selectCells, selectOnPaper } from './operation-targets.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

/**
 * Adds a step to a flowchart beside another one, links it up and records all of it as one
 * operation. `trackAddStepOnSide` picks the source step and the direction;
 * `trackAddLinkedFlowchartElementOperation` takes snapshots, does the work on the live figure, and
 * hands the new cells and the changes to other cells to the operation. The operation keeps the ids
 * of the figure and the source, and looks both up again for each undo or redo.
 */
const copiedStyles = [
  ...(['position', 'numberPosition', 'displayCase', 'outsideNumbers', 'fillStyle', 'strokeStyle', 'leadLineStrokeStyle'] as const),
  ...(['leadLineWidth', 'labelPosition', 'labelVAlign', 'labelHAlign', 'angle'] as const),
] satisfies (keyof ElementAttributes)[];

/**
 * Only the new step decides whether undo or redo is possible. The link and the side effects are
 * done as far as they still can be.
 */
export class AddLinkedFlowchartElementOperation implements Operation {
  private readonly figureId: string;
  private readonly sourceElementId: string;
  private readonly addElementOperator: AddDeleteCellOperator;
  private readonly addLinkOperator: AddDeleteCellOperator;
  private readonly sideEffects: readonly CellChange[];

  constructor(figure: Figure, source: ElementCell, element: CellWithPart, link: CellWithPart, sideEffects: readonly CellChange[]) {
    [this.figureId, this.sourceElementId, this.sideEffects] = [figure.id, source.id, sideEffects];
    this.addElementOperator = new AddDeleteCellOperator(element);
    this.addLinkOperator = new AddDeleteCellOperator(link);
  }

  getUndoer(ui: OperationUI): Action | undefined {
    const { services } = ui;
    const { figure, source } = this.findSource(ui);
    const deleteElement = source && this.addElementOperator.getDeleter(services, figure!);
    if (!deleteElement) return undefined;
    const deleteLink = this.addLinkOperator.getDeleter(services, figure!);
    // A change whose cell is gone or was changed since gives undefined, and `flatMap` drops it, so
    // that the others are still undone.
    const others = this.sideEffects.flatMap((change) => change.getUndoer(services) ?? []);
    return () => {
      // The step goes last: by then its own link is gone, and a line that was led to it has its
      // old target back.
      deleteLink?.();
      for (const { operator } of others) operator();
      deleteElement();
      selectCells(ui, figure!, [source]);
    };
  }

  getRedoer(ui: OperationUI): Action | undefined {
    const { services } = ui;
    const { figure, source } = this.findSource(ui);
    const addElement = source && this.addElementOperator.getAdder(services, figure!);
    if (!addElement) return undefined;
    const addLink = this.addLinkOperator.getAdder(services, figure!);
    const others = this.sideEffects.flatMap((change) => change.getRedoer(services) ?? []);
    return () => {
      // The step comes first, because the link and a line that was led to it refer to its id.
      // `addElement` returns the cell to select.
      const element = addElement();
      addLink?.();
      for (const { operator } of others) operator();
      selectCells(ui, figure!, [element]);
    };
  }

  /**
   * There is a source only where there is a figure, which is why the callers may write `figure!`
   * once they have checked the source.
   */
  private findSource({ services }: OperationUI): { readonly figure?: Figure | undefined; readonly source?: Cell | undefined } {
    const figure = findFigure(services, this.figureId);
    return { figure, source: figure?.elements.find(({ id }) => id === this.sourceElementId) };
  }
}

const opposite = { north: 'south', south: 'north', west: 'east', east: 'west' } as const satisfies Record<Direction, Direction>;

/** Where another step leads here from that side, the new one goes between the two: beside this one it would cover the other. */
export function trackAddStepOnSide(figure: Figure, step: ElementCell, direction: Direction): Operation {
  // For a new step on the north side of B, where A leads south to B: the neighbour of A in the
  // south is B, so A counts as the one before.
  const isBefore = (other: ElementCell) => linkedNeighbourInDirection(other, opposite[direction])?.element.id === step.id;
  // Searched only when the step has no neighbour of its own on that side. In the example the new
  // step is then added south of A, into the line from A to B.
  const previous = linkedNeighbourInDirection(step, direction) ? undefined : figure.elements.find(isBefore);
  return previous
    ? trackAddLinkedFlowchartElementOperation(figure, previous, opposite[direction])
    : trackAddLinkedFlowchartElementOperation(figure, step, direction);
}

/** `onAdded` can still change the new step. */
export function trackAddLinkedFlowchartElementOperation(
  figure: Figure,
  source: ElementCell,
  direction: Direction,
  onAdded?: (element: ElementCell) => void,
): Operation {
  // Taken from the whole figure before anything changes, since making room can move cells far from
  // the source. The new step and link don't exist yet, so they are not among the side effects.
  const before = [
    ...getObjectProperties<LinkCell>(figure.links, ['target', 'vertices']),
    ...getObjectProperties<ElementCell>(figure.elements, ['position', 'size']),
  ] as readonly ObjectSnapshot<Cell>[];
  const element = addStepBeside(figure, source, direction);
  // The new step has no link yet, so this is still the step that the source led to before.
  const neighbour = linkedNeighbourInDirection(source, direction);
  let ends: readonly [from: ElementCell, to: ElementCell] = [source, element];
  if (neighbour) {
    pushFlowchartElementsApart(neighbour.element, element, direction, { ignoreElements: [source] });
    // With A leading to C and a new step B, the existing line now ends at B, and the new link runs
    // from B to C. Without a neighbour, the new link runs from the source to the new step.
    neighbour.link.target = { id: element.id };
    ends = [element, neighbour.element];
  }
  const link = figure.addLink({ source: { id: ends[0].id }, target: { id: ends[1].id } }, { addToPart: false });
  keepRowOnPage(figure, source, direction);
  keepStepsOnPage(figure);
  figure.canvas.snapToCanvas(element);
  onAdded?.(element);
  if (onAdded) keepStepsOnPage(figure); // it may have grown
  // Compared only after the last adjustment, `onAdded` included, so that shifts of other cells
  // made by these calls can be undone as well.
  const sideEffects = getCellChanges(before);
  selectOnPaper(figure, [element]);
  const part = figure.service.partForCell(element);
  return new AddLinkedFlowchartElementOperation(figure, source, { cell: element, part }, { cell: link }, sideEffects);
}

/** In line with it, and with a number if it has one. */
function addStepBeside(figure: Figure, source: ElementCell, direction: Direction): ElementCell {
  // Only styles that the source has are passed on, instead of undefined for the rest. `position`
  // is among them, so the new step starts at the corner of the source.
  const styles = Object.fromEntries(copiedStyles.filter((name) => source[name] !== undefined).map((name) => [name, source[name]]));
  const model = createElementForShape('flowchartRectangle', styles);
  const { width, height } = source.size;
  // Beside a decision the step is 1.2 cm narrower than its source. The height comes from the new
  // model, not from the source.
  const size = { width: source.shape === 'decision' ? width - 1.2 * pixelsPerCm : width, height: model.size().height };
  model.resize(size.width, size.height);
  const element = figure.addCell(model, { addToPart: source.hasPart }) as ElementCell;
  // Centres the step on the source: with widths of 200 and 160, `across` is 20. To the north it
  // moves up by its own height and the gap, to the south down by the source's height and the gap.
  const [across, down] = [(width - size.width) / 2, (height - size.height) / 2];
  const ways = {
    north: [across, -size.height - flowchartVerticalGap],
    south: [across, height + flowchartVerticalGap],
    west: [-size.width - flowchartHorizontalGap, down],
    east: [width + flowchartHorizontalGap, down],
  } as const;
  element.translate(...ways[direction]);
  return element;
}
