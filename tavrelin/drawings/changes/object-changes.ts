/**
 * Comparing objects before and after a change. Values are equal when they are the same or have the same JSON text.
 * Tags don't count: every text gets them by itself as terms come and go.
 */
import { captureException } from '../../common/report.ts';
import type { Cell } from '../cells/cell.ts';
import { unwrapTags } from '../cells/label-text.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import { findCell } from './operation-targets.ts';

/**
 * Copies chosen properties before a change and finds out afterwards which of them differ, with one
 * change for each property. `getObjectProperties` takes the snapshots, the caller's change runs,
 * and `getObjectChanges` compares the live objects with them; the `track` functions do this in one
 * call. For cells the result becomes a `CellChange`, which can undo and redo itself as long as the
 * cell still has the values it expects.
 */
export type Values<Target> = { readonly [Name in keyof Target]?: Target[Name] | undefined };

/** Holds one property, as a deep copy. Refers to the live object: turn it into ids before it goes on the undo stack. */
export interface ObjectChange<Target extends object = object> {
  readonly object: Target;
  readonly oldValues: Values<Target>;
  readonly newValues: Values<Target>;
}

/**
 * `object` is the live object and `value` a copy from before, so the two can be compared later.
 */
export interface ObjectSnapshot<Target extends object = object> {
  readonly object: Target;
  readonly prop: keyof Target;
  readonly value: unknown;
}

export interface TrackedResult<Result, Change> {
  readonly returnValue: Result;
  readonly changes: readonly Change[];
}

export const clone = <Value>(value: Value): Value => structuredClone(value);

/** Copies of some properties. */
export const pick = <Target extends object>(object: Target, names: readonly (keyof Target)[]): Values<Target> =>
  Object.fromEntries(names.map((name) => [name, clone(object[name])])) as Values<Target>;

/**
 * `JSON.stringify` calls this for nested values too, so tags are also taken out of texts deep
 * inside an object.
 */
const withoutTags = (_name: string, value: unknown): unknown =>
  typeof value === 'string' && value.includes('data-role="tag"') ? unwrapTags(value, () => true) : value;
/**
 * The order of keys counts: { a: 1, b: 2 } and { b: 2, a: 1 } differ. A key with undefined is the
 * same as no key, but null is not.
 */
const textOf = (value: unknown): string | undefined => JSON.stringify(value, withoutTags);

export const isEqual = (value: unknown, other: unknown): boolean => value === other || textOf(value) === textOf(other);

export const arePropertiesEqual = <Target extends object>(object: Target, values: Values<Target>): boolean =>
  Object.entries(values).every(([name, value]) => isEqual(object[name as keyof Target], value));

/**
 * Two objects and three names give six snapshots. The deep copy is what makes a later edit inside
 * a nested object show up as a change.
 */
export const getObjectProperties = <Target extends object>(
  objects: readonly Target[],
  names: readonly (keyof Target)[],
): ObjectSnapshot<Target>[] => objects.flatMap((object) => names.map((prop) => ({ object, prop, value: clone(object[prop]) })));

/**
 * The new values are copied when this is called, so it has to run after the change and before any
 * other.
 */
export const getObjectChanges = <Target extends object>(snapshots: readonly ObjectSnapshot<Target>[]): ObjectChange<Target>[] =>
  snapshots
    .filter(({ object, prop, value }) => !isEqual(object[prop], value))
    .map(({ object, prop, value }) => ({
      object,
      oldValues: { [prop]: value } as Values<Target>,
      newValues: pick(object, [prop]),
    }));

/**
 * Only what has happened when `change` returns is seen; work that goes on in a promise is missed.
 * If it throws, no changes are returned.
 */
export function trackObjectChanges<Target extends object, Result>(
  objects: readonly Target[],
  names: readonly (keyof Target)[],
  change: () => Result,
): TrackedResult<Result, ObjectChange<Target>> {
  const snapshots = getObjectProperties(objects, names);
  const returnValue = change();
  return { returnValue, changes: getObjectChanges(snapshots) };
}

export interface CellOperator {
  readonly cell: Cell;
  readonly operator: () => void;
}

/** Names the cell by its id. */
export class CellChange<C extends Cell = Cell> {
  readonly cellId: string;
  readonly isElement: boolean;
  private readonly oldValues: Values<C>;
  private readonly newValues: Values<C>;

  constructor(cell: C, oldValues: Values<C>, newValues: Values<C>) {
    this.cellId = cell.id;
    this.isElement = cell.isElement;
    this.oldValues = oldValues;
    this.newValues = newValues;
  }

  getCell(services: DrawingDocument): C | undefined {
    const cell = findCell(services, this.cellId);
    // A missing cell passes through as undefined. One that was an element and is now a link, or
    // the other way round, is reported and treated as gone.
    if (!cell || cell.isElement === this.isElement) return cell as C | undefined;
    captureException('Cell changed type?!', { id: this.cellId, isElement: this.isElement });
    return undefined;
  }

  /** undefined when the cell is gone or has been changed since. */
  getUndoer(services: DrawingDocument): CellOperator | undefined {
    return this.getOperator(services, this.newValues, this.oldValues);
  }
  getRedoer(services: DrawingDocument): CellOperator | undefined {
    return this.getOperator(services, this.oldValues, this.newValues);
  }

  private getOperator(services: DrawingDocument, present: Values<C>, next: Values<C>): CellOperator | undefined {
    const cell = this.getCell(services);
    // The values are checked when the operator is asked for, not when it runs. Each run writes a
    // fresh copy, so that later edits to the cell can't alter what the next undo or redo restores.
    return cell && hasValues(cell, present) ? { cell, operator: () => void Object.assign(cell, clone(next)) } : undefined;
  }
}

/** A reload fills in defaults for what was absent. */
function hasValues<C extends Cell>(cell: C, values: Values<C>): boolean {
  const defaults = cell.model.defaults() as Values<C>;
  const names = Object.keys(values) as (keyof C)[];
  // Both sides are filled from the same defaults: where the default is 0, a recorded undefined and
  // a present 0 count as equal.
  const fill = (from: Values<C>) => Object.fromEntries(names.map((name) => [name, from[name] ?? defaults[name]]));
  return arePropertiesEqual(fill(cell), fill(values));
}

export const getCellChanges = (snapshots: readonly ObjectSnapshot<Cell>[]): CellChange[] =>
  getObjectChanges(snapshots).map(({ object, oldValues, newValues }) => new CellChange(object, oldValues, newValues));

/**
 * Unlike `trackObjectChanges`, its changes name cells by id and don't hold the live objects.
 */
export function trackCellChanges<C extends Cell, Result>(
  cells: readonly C[],
  names: readonly (keyof C)[],
  change: () => Result,
): TrackedResult<Result, CellChange> {
  const snapshots = getObjectProperties(cells, names);
  const returnValue = change();
  return { returnValue, changes: getCellChanges(snapshots as unknown as ObjectSnapshot<Cell>[]) };
}
