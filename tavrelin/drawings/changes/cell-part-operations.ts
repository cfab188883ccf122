/** Undo for giving a cell a part of its own, and for taking it away again. The cell goes on showing the text that it showed. */
import type { Cell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { findCell, findFigure, selectCells } from './operation-targets.ts';
import { copyPart, restorePart, type PartCopy } from './part-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

export class AddCellToPartOperation implements Operation {
  private readonly figureId: string;
  private readonly cellId: string;
  /**
   * The cell's own label from before it got the part, which undo puts back. It is undefined if the
   * cell had none.
   */
  private readonly cellLabel: string | undefined;
  private readonly partData: PartCopy;

  constructor(figure: Figure, cell: Cell, part: DocumentPart, cellLabel: string | undefined) {
    [this.figureId, this.cellId, this.cellLabel] = [figure.id, cell.id, cellLabel];
    // Copied when the operation is made, so the part must have its name by then. Redo builds the
    // part again from this copy.
    this.partData = copyPart(part);
  }

  getUndoer(ui: OperationUI): Action | undefined {
    const { services } = ui;
    const [figure, cell] = [findFigure(services, this.figureId), findCell(services, this.cellId)];
    const part = services.parts.findPartById(this.partData.id);
    if (!figure || !cell || !part) return undefined;
    return () => {
      cell.label = this.cellLabel;
      // The cell lets go of the part before the cells of that part are asked for, so that it does
      // not count as one that still shows it.
      cell.partId = undefined;
      if (!services.drawings.cellsForPart(part)) part.delete(); // another may have been merged into it
      selectCells(ui, figure, [cell]);
    };
  }

  /**
   * Unlike undo, redo does not ask for the part to exist, since undo may have deleted it.
   */
  getRedoer(ui: OperationUI): Action | undefined {
    const { services } = ui;
    const [figure, cell] = [findFigure(services, this.figureId), findCell(services, this.cellId)];
    if (!figure || !cell) return undefined;
    return () => {
      // The part comes back before the cell refers to its id. The figure must have a part series
      // here, as it had when the part was created.
      restorePart(services, this.partData, figure.partSeries!);
      cell.label = undefined;
      cell.partId = this.partData.id;
      selectCells(ui, figure, [cell]);
    };
  }
}

/** The new part takes over the cell's label as its name. */
export function trackAddCellToPartOperation(figure: Figure, cell: Cell): Operation {
  // Read before the label is cleared below, because it becomes the part's name and is also what
  // undo restores.
  const { label } = cell;
  const part = figure.partSeries!.createPart();
  part.name = label ?? '';
  cell.label = undefined;
  cell.partId = part.id;
  return new AddCellToPartOperation(figure, cell, part, label);
}

export class RemoveCellFromPartOperation implements Operation {
  private readonly figureId: string;
  private readonly partId: string;
  private readonly cellId: string;
  /**
   * Tells undo whether the label on the detached cell was its own or was only copied from the
   * part.
   */
  private readonly hadLabel: boolean;

  /** Before the cell is detached. */
  constructor(figure: Figure, part: DocumentPart, cell: Cell) {
    [this.figureId, this.partId, this.cellId, this.hadLabel] = [figure.id, part.id, cell.id, cell.hasLabel];
  }

  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, (cell, part) => {
      cell.partId = part.id;
      // A label that detaching filled in is taken away again, so a cell without a label that got
      // "Valve" from its part loses it on undo. A label that was there before, or that differs
      // from the part's name by now, stays.
      if (!this.hadLabel && cell.label === part.name) cell.label = undefined;
    });
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, detachCell);
  }

  private getAction(ui: OperationUI, change: (cell: Cell, part: DocumentPart) => void): Action | undefined {
    const { services } = ui;
    const [figure, cell] = [findFigure(services, this.figureId), findCell(services, this.cellId)];
    const part = services.parts.findPartById(this.partId);
    if (!figure || !cell || !part) return undefined;
    return () => {
      change(cell, part);
      selectCells(ui, figure, [cell]);
    };
  }
}

export function trackRemoveCellFromPartOperation(figure: Figure, part: DocumentPart, cell: Cell): Operation {
  // Made before detaching, because `detachCell` may write a label and `hadLabel` would then be
  // wrong.
  const operation = new RemoveCellFromPartOperation(figure, part, cell);
  detachCell(cell, part);
  return operation;
}

export function detachCell(cell: Cell, part: DocumentPart): void {
  // The name is copied while the part is still at hand, and a label of the cell's own is not
  // overwritten. Callers that delete the part must therefore detach its cells first.
  if (!cell.hasLabel) cell.label = part.name;
  cell.partId = undefined;
}
