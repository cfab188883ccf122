/**
 * Deletes claims or sections. One click takes away the work of a day, so the message brings it back, and so does an undo in the text
 * where the caret goes on.
 */
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';

export interface Deletion {
  readonly undo: () => unknown;
  readonly redo: () => unknown;
}

type Restore = () => Promise<unknown>;

/** `remove` gives what brings it back. */
export function deleteWithUndo(messages: Pick<SystemMessages, 'success'>, body: string, remove: () => Restore): Deletion {
  const deletion = revocable(remove, remove());
  messages.success({ body, action: { text: 'Undo', fn: deletion.undo } });
  return deletion;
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
