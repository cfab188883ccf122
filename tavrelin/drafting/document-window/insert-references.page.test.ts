import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { InsertedPart } from '../../editor/editor-config.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { select } from '../../editor/testing/notation.ts';
import { taggable } from '../../editor/testing/text-taggable.ts';
import { InsertNewPart } from './insert-references.ts';

test('selected words are the name of the new part that takes their place, also when nothing more is typed', async () => {
  const part: InsertedPart = { defaultRendering: taggable('34'), number: '34', name: '', delete: vi.fn() };
  const editor = await makeEditor('<p>A flat washer 32 turns.</p>', {
    config: { insertions: { parts: true, createPart: () => part, getCreatePartSeriesIndex: () => 0 } },
  });
  select(editor, 'flat washer 32');
  const editorService = { focusedEditor: { editor } } as unknown as EditorService;
  new InsertNewPart({ actionId: InsertNewPart.actionId, editorService }).exec();
  expect(document.activeElement).toHaveProperty('value', 'flat washer');
  await userEvent.keyboard('{Escape}');
  expect(part.name).toBe('flat washer');
});
