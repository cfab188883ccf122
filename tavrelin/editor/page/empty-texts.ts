/** Deletes what stands in several texts. For the user this is one step: undone in one of them, all of it comes back. */
import type { Batch } from 'ckeditor5';
import type { RichTextEditor } from '../create-editor.ts';
import { changeInOneUndoStep } from '../fields/change-texts.ts';
import { getRangeText } from '../fields/model-text.ts';
import type { SleepingText } from '../fields/sleeping-text.ts';

/** What is typed next in one of them belongs to the step. */
export function emptyTexts(texts: readonly SleepingText[]): void {
  changeInOneUndoStep(texts, emptyAwake, emptyAsleep);
}

function emptyAwake({ commands, model }: RichTextEditor): Batch {
  const { buffer } = commands.get('insertText')!;
  model.change((writer) => writer.setSelection(model.document.getRoot()!, 'in')); // ends the step of what was typed before
  const { batch } = buffer;
  buffer.lock();
  model.enqueueChange(batch, () => model.deleteContent(model.document.selection));
  buffer.unlock();
  return batch;
}

/** They have no undo steps; some may wake before they are taken back. */
function emptyAsleep(texts: readonly SleepingText[]): () => void {
  const emptied = texts.map((text) => {
    const { html, model, modelRange } = text.content;
    text.content.enqueueChange({ isUndoable: false }, () => model.deleteContent(model.createSelection(modelRange)));
    return { text, html, rest: wordsOf(text) }; // tracked, the words are only struck
  });
  return () => {
    for (const { text, html, rest } of emptied) {
      const isUntouched = wordsOf(text) === rest;
      if (isUntouched || !rest) text.content.html = isUntouched ? html : html + text.content.html;
    }
  };
}

const wordsOf = ({ content: { model, modelRange } }: SleepingText): string => getRangeText(model, modelRange);
