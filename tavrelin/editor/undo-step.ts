/** Lets work that follows from what the user did belong to the same undo step, or to none. */
import type { Batch, BatchType, Editor, ModelWriter } from 'ckeditor5';

interface EngineUndoCommand {
  readonly _stack: readonly { readonly batch: Batch }[];
}

/** Brings text in step with the document's objects. Run again on older text, it does the same there. */
export type Renewal = () => void;

const renewals = new WeakMap<Batch, Set<Renewal>>();

export const renewalsIn = (batch: Batch): ReadonlySet<Renewal> => renewals.get(batch) ?? new Set();

/** An undo or redo that goes back behind the batch runs it again: the old text does not know the objects as they are now. */
export function addRenewal(batch: Batch, renewal: Renewal): void {
  const known = renewals.get(batch);
  if (known) known.add(renewal);
  else renewals.set(batch, new Set([renewal]));
}

/** Without a step to join, the change is one of its own, unless `alone` says otherwise. */
export function changeInLastUndoStep(editor: Editor, change: (writer: ModelWriter) => void, alone: BatchType = {}): void {
  const { _stack: steps } = editor.commands.get('undo') as unknown as EngineUndoCommand;
  editor.model.enqueueChange(steps.at(-1)?.batch ?? alone, change);
}

/** Undo lets it be. */
export function renewBesideUndo({ model }: Editor, renewal: Renewal): void {
  model.enqueueChange({ isUndoable: false }, (writer) => {
    addRenewal(writer.batch, renewal);
    renewal();
  });
}
