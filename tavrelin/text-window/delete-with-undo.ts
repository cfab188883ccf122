/**
 * Deletes claims or sections. One click takes away the work of a day, so the message brings it back, and so does an undo in the text
 * where the caret goes on.
 */
import type { Editor } from 'ckeditor5';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import { addJointStep } from '../editor/undo-step.ts';

export interface Deletion {
  /** The caret is there: an undo brings back what was deleted, and counts as done when the message has brought it back. */
  readonly undoIn: (editor: Editor) => void;
}

type Restore = () => Promise<unknown>;

/** `remove` gives what brings it back. */
export function deleteWithUndo(messages: Pick<SystemMessages, 'success'>, body: string, remove: () => Restore): Deletion {
  const deletion = revocable(remove, remove());
  let undo: () => unknown = deletion.undo;
  messages.success({ body, action: { text: 'Undo', fn: () => undo() } });
  return { undoIn: (editor) => (undo = addJointStep([editor], deletion)) };
}

/** Removes and restores one after the other: both can take a moment. With `restore`, it has been removed. */
export function revocable(remove: () => Restore | undefined | Promise<Restore | undefined>, restore?: Restore) {
  let work: Promise<unknown> = Promise.resolve();
  const then = (step: () => unknown) => (work = work.then(step).catch(captureException));
  return {
    undo: () =>
      then(() => {
        const taken = restore;
        restore = undefined;
        return taken?.();
      }),
    redo: () => then(async () => (restore ??= await remove())),
  };
}
