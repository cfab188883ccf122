/** Changes many texts of the document at once, and takes it back. */
import type { Batch, Editor } from 'ckeditor5';
import type { RichTextEditor } from '../create-editor.ts';
import { fillAtOnce } from '../tagging/tag-processing.ts';
import { joinUndoSteps } from '../undo-step.ts';
import type { RichText } from './rich-text.ts';
import type { SleepingText } from './sleeping-text.ts';

/** `content` is the text where it lives now: another object when it has woken. */
export interface ChangedText {
  readonly content: RichText;
}

/** The result takes the changes back, except in texts that were edited since: it says how many those are. */
export function changeTexts<Text extends ChangedText>(texts: Iterable<Text>, change: (text: Text) => void): () => number {
  const all = [...texts];
  return changeTogether(all, () => all.forEach(change));
}
/** The same for a change that cannot be divided by texts. */
export function changeTogether(texts: readonly ChangedText[], change: () => void): () => number {
  const before = texts.map(({ content }) => content.html);
  inOneStep(texts, change);
  const after = texts.map(({ content }) => content.html);
  return () => {
    const changed = texts.map((text, i) => ({ text, before: before[i], after: after[i] })).filter((each) => each.before !== each.after);
    const untouched = changed.filter((each) => each.text.content.html === each.after);
    inOneStep(texts, () => untouched.forEach((each) => (each.text.content.html = each.before!)));
    return changed.length - untouched.length;
  };
}

/**
 * One undo step for the user, wherever it is undone. Texts that sleep have no steps: their change gives what takes it back. So does
 * the result for all of them.
 */
export function changeInOneUndoStep<Text extends Pick<SleepingText, 'editor'>, Result>(
  texts: readonly Text[],
  changeAwake: (editor: RichTextEditor) => Batch,
  changeAsleep: (texts: readonly Text[]) => () => Result,
): () => Result | undefined {
  const asleep = texts.filter(({ editor }) => !editor);
  let takeBack = changeAsleep(asleep);
  let result: Result | undefined;
  const steps = texts.flatMap(({ editor }) => (editor ? [[editor, changeAwake(editor)] as const] : []));
  const undo = joinUndoSteps(steps, { undo: () => (result = takeBack()), redo: () => (takeBack = changeAsleep(asleep)) });
  return () => {
    undo();
    return result;
  };
}

/** One change of each editor that holds many texts. In an editor of its own, a text keeps its undo steps. */
function inOneStep(texts: readonly ChangedText[], run: () => void): void {
  const editors = new Set(texts.map(({ content }) => content.editor).filter(({ plugins }) => plugins.has('TagProcessing')));
  const all = [...editors].reduce<() => void>((inner, editor: Editor) => () => fillAtOnce(editor, inner), run);
  all();
}
