/** Stacks, groups and locks what is selected. */
import type { Cell } from '../../drawings/cells/cell.ts';
import { SelectedCellsAction, SelectedElementsAction } from './sheet-action.ts';

/**
 * A cell without a z counts as lying at 0, so shift and the comparisons below always have a number
 * to work with.
 */
const zOf = ({ z }: Cell): number => z ?? 0;

abstract class OrderAction extends SelectedCellsAction {
  protected shift(by: number): void {
    this.change((cell) => ({ z: zOf(cell) + by }));
  }
  /** All other cells of the sheet. */
  protected get others(): readonly Cell[] {
    // Cells are told apart by identity, so this relies on the paper and the canvas giving out the
    // same objects.
    const selected = new Set(this.selectedCells);
    return this.paper.canvas.cells.filter((cell) => !selected.has(cell));
  }
}

export class BringForward extends OrderAction {
  static readonly actionId = 'bringForward';
  exec = (): void => this.shift(1);
}

export class SendBackward extends OrderAction {
  static readonly actionId = 'sendBackward';
  exec = (): void => this.shift(-1);
}

/** The selected cells keep their order among themselves. */
export class SendToBack extends OrderAction {
  static readonly actionId = 'sendToBack';
  exec = (): void => {
    // With the others at 2 and 5 and the selection at 3 and 7, by is 2 - 1 - 7 = -6: the selection
    // goes to -3 and 1, both below 2.
    const by = Math.min(...this.others.map(zOf)) - 1 - Math.max(...this.selectedCells.map(zOf));
    // A selection that is already below the rest gives 0 or more and is left alone. With no other
    // cells Math.min() is Infinity, so nothing happens either.
    if (by < 0) this.shift(by);
  };
}

export class BringToFront extends OrderAction {
  static readonly actionId = 'bringToFront';
  exec = (): void => {
    // The lowest selected cell lands one above the highest other: with the others at 2 and 5 and
    // the selection at 3 and 7, by is 3, which gives 6 and 10. With no others it is -Infinity and
    // the test below fails.
    const by = Math.max(...this.others.map(zOf)) + 1 - Math.min(...this.selectedCells.map(zOf));
    if (by > 0) this.shift(by);
  };
}

export class GroupElements extends SelectedElementsAction {
  static readonly actionId = 'groupElements';
  /**
   * The id is made once, before change runs, so the elements share it; it replaces the id of any
   * group they were in.
   */
  exec = (): void => this.change({ groupID: crypto.randomUUID() });
}

export class UngroupElements extends SelectedElementsAction {
  static readonly actionId = 'ungroupElements';
  override get isEnabled(): boolean {
    // One grouped element is enough, although exec then clears the groupID of the whole selection.
    return this.selectedElements.some(({ groupID }) => groupID);
  }
  exec = (): void => this.change({ groupID: undefined });
}

/** Each for itself: a mixed selection swaps. */
export class ToggleLock extends SelectedCellsAction {
  static readonly actionId = 'toggleLock';
  exec = (): void => this.change(({ isLocked }) => ({ isLocked: !isLocked }));
}

export const selectionActions = [BringForward, SendBackward, SendToBack, BringToFront, GroupElements, UngroupElements, ToggleLock];
