/**
 * Undoable changes of cells. The `track…` functions, here and in the files beside, make the change and give the operation to add to
 * the undo stack, or undefined when nothing changed. Operations made with `new` record what the caller has done already.
 */
import type { Cell, ElementCell } from '../cells/cell.ts';
import { linksBetween } from '../cells/move-together.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { getCellChanges, getObjectProperties, isEqual, trackCellChanges, type CellChange, type ObjectSnapshot } from './object-changes.ts';
import { findCell, findFigure, selectCells } from './operation-targets.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

/** Undo and redo select `selectCells`, or else the changed cells. */
export class ChangeCellsOperation implements Operation {
  /**
   * Only ids are kept. The figure is looked up by id whenever undo or redo is asked for, so the
   * operation holds no figure object that may have gone by then.
   */
  private readonly figureId: string;
  private readonly changes: readonly CellChange[];
  private readonly selectCellIds: ReadonlySet<string> | undefined;

  constructor(figure: Figure, changes: readonly CellChange[], cellsToSelect?: readonly Cell[]) {
    this.figureId = figure.id;
    this.changes = changes;
    // Left undefined when no cells were named, which makes `getAction` select the changed cells.
    // An empty list gives an empty set instead, and then nothing is selected.
    this.selectCellIds = cellsToSelect && new Set(cellsToSelect.map(({ id }) => id));
  }

  getUndoer(ui: OperationUI): Action | undefined {
    // Undone last first, so that two changes of one cell end at its earliest state. `map` has made
    // a new array, so the reversal leaves `changes` in order for redo.
    return this.getAction(ui, this.changes.map((change) => change.getUndoer(ui.services)).reverse());
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(
      ui,
      this.changes.map((change) => change.getRedoer(ui.services)),
    );
  }

  /**
   * Changes that answer undefined are left out and the rest still run: with three changes and one
   * undefined answer, two are applied. Without a figure or with no answer left there is no action
   * at all.
   */
  private getAction(ui: OperationUI, answers: readonly ReturnType<CellChange['getUndoer']>[]): Action | undefined {
    const figure = findFigure(ui.services, this.figureId);
    const operators = answers.filter((answer) => answer !== undefined);
    if (!figure || !operators.length) return undefined;
    return () => {
      const { selectCellIds } = this;
      const changed = operators.map(({ cell }) => cell);
      // Ids are matched against the cells the figure has now, so a cell that is no longer in it
      // drops out of the selection.
      selectCells(ui, figure, selectCellIds ? figure.cells.filter(({ id }) => selectCellIds.has(id)) : changed);
      const { graph } = figure.canvas;
      graph.startBatch('change'); // at its end links jump anew over the others
      for (const { operator } of operators) operator();
      graph.stopBatch('change');
    };
  }
}

export function trackCellChangeOperation<C extends Cell>(
  figure: Figure,
  cells: readonly C[],
  names: readonly (keyof C)[],
  change: () => unknown,
  cellsToSelect?: readonly Cell[],
): Operation | undefined {
  // `names` has to cover every attribute that `change` touches, because only these are compared
  // and can be undone.
  const { changes } = trackCellChanges(cells, names, change);
  return changes.length ? new ChangeCellsOperation(figure, changes, cellsToSelect) : undefined;
}

/** With the bends of links between them, which keep their course. */
export function trackMoveOperation(figure: Figure, elements: readonly ElementCell[], move: () => unknown): Operation | undefined {
  // Both snapshots come before `move`, as the old positions and bends cannot be had afterwards.
  // The links are recorded as well because their vertices may shift with the elements at both
  // ends.
  const before = [...getObjectProperties(elements, ['position']), ...getObjectProperties(linksBetween(elements), ['vertices'])];
  move();
  const changes = getCellChanges(before as readonly ObjectSnapshot[] as readonly ObjectSnapshot<Cell>[]);
  // The elements are passed for selection, so undo does not also select links whose bends changed.
  // A move that changes nothing gives undefined, and aligning what is aligned already adds no undo
  // step.
  return changes.length ? new ChangeCellsOperation(figure, changes, elements) : undefined;
}

/** The part was renamed where a cell shows it. */
export class SetPartNameViaCellOperation implements Operation {
  private readonly figureId: string;
  private readonly partId: string;
  private readonly cellId: string;
  private readonly oldName: string;
  private readonly newName: string;

  constructor(figure: Figure, part: DocumentPart, cell: Cell, oldName: string, newName: string) {
    [this.figureId, this.partId, this.cellId] = [figure.id, part.id, cell.id];
    [this.oldName, this.newName] = [oldName, newName];
  }

  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.newName, this.oldName);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.oldName, this.newName);
  }

  /**
   * `present` is the name the part must still have. After a rename from "A" to "B", undo asks for
   * "B" and sets "A"; if the part is called "C" by now, there is no action and "C" stays.
   */
  private getAction(ui: OperationUI, present: string, next: string): Action | undefined {
    const { services } = ui;
    const [figure, cell] = [findFigure(services, this.figureId), findCell(services, this.cellId)];
    const part = services.parts.findPartById(this.partId);
    if (!figure || !cell || !part || !isEqual(part.name, present)) return undefined;
    return () => {
      selectCells(ui, figure, [cell]);
      part.name = next;
    };
  }
}
