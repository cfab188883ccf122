/**
 * Undo for everything the user does to drawings and parts. An operation keeps ids and copies, never live objects,
 * and looks its targets up again: after a reload or a change that was not recorded it may no longer apply.
 */
import { tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';

export interface Operation {
  /** What undoes it in the present state; undefined when it doesn't apply. Asking changes nothing, and happens often. */
  getUndoer(ui: OperationUI): Action | undefined;
  getRedoer(ui: OperationUI): Action | undefined;
}

export type Action = () => unknown;

/** What operations use of the drawings window to show what they changed. Its UI controller is one. */
export interface OperationUI {
  readonly services: DrawingDocument;
  /** Setting it shows the figure. */
  activeFigure: Figure;
  scrollToParts(parts: readonly DocumentPart[]): void;
  readonly partsSelectionManager: { clear(): void; addItemToSelection(part: DocumentPart): void };
}

/** One per drawings window. */
export class UndoStack {
  private readonly uiController: OperationUI;
  @tracked private done: readonly Operation[] = [];
  @tracked private undone: readonly Operation[] = [];

  constructor(uiController: OperationUI) {
    this.uiController = uiController;
  }

  /** Oldest first. */
  get undoStack(): readonly Operation[] {
    return this.done;
  }
  get redoStack(): readonly Operation[] {
    return this.undone;
  }
  get canUndo(): boolean {
    return this.done.findLast((operation) => operation.getUndoer(this.uiController)) !== undefined;
  }
  get canRedo(): boolean {
    return this.undone.findLast((operation) => operation.getRedoer(this.uiController)) !== undefined;
  }

  /** Empties the redo list. Tracking functions give undefined when nothing changed: don't add that. */
  add(operation: Operation): void {
    this.done = [...this.done, operation];
    this.undone = [];
  }

  /** Passes over operations that don't apply or fail, and drops them. */
  undo(): void {
    for (let operation = this.done.at(-1); operation; operation = this.done.at(-1)) {
      this.done = this.done.slice(0, -1);
      if (this.run(operation, 'getUndoer')) return void (this.undone = [...this.undone, operation]);
    }
  }
  redo(): void {
    for (let operation = this.undone.at(-1); operation; operation = this.undone.at(-1)) {
      this.undone = this.undone.slice(0, -1);
      if (this.run(operation, 'getRedoer')) return void (this.done = [...this.done, operation]);
    }
  }

  private run(operation: Operation, direction: 'getUndoer' | 'getRedoer'): boolean {
    try {
      const action = operation[direction](this.uiController);
      action?.();
      return action !== undefined;
    } catch (error) {
      captureException(error);
      return false;
    }
  }
}

/** Stands on the stack while a text field has the focus; holds nothing while the value is what it was. */
export class DeferredOperation implements Operation {
  @tracked private operation: Operation | undefined;

  setOperation(operation: Operation | undefined): void {
    this.operation = operation;
  }
  getUndoer(ui: OperationUI): Action | undefined {
    return this.operation?.getUndoer(ui);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.operation?.getRedoer(ui);
  }
}

/** All edits of one focus are one undo step. Make one on focus and drop it on blur. */
export class DeferredOperationEditor<Target extends object, Key extends keyof Target> {
  private readonly object: Target;
  private readonly key: Key;
  private readonly undoStack: UndoStack;
  private readonly createOperation: (object: Target, oldValue: Target[Key], newValue: Target[Key]) => Operation;
  private step: { readonly oldValue: Target[Key]; readonly operation: DeferredOperation };

  constructor(
    object: Target,
    key: Key,
    undoStack: UndoStack,
    createOperation: (object: Target, oldValue: Target[Key], newValue: Target[Key]) => Operation,
  ) {
    [this.object, this.key, this.undoStack, this.createOperation] = [object, key, undoStack, createOperation];
    this.step = this.startStep();
  }

  get oldValue(): Target[Key] {
    return this.step.oldValue;
  }
  /** Nothing was done since. */
  get isLatest(): boolean {
    return this.undoStack.undoStack.at(-1) === this.step.operation;
  }

  /** Writes the value to the object and updates the step. */
  onChange(value: Target[Key]): void {
    const { object, key, undoStack } = this;
    if (!undoStack.undoStack.includes(this.step.operation)) this.step = this.startStep(); // undone while the field had the focus
    const { oldValue, operation } = this.step;
    object[key] = value;
    const newValue = object[key]; // as the object has cleaned it
    operation.setOperation(newValue === oldValue ? undefined : this.createOperation(object, oldValue, newValue));
  }

  private startStep() {
    const operation = new DeferredOperation();
    this.undoStack.add(operation);
    return { oldValue: this.object[this.key], operation };
  }
}
