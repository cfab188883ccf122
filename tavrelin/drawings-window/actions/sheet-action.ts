/** What the commands of a sheet use of its page, and the bases of those that change the selection. */
import { Action, type ActionInit } from '../../../tolvenic/action.ts';
import type { SheetPaper } from '../../drawings/canvas/sheet-paper.ts';
import type { Cell, ElementCell } from '../../drawings/cells/cell.ts';
import { setWithUndo } from '../../drawings/changes/property-host.ts';
import type { Values } from '../../drawings/changes/object-changes.ts';
import type { Operation, UndoStack } from '../../drawings/changes/undo-stack.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import type { Sheet } from '../../drawings/figures/sheet.ts';
import type { SheetZoom } from '../canvas/sheet-zoom.ts';
import type { DrawingsSettings } from '../view-settings.ts';
import type { CommonActionHost } from './common-actions.ts';

/**
 * The page hands this over as the init of each action, which keeps it as its host. What can change
 * while the page is open, such as the active figure, is therefore a function and not a value.
 */
export interface SheetActionHost extends CommonActionHost {
  readonly undoStack: UndoStack;
  readonly drawingsSettings: DrawingsSettings;
  readonly zoom: Pick<SheetZoom, 'zoomIn' | 'zoomOut'>;
  readonly getActiveFigure: () => Figure;
  /** Those selected in the sheets panel, else the one that is shown. */
  readonly getSelectedSheets: () => readonly Sheet[];
  readonly addFigure: () => unknown;
  readonly deleteFigure: () => unknown;
  readonly deleteSheet: () => unknown;
  readonly duplicateSheets: () => unknown;
  readonly exportSheet: () => unknown;
  /**
   * This and the next two may be missing; code that calls them has to allow for that.
   */
  readonly addBackgroundImage?: (() => unknown) | undefined;
  readonly addImageStencil?: (() => unknown) | undefined;
  readonly generateDrawingsTable?: (() => unknown) | undefined;
}

export abstract class SheetAction extends Action {
  protected readonly host: SheetActionHost;

  constructor(init: SheetActionHost & ActionInit) {
    super(init);
    // The init is kept whole, as the same object serves as ActionInit for the base class and as
    // host here.
    this.host = init;
  }

  /**
   * Read anew each time, so a command works on the figure that is active when it runs, not on the
   * one at construction.
   */
  protected get figure(): Figure {
    return this.host.getActiveFigure();
  }
  protected get paper(): SheetPaper {
    return this.figure.sheet.paper;
  }
  protected record(operation: Operation | undefined): void {
    // The tracking functions give undefined when there is nothing to take back; adding no step
    // then keeps Undo from doing nothing visible.
    if (operation) this.host.undoStack.add(operation);
  }
}

/** Elements, or one link. */
export abstract class SelectedCellsAction extends SheetAction {
  protected get selectedCells(): readonly Cell[] {
    return this.paper.selectedCells;
  }
  /**
   * Commands with a narrower condition override this, as UngroupElements does.
   */
  override get isEnabled(): boolean {
    return this.selectedCells.length > 0;
  }
  /** One undo step. */
  protected change(values: Values<Cell> | ((cell: Cell) => Values<Cell>)): void {
    // The function form is for values that depend on the cell's own state: OrderAction adds to
    // each z, and ToggleLock turns each isLocked round.
    setWithUndo(this.host.undoStack, this.figure, this.selectedCells, values);
  }
}

export abstract class SelectedElementsAction extends SheetAction {
  protected get selectedElements(): readonly ElementCell[] {
    return this.paper.selectedElements;
  }
  override get isEnabled(): boolean {
    return this.selectedElements.length > 0;
  }
  /**
   * Takes plain values only, the same for all the elements, which is what lets GroupElements give
   * them one groupID.
   */
  protected change(values: Values<ElementCell>): void {
    setWithUndo(this.host.undoStack, this.figure, this.selectedElements, values);
  }
}
