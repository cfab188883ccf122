/** What must hold for every tracked edit: it can be undone, redone, saved, accepted and discarded. */
import { expect } from 'vitest';
import type { RichTextEditor } from '../create-editor.ts';
import { makeEditor, type TestEditorOptions } from './make-editor.ts';
import { show } from './notation.ts';

interface Outcome {
  readonly accepted?: string;
  readonly discarded: string;
}

export async function checkSettles(editor: RichTextEditor, { accepted, discarded }: Outcome, options?: TestEditorOptions): Promise<void> {
  const end = show(editor);
  const saved = editor.getData();
  undoAll(editor);
  expect(editor.getData()).toBe(discarded);
  redoAll(editor);
  expect([show(editor), editor.getData()]).toEqual([end, saved]);

  const copy = await makeEditor(saved, options);
  expect(show(copy)).toBe(end);
  if (accepted !== undefined) {
    copy.execute('acceptAllSuggestions');
    expect(copy.getData()).toBe(accepted);
    if (show(copy) !== end) copy.execute('undo');
    expect(show(copy)).toBe(end);
  }
  copy.execute('discardAllSuggestions');
  expect(copy.getData()).toBe(discarded);
}

export function undoAll(editor: RichTextEditor): void {
  while (editor.commands.get('undo')!.isEnabled) editor.execute('undo');
}

export function redoAll(editor: RichTextEditor): void {
  while (editor.commands.get('redo')!.isEnabled) editor.execute('redo');
}
