/**
 * Deletes claims or sections. One click takes away the work of a day, so the message brings it back, and so does an undo in the text
 * where the caret goes on.
 */
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type { RichTextEditor } from '../editor/create-editor.ts';
import { addEmptyStep, joinUndoSteps } from '../editor/undo-step.ts';

export interface Deletion {
  readonly undo: () => void;
  readonly redo: () => void;
}

/** `remove` gives what brings it back. */
export function deleteWithUndo(messages: Pick<SystemMessages, 'success'>, body: string, remove: () => () => Promise<unknown>): Deletion {
  let restore: (() => Promise<unknown>) | undefined = remove();
  let work: Promise<unknown> = Promise.resolve();
  // one after another: restoring takes a moment
  const then = (step: () => unknown) => void (work = work.then(step).catch(captureException));
  const undo = () =>
    then(() => {
      const taken = restore;
      restore = undefined;
      return taken?.();
    });
  messages.success({ body, action: { text: 'Undo', fn: undo } });
  return { undo, redo: () => then(() => void (restore ??= remove())) };
}

export function undoIn(editor: RichTextEditor, deletion: Deletion): void {
  joinUndoSteps([[editor, addEmptyStep(editor)]], deletion);
}
