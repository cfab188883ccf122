/** Lets work that follows from what the user did belong to the same undo step. */
import type { Batch, BatchType, Editor, ModelWriter } from 'ckeditor5';

interface EngineUndoCommand {
  readonly _stack: readonly { readonly batch: Batch }[];
}

/** Without a step to join, the change is one of its own, unless `alone` says otherwise. */
export function changeInLastUndoStep(editor: Editor, change: (writer: ModelWriter) => void, alone: BatchType = {}): void {
  const { _stack: steps } = editor.commands.get('undo') as unknown as EngineUndoCommand;
  editor.model.enqueueChange(steps.at(-1)?.batch ?? alone, change);
}
