/** Comparing objects before and after a change. Values are equal when they are the same or have the same JSON text. */
import type { DrawingDocument } from '../drawing-document.ts';
import type { Cell } from '../cells/cell.ts';

export type Values<Target> = { readonly [Name in keyof Target]?: Target[Name] | undefined };

/** Holds one property, as a deep copy. Refers to the live object: turn it into ids before it goes on the undo stack. */
export interface ObjectChange<Target extends object = object> {
  readonly object: Target;
  readonly oldValues: Values<Target>;
  readonly newValues: Values<Target>;
}

export interface ObjectSnapshot<Target extends object = object> {
  readonly object: Target;
  readonly prop: keyof Target;
  readonly value: unknown;
}

export interface TrackedResult<Result, Change> {
  readonly returnValue: Result;
  readonly changes: readonly Change[];
}

/** Names the cell by its id. */
export interface CellChange {
  readonly cellId: string;
  readonly isElement: boolean;
  getCell(services: DrawingDocument): Cell | undefined;
  /** undefined when the cell is gone or has been changed since. */
  getUndoer(services: DrawingDocument): CellOperator | undefined;
  getRedoer(services: DrawingDocument): CellOperator | undefined;
}

export interface CellOperator {
  readonly cell: Cell;
  readonly operator: () => void;
}

export type NewCellChange = new <C extends Cell>(cell: C, oldValues: Values<C>, newValues: Values<C>) => CellChange;

export interface ObjectChangeFunctions {
  getObjectProperties<Target extends object>(objects: readonly Target[], names: readonly (keyof Target)[]): ObjectSnapshot<Target>[];
  getObjectChanges<Target extends object>(snapshots: readonly ObjectSnapshot<Target>[]): ObjectChange<Target>[];
  trackObjectChanges<Target extends object, Result>(
    objects: readonly Target[],
    names: readonly (keyof Target)[],
    change: () => Result,
  ): TrackedResult<Result, ObjectChange<Target>>;
  getCellChanges(snapshots: readonly ObjectSnapshot<Cell>[]): CellChange[];
  trackCellChanges<C extends Cell, Result>(
    cells: readonly C[],
    names: readonly (keyof C)[],
    change: () => Result,
  ): TrackedResult<Result, CellChange>;
  arePropertiesEqual<Target extends object>(object: Target, values: Values<Target>): boolean;
}
