/**
 * Inspector controls, menus and the context menu change the style of cells through property objects.
 * One property reads one value of the whole selection and writes all of it as one undo step.
 */
import type { DrawingDocument } from '../drawing-document.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';
import { ChangeCellsOperation } from './cell-operations.ts';
import { arePropertiesEqual, CellChange, clone, pick, type Values } from './object-changes.ts';
import type { StickySettings } from '../figures/sticky-settings.ts';
import type { Action, UndoStack } from './undo-stack.ts';

/** Read on every access, so a property follows the selection. */
export interface PropertyHost {
  readonly services: DrawingDocument;
  readonly undoStack: UndoStack;
  readonly stickySettings: StickySettings;
  readonly figure: Figure;
}

export interface ElementPropertyHost extends PropertyHost {
  readonly elements: readonly ElementCell[];
}

export interface LinkPropertyHost extends PropertyHost {
  readonly link: LinkCell;
}

export interface DrawingProperty<Value> {
  /** Makes sense for the whole selection; controls are hidden otherwise. */
  readonly applies: boolean;
  /** undefined when the selection is mixed. Writing undefined changes nothing. */
  value: Value | undefined;
  readonly options?: readonly PropertyOption<Value>[];
}

/** For a text field. Lengths are in the user's unit. */
export interface NumberProperty extends DrawingProperty<number> {
  stringValue: string | undefined;
  /** Offered to the field; not enforced. */
  readonly min?: number;
  readonly step?: number;
  readonly units?: string;
}

/** Empty icons: the control draws the choice itself. */
export interface PropertyOption<Value = string> {
  readonly value: Value;
  readonly tooltip?: string;
  readonly icon: string;
  readonly activeIcon: string;
}

/** The value that all have; otherwise `mixed`. undefined for an empty list. */
export function getAggregateValue<Value>(values: readonly Value[], mixed?: Value): Value | undefined {
  const distinct = new Set(values);
  return distinct.size > 1 ? mixed : [...distinct][0];
}

export const getAggregateProperty = <C extends Cell, Name extends keyof C>(
  cells: readonly C[],
  name: Name,
  mixed?: C[Name],
): C[Name] | undefined =>
  getAggregateValue(
    cells.map((cell) => cell[name]),
    mixed,
  );

/** One undo step, or none when all cells have these values. `remember` gives what takes it back, and is undone with the step. */
export function setWithUndo<C extends Cell>(
  undoStack: UndoStack,
  figure: Figure,
  cells: readonly C[],
  values: Values<C> | ((cell: C) => Values<C>),
  remember?: () => () => void,
): void {
  const { graph } = figure.canvas;
  graph.startBatch('change'); // at its end links jump anew over the others
  const changes = cells.flatMap((cell) => {
    const next = typeof values === 'function' ? values(cell) : clone(values);
    if (arePropertiesEqual(cell, next)) return [];
    const mayLeavePage = 'numberPosition' in next || 'size' in next;
    const names = [...Object.keys(next), ...(mayLeavePage ? ['position'] : [])] as (keyof C)[];
    const oldValues = pick(cell, names);
    Object.assign(cell, next);
    if (cell.isElement && 'size' in next) fitIntoPage(cell, figure.canvas);
    if (mayLeavePage) figure.canvas.snapToCanvas(cell); // beyond the page, it would be cut off
    return [new CellChange(cell, oldValues, pick(cell, names))];
  });
  graph.stopBatch('change');
  let forget = remember?.();
  if (!changes.length) return;
  const operation = new ChangeCellsOperation(figure, changes as readonly CellChange[]);
  const also = (action: Action | undefined, run: () => void): Action | undefined =>
    action &&
    (() => {
      action();
      run();
    });
  undoStack.add({
    getUndoer: (ui) => also(operation.getUndoer(ui), () => forget?.()),
    getRedoer: (ui) => also(operation.getRedoer(ui), () => (forget = remember?.())),
  });
}

function fitIntoPage(element: ElementCell, page: { readonly width: number; readonly height: number }): void {
  const { width, height } = element.size;
  const [across, down] = [Math.min(1, page.width / width), Math.min(1, page.height / height)];
  const both = element.lockAspectRatio ? Math.min(across, down) : undefined;
  if (across < 1 || down < 1) element.resize(width * (both ?? across), height * (both ?? down));
}

/** Neither a figure label nor a number with a lead line. */
export const sizePropApplies = ({ isFigure, shape }: ElementCell): boolean => !isFigure && shape !== 'numberElementLeadLine';
