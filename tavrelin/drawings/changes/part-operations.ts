/** Undoable changes of parts, made and recorded as in `cell-operations.ts`. Undo and redo show the parts in the parts panel. */
import type { DocumentPart, DocumentPartSeries } from '../figures/parts-service.ts';
import type { ObjectChange } from './object-changes.ts';
import { findSeries, scrollToPartsAndSelect } from './operation-targets.ts';
import { PartChange, placesOf, putParts, trackPartChanges, type PartOperator, type PartPlace } from './part-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

/** The parts stand in the series already, and the first may number the figure. */
export class AddPartsOperation implements Operation {
  private readonly seriesId: string;
  private readonly places: readonly PartPlace[];
  private readonly hasFigurePart: boolean;
  private readonly sideEffects: readonly PartChange[];

  /** `sideEffects` are changes of other parts that went along. */
  constructor(series: DocumentPartSeries, parts: readonly DocumentPart[], sideEffects: readonly PartChange[] = []) {
    if (!parts[0] || !series.parts.includes(parts[0])) throw new Error('Part must be in part series to create undo operation');
    this.seriesId = series.id;
    this.places = placesOf({ parts: series.service }, parts);
    this.hasFigurePart = series.hasFigurePart && series.parts[0] === parts[0];
    this.sideEffects = sideEffects;
  }

  /** Parts that cells have come to show stay: others may have been merged into them. */
  getUndoer(ui: OperationUI): Action | undefined {
    const series = findSeries(ui.services, this.seriesId);
    const parts = this.places
      .flatMap(({ id }) => series?.partsById.get(id) ?? [])
      .filter((part) => !ui.services.drawings.cellsForPart(part));
    if (!series || !parts.length) return undefined;
    return () => {
      scrollToPartsAndSelect(ui, parts);
      if (this.hasFigurePart) series.hasFigurePart = false;
      for (const part of parts) part.delete();
      for (const change of this.sideEffects) change.undo(ui.services);
    };
  }

  getRedoer(ui: OperationUI): Action | undefined {
    const series = findSeries(ui.services, this.seriesId);
    if (!series) return undefined;
    return () => {
      for (const change of this.sideEffects) change.redo(ui.services);
      const parts = putParts(ui.services, this.places);
      if (this.hasFigurePart) series.hasFigurePart = true;
      scrollToPartsAndSelect(ui, parts);
    };
  }
}

export class ChangePartsOperation implements Operation {
  private readonly changes: readonly PartChange[];

  constructor(changes: readonly (ObjectChange<DocumentPart> | PartChange)[]) {
    this.changes = changes.map((change) => (change instanceof PartChange ? change : new PartChange(change)));
  }

  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.changes.map((change) => change.getUndoer(ui.services)).reverse());
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(
      ui,
      this.changes.map((change) => change.getRedoer(ui.services)),
    );
  }

  private getAction(ui: OperationUI, answers: readonly (PartOperator | undefined)[]): Action | undefined {
    const operators = answers.filter((answer) => answer !== undefined);
    if (!operators.length) return undefined;
    return () => {
      for (const { operator } of operators) operator();
      scrollToPartsAndSelect(ui, [...new Set(operators.map(({ part }) => part))]);
    };
  }
}

export function trackPartChangeOperation(
  parts: readonly DocumentPart[],
  names: readonly (keyof DocumentPart)[],
  change: () => unknown,
): Operation | undefined {
  const changes = trackPartChanges(parts, names, change);
  return changes.length ? new ChangePartsOperation(changes) : undefined;
}

export const setPartNameAndPluralWithUndo = (parts: readonly DocumentPart[], change: (part: DocumentPart) => void): Operation | undefined =>
  trackPartChangeOperation(parts, ['name', 'customPlural'], () => parts.forEach(change));

export class SetPartNameViaPanelOperation extends ChangePartsOperation {
  constructor(part: DocumentPart, oldName: string, newName: string) {
    super([{ object: part, oldValues: { name: oldName }, newValues: { name: newName } }]);
  }
}

interface IncrementState {
  readonly isFigurePart: boolean;
  readonly increment: number;
}

/** Also whether the part numbers the figure itself. */
export class SetPartIncrementOperation implements Operation {
  private readonly partId: string;
  private readonly oldState: IncrementState;
  private readonly newState: IncrementState;

  constructor({ id }: DocumentPart, oldState: IncrementState, newState: IncrementState) {
    [this.partId, this.oldState, this.newState] = [id, oldState, newState];
  }

  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.newState, this.oldState);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.oldState, this.newState);
  }

  private getAction(ui: OperationUI, present: IncrementState, next: IncrementState): Action | undefined {
    const part = ui.services.parts.findPartById(this.partId);
    if (part?.isFigurePart !== present.isFigurePart || (!present.isFigurePart && part.increment !== present.increment)) return undefined;
    const { series } = part;
    if (next.isFigurePart && series.parts[0] !== part) return undefined;
    return () => {
      if (part.isFigurePart !== next.isFigurePart) series.hasFigurePart = next.isFigurePart;
      part.increment = next.increment;
      scrollToPartsAndSelect(ui, [part]);
    };
  }
}

export function trackSetPartIncrement(part: DocumentPart, change: () => void): Operation | undefined {
  const stateOf = ({ isFigurePart, increment }: DocumentPart): IncrementState => ({ isFigurePart, increment });
  const oldState = stateOf(part);
  change();
  const newState = stateOf(part);
  const isChanged =
    oldState.isFigurePart !== newState.isFigurePart || (!newState.isFigurePart && oldState.increment !== newState.increment);
  return isChanged ? new SetPartIncrementOperation(part, oldState, newState) : undefined;
}
