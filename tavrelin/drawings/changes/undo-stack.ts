/**
 * Undo for everything the user does to drawings and parts. An operation keeps ids and copies, never live objects,
 * and looks its targets up again: after a reload or a change that was not recorded it may no longer apply.
 */
import type { DocumentPart } from '../figures/parts-service.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';

export interface Operation {
  /** What undoes it in the present state; undefined when it doesn't apply. Asking changes nothing, and happens often. */
  getUndoer(ui: OperationUI): (() => unknown) | undefined;
  getRedoer(ui: OperationUI): (() => unknown) | undefined;
}

/** What operations use of the drawings window to show what they changed. Its UI controller is one. */
export interface OperationUI {
  readonly services: DrawingDocument;
  /** Setting it shows the figure. */
  activeFigure: Figure;
  scrollToParts(parts: readonly DocumentPart[]): void;
  readonly partsSelectionManager: { clear(): void; addItemToSelection(part: DocumentPart): void };
}

/** One per drawings window. */
export interface UndoStack {
  readonly undoStack: readonly Operation[];
  readonly redoStack: readonly Operation[];
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  /** Empties the redo list. Tracking functions give undefined when nothing changed: don't add that. */
  add(operation: Operation): void;
  /** Passes over operations that don't apply or fail, and drops them. */
  undo(): void;
  redo(): void;
}

/** Stands on the stack while a text field has the focus; holds nothing while the value is what it was. */
export interface DeferredOperation extends Operation {
  setOperation(operation: Operation | undefined): void;
}

/** All edits of one focus are one undo step. Make one on focus and drop it on blur. */
export interface DeferredOperationEditor<Value = unknown> {
  readonly oldValue: Value;
  /** Writes the value to the object and updates the step. */
  onChange(value: Value): void;
}

export type NewDeferredOperationEditor = new <Target extends object, Key extends keyof Target>(
  object: Target,
  key: Key,
  undoStack: UndoStack,
  createOperation: (object: Target, oldValue: Target[Key], newValue: Target[Key]) => Operation,
) => DeferredOperationEditor<Target[Key]>;
