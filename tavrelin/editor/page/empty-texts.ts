/** Deletes what stands in several texts. For the user this is one step: undone in one of them, all of it comes back. */
import type { Batch } from 'ckeditor5';
import type { RichTextEditor } from '../create-editor.ts';
import { changeTexts } from '../fields/change-texts.ts';
import type { RichText } from '../fields/rich-text.ts';
import type { SleepingText } from '../fields/sleeping-text.ts';
import { joinUndoSteps } from '../undo-step.ts';

/** What is typed next in one of them belongs to the step. */
export function emptyTexts(texts: readonly SleepingText[]): void {
  const asleep = texts.filter(({ editor }) => !editor);
  const emptyAsleep = () => changeTexts(asleep, ({ content }) => empty(content));
  let takeBack = emptyAsleep();
  const steps = texts.flatMap(({ editor, content }) => (editor ? [[editor, emptyAwake(editor, content)] as const] : []));
  joinUndoSteps(steps, { undo: () => takeBack(), redo: () => (takeBack = emptyAsleep()) });
}

function emptyAwake({ commands, model }: RichTextEditor, content: RichText): Batch {
  const { buffer } = commands.get('insertText')!;
  model.change((writer) => writer.setSelection(content.modelRoot, 'in')); // ends the step of what was typed before
  const { batch } = buffer;
  buffer.lock();
  model.enqueueChange(batch, () => model.deleteContent(model.document.selection));
  buffer.unlock();
  return batch;
}

const empty = ({ model, modelRange }: RichText): void => model.deleteContent(model.createSelection(modelRange));
