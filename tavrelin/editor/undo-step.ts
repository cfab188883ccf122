/** Lets work that follows from what the user did belong to the same undo step, or to none. */
import { uid, type Batch, type BatchType, type Command, type Editor, type ModelWriter } from 'ckeditor5';

interface EngineUndoCommand extends Command {
  readonly _stack: readonly { readonly batch: Batch }[];
}
const undoCommand = (editor: Editor, name: 'undo' | 'redo') => editor.commands.get(name) as unknown as EngineUndoCommand;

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
  const { _stack: steps } = undoCommand(editor, 'undo');
  editor.model.enqueueChange(steps.at(-1)?.batch ?? alone, change);
}

/** Undo lets it be. */
export function renewBesideUndo({ model }: Editor, renewal: Renewal): void {
  model.enqueueChange({ isUndoable: false }, (writer) => {
    addRenewal(writer.batch, renewal);
    renewal();
  });
}

/** For what is undone with it, though it is no change of the text. */
export function addEmptyStep({ model }: Editor): Batch {
  return model.change((writer) => {
    writer.setAttribute('step', uid(), model.document.getRoot()!); // an undo needs a change
    return writer.batch;
  });
}

type Others = Readonly<Record<'undo' | 'redo', () => unknown>>;

/** One empty step in all of these editors, to be undone in any of them or by the result. */
export function addJointStep(editors: readonly Editor[], others: Others): () => void {
  return joinUndoSteps(
    editors.map((editor) => [editor, addEmptyStep(editor)]),
    others,
  );
}

/**
 * Steps of several editors that are one for the user: undone or done again in one of them, they are in all, and what goes with them.
 * The result undoes all of it.
 */
export function joinUndoSteps(joined: Iterable<readonly [Editor, Batch]>, others?: Others): () => void {
  const steps = new Map(joined);
  let last: 'undo' | 'redo' = 'redo';
  const repeat = (name: 'undo' | 'redo') => {
    if (last === name) return;
    last = name;
    others?.[name]();
    for (const [editor, step] of steps) {
      const command = undoCommand(editor, name);
      const isThere = name === 'undo' ? command._stack.some(({ batch }) => batch === step) : command._stack.at(-1)?.batch === step;
      if (isThere) command.execute(step);
    }
  };
  for (const editor of steps.keys()) {
    editor.once('destroy', () => steps.delete(editor)); // the listeners in the other editors would keep it
    for (const name of ['undo', 'redo'] as const)
      editor.listenTo(undoCommand(editor, name), 'revert', (_event: unknown, reverted: Batch, reverting: Batch) => {
        if (steps.get(editor) !== reverted) return;
        steps.set(editor, reverting);
        repeat(name);
      });
  }
  return () => repeat('undo');
}
