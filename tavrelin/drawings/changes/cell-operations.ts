/**
 * Undoable changes of cells and sheets. The `track…` functions make the change and give the operation to add to the undo stack,
 * or undefined when nothing changed. Operations made with `new` record what the caller has done already.
 */
import type { DocumentPart } from '../figures/parts-service.ts';
import type { Cell, ElementCell } from '../cells/cell.ts';
import type { DrawingClipboard, PasteOptions } from './drawing-clipboard.ts';
import type { Figure } from '../figures/figure.ts';
import type { CellChange } from './object-changes.ts';
import type { Direction } from '../canvas/sheet-paper.ts';
import type { Sheet } from '../figures/sheet.ts';
import type { Operation } from './undo-stack.ts';

/** With its part, undo and redo also take away and bring back a part that no other cell shows. */
export interface CellWithPart {
  readonly cell: Cell;
  readonly part?: DocumentPart | undefined;
}

export interface CellOperationClasses {
  ChangeCellsOperation: new (figure: Figure, changes: readonly CellChange[], selectCells?: readonly Cell[]) => Operation;
  AddCellsOperation: new (figure: Figure, cells: readonly CellWithPart[]) => Operation;
  /** Name the links too that went with the elements. */
  DeleteCellsOperation: new (figure: Figure, cells: readonly CellWithPart[]) => Operation;
  SetPartNameViaCellOperation: new (figure: Figure, part: DocumentPart, cell: Cell, oldName: string, newName: string) => Operation;
}

export interface CellOperationFunctions {
  /** Undo and redo select `selectCells`, or else the changed cells. */
  trackCellChangeOperation<C extends Cell>(
    figure: Figure,
    cells: readonly C[],
    names: readonly (keyof C)[],
    change: () => unknown,
    selectCells?: readonly Cell[],
  ): Operation | undefined;
  trackPasteCellsOperation(figure: Figure, clipboard: DrawingClipboard, options: PasteOptions): Operation;
  trackChangeStencilOperation(figure: Figure, cells: readonly ElementCell[], stencilName: string): Operation | undefined;
  /** The new part takes over the cell's label as its name. */
  trackAddCellToPartOperation(figure: Figure, cell: Cell): Operation;
  /** The cell goes on showing the text it showed. */
  trackRemoveCellFromPartOperation(figure: Figure, part: DocumentPart, cell: Cell): Operation;
  /** Goes between the element and a step that it links to already. `onAdded` can still change the new step. */
  trackAddLinkedFlowchartElementOperation(
    figure: Figure,
    source: ElementCell,
    direction: Direction,
    onAdded?: (element: ElementCell) => void,
  ): Operation;
  /** `withImages`: background pictures and what text recognition placed turn with the page. */
  trackSetLandscapeOperation(sheets: readonly Sheet[], isLandscape: boolean, withImages?: boolean): Operation;
}
