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
  renewals.set(batch, new Set(renewalsIn(batch)).add(renewal));
}

/** Without a step to join, the change is one of its own. */
export function changeInLastUndoStep(editor: Editor, change: (writer: ModelWriter) => void): void {
  editor.model.enqueueChange(lastUndoStep(editor) ?? {}, change);
}

export function renewInLastUndoStep(editor: Editor, renewal: Renewal): void {
  renewIn(editor, lastUndoStep(editor) ?? { isUndoable: false }, renewal);
}

/** Undo lets it be. */
export function renewBesideUndo(editor: Editor, renewal: Renewal): void {
  renewIn(editor, { isUndoable: false }, renewal);
}

function renewIn({ model }: Editor, batch: Batch | BatchType, renewal: Renewal): void {
  model.enqueueChange(batch, (writer) => {
    addRenewal(writer.batch, renewal);
    renewal();
  });
}

function lastUndoStep({ commands }: Editor): Batch | undefined {
  return (commands.get('undo') as unknown as EngineUndoCommand)._stack.at(-1)?.batch;
}
