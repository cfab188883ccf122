/** Undo for turning cells into another stencil. Steps of flowcharts that were never named get the name of their new kind. */
import type { ElementCell } from '../cells/cell.ts';
import { stencilFromName } from '../cells/stencils.ts';
import { shapeNamed } from '../cells/stencil-shape.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { ChangeCellsOperation } from './cell-operations.ts';
import { isEqual, trackCellChanges, type CellChange } from './object-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

interface StencilPartNameChange {
  readonly partId: string;
  readonly oldName: string;
  readonly newName: string;
}

export class ChangeStencilOperation implements Operation {
  /**
   * Does the selecting and the changing of the cells; this class only adds the part names to it.
   */
  private readonly cells: ChangeCellsOperation;
  private readonly partNameChanges: readonly StencilPartNameChange[];

  constructor(figure: Figure, cellChanges: readonly CellChange[], partNameChanges: readonly StencilPartNameChange[]) {
    this.cells = new ChangeCellsOperation(figure, cellChanges);
    this.partNameChanges = partNameChanges;
  }

  getUndoer(ui: OperationUI): Action | undefined {
    // The pair is the name expected now and the name to set. Undo expects the new one, redo the
    // old one.
    return this.withNames(ui, this.cells.getUndoer(ui), ({ newName, oldName }) => [newName, oldName]);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.withNames(ui, this.cells.getRedoer(ui), ({ newName, oldName }) => [oldName, newName]);
  }

  private withNames(
    { services }: OperationUI,
    changeCells: Action | undefined,
    namesOf: (change: StencilPartNameChange) => readonly [present: string, next: string],
  ): Action | undefined {
    // The names follow the cells: if no cell can be changed, no part is renamed either.
    if (!changeCells) return undefined;
    return () => {
      changeCells();
      for (const change of this.partNameChanges) {
        const part = services.parts.findPartById(change.partId);
        const [present, next] = namesOf(change);
        // A part that is gone or has another name by now is passed over, and the others are still
        // renamed. If "Process" became "Decision" and the user then typed "Check stock", undo
        // keeps "Check stock".
        if (part && isEqual(part.name, present)) part.name = next;
      }
    };
  }
}

export function trackChangeStencilOperation(figure: Figure, cells: readonly ElementCell[], stencilName: string): Operation | undefined {
  const stencil = stencilFromName(stencilName);
  const cellChanges: CellChange[] = [];
  const partNameChanges: StencilPartNameChange[] = [];
  for (const cell of cells) {
    // Read before the cell is converted, as both the text check and the old default name need the
    // former shape.
    const { shape: oldShape } = cell;
    const properties = stencil.getConversionProperties(cell);
    // True only when the conversion sets a shape and leads from one that shows just a number to
    // one that does not. The label then joins the other values, so it is tracked and undone with
    // them.
    const getsText = properties.shape && shapeNamed(oldShape).isNumberOnly && !shapeNamed(properties.shape).isNumberOnly;
    const values = getsText ? { ...properties, label: '' } : properties;
    // The names come from the very values that are assigned, so nothing is set that undo does not
    // know of.
    const { changes } = trackCellChanges([cell], Object.keys(values) as (keyof ElementCell)[], () => Object.assign(cell, values));
    cellChanges.push(...changes);
    // `shapeData` is read after the conversion and describes the new kind. Turning a step into
    // something that is no flowchart stencil leaves the part's name alone.
    const part = cell.shapeData.isFlowChartStencil ? figure.service.partForCell(cell) : undefined;
    if (part) partNameChanges.push(...renameUnnamedPart(part, shapeNamed(oldShape).partName, cell.shapeData.partName));
  }
  return cellChanges.length ? new ChangeStencilOperation(figure, cellChanges, partNameChanges) : undefined;
}

function renameUnnamedPart(part: DocumentPart, defaultName: string, nextName: string): StencilPartNameChange[] {
  const { id: partId, name: oldName } = part;
  // Any name other than the old default counts as given by the user and stays. When two cells of
  // one kind show the same part, the first renames it and the second finds the new name here and
  // records nothing.
  if (oldName !== defaultName || defaultName === nextName) return [];
  part.name = nextName;
  // The new name is read back from the part, so that undo compares with what the part really
  // holds.
  return [{ partId, oldName, newName: part.name }];
}
