/** Cells that come and go, with undo. They come back under their ids. */
import { captureException } from '../../common/report.ts';
import type { Cell } from '../cells/cell.ts';
import { isElementJson, type StoredCell } from '../cells/stored-drawings.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { clone } from './object-changes.ts';
import { findCell, findFigure, selectCells } from './operation-targets.ts';
import { copyPart, restorePart, type PartCopy } from './part-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

/** With its part, undo and redo also take away and bring back a part that no other cell shows. */
export interface CellWithPart {
  readonly cell: Cell;
  readonly part?: DocumentPart | undefined;
  /** The part is never taken away, and brought back only if it went in the meantime. */
  readonly isPartKept?: boolean;
}

/** One cell, and the part that came with it. */
export class AddDeleteCellOperator {
  readonly cellJson: StoredCell;
  private readonly partData: PartCopy | undefined;
  private readonly isPartKept: boolean;

  constructor({ cell, part, isPartKept = false }: CellWithPart) {
    // The copy is taken now, so the cell must still be as undo or redo should bring it back. A
    // part that isn't the cell's own is reported and left out; the cell is handled without it.
    [this.cellJson, this.isPartKept] = [cell.toJSON(), isPartKept];
    if (part && part.id === cell.partId) this.partData = copyPart(part);
    else if (part) captureException('Cell is not attached to part', { cellPartId: cell.partId, partId: part.id });
  }

  get isElement(): boolean {
    return isElementJson(this.cellJson);
  }

  getDeleter(services: DrawingDocument, figure: Figure): Action | undefined {
    // Nothing to do if the cell has gone already. The action looks again, because an earlier one
    // in the same batch can have taken the cell away.
    if (!findCell(services, this.cellJson.id)) return undefined;
    return () => {
      const cell = findCell(services, this.cellJson.id); // a link goes with its elements
      if (cell) figure.deleteCell(cell);
      // Looked up after the cell has gone, so that this cell no longer counts as one that shows
      // the part.
      const part = this.partData && services.parts.findPartById(this.partData.id);
      if (part && !this.isPartKept && !services.drawings.cellsForPart(part)) part.delete();
    };
  }

  getAdder(services: DrawingDocument, figure: Figure): (() => Cell) | undefined {
    if (findCell(services, this.cellJson.id)) return undefined;
    return () => {
      const { cellJson, partData } = this;
      // The part comes back first, so the cell finds it when it enters the graph.
      if (partData) restorePart(services, partData, figure.partSeries!);
      // A stored `z` replaces the 0. The graph gets a clone, which keeps `cellJson` fit for the
      // next undo or redo.
      figure.canvas.graph.addCell({ z: 0, ...clone(cellJson) });
      return findCell(services, cellJson.id)!;
    };
  }
}

abstract class AddDeleteCellsOperation implements Operation {
  private readonly figureId: string;
  private readonly ops: readonly AddDeleteCellOperator[];

  constructor(figure: Figure, cells: readonly CellWithPart[]) {
    // Only the id is kept; the figure is looked up for each undo or redo. If it is gone, there is
    // no action.
    this.figureId = figure.id;
    this.ops = cells.map((entry) => new AddDeleteCellOperator(entry));
  }

  abstract getUndoer(ui: OperationUI): Action | undefined;
  abstract getRedoer(ui: OperationUI): Action | undefined;

  protected getDeleter(ui: OperationUI): Action | undefined {
    const figure = findFigure(ui.services, this.figureId);
    // Cells that are already gone give no deleter and drop out. If none remains, the whole step
    // has no action.
    const deleters = figure ? this.ops.flatMap((op) => op.getDeleter(ui.services, figure) ?? []) : [];
    if (!deleters.length) return undefined;
    return () => {
      for (const deleteCell of deleters) deleteCell();
      ui.activeFigure = figure!;
    };
  }

  /** Links find their elements. */
  protected getAdder(ui: OperationUI): Action | undefined {
    const figure = findFigure(ui.services, this.figureId);
    // A stored order of link, A, B becomes A, B, link; within each group the order stays.
    const ops = [...this.ops.filter(({ isElement }) => isElement), ...this.ops.filter(({ isElement }) => !isElement)];
    const adders = figure ? ops.flatMap((op) => op.getAdder(ui.services, figure) ?? []) : [];
    if (!adders.length) return undefined;
    // All cells are added before the selection is made, since the list is an argument of the call.
    return () =>
      selectCells(
        ui,
        figure!,
        adders.map((add) => add()),
      );
  }
}

/**
 * Records cells that are on the sheet already; creating it adds nothing.
 */
export class AddCellsOperation extends AddDeleteCellsOperation {
  getUndoer(ui: OperationUI): Action | undefined {
    return this.getDeleter(ui);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAdder(ui);
  }
}

/** Name the links too that go with the elements, or use `trackDeleteCellsOperation`. */
export class DeleteCellsOperation extends AddDeleteCellsOperation {
  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAdder(ui);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getDeleter(ui);
  }
}

/** With the links on them. */
export function trackDeleteCellsOperation(figure: Figure, cells: readonly Cell[]): Operation | undefined {
  const ids = new Set(cells.map(({ id }) => id));
  const isOnThem = ({ source, target }: Figure['links'][number]) => ids.has(source?.id ?? '') || ids.has(target?.id ?? '');
  // Goes through the figure's own cells, so a link that is both named and attached is listed once.
  // A link goes if either of its ends is on a named cell.
  const going = figure.nonFigureCells.filter((cell) => ids.has(cell.id) || (cell.isLink && isOnThem(cell)));
  if (!going.length) return undefined;
  // Must be built before the cells are deleted: it copies them and asks for their parts. The parts
  // stay, on redo as well.
  const operation = new DeleteCellsOperation(
    figure,
    going.map((cell) => ({ cell, part: figure.service.partForCell(cell), isPartKept: true })),
  );
  figure.deleteCells(going);
  return operation;
}
