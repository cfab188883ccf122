import { expect, test } from 'vitest';
import type { EditorService } from '../editor-service.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { taggable } from '../testing/text-taggable.ts';
import { LastText } from './last-text.ts';

test.each([
  ['before a word', 'that ^discloses', 'that Alder ^discloses'],
  ['behind a word', 'that^ discloses', 'that Alder^ discloses'],
  ['at the end', 'a valve.^', 'a valve. Alder^'],
  ['before a full stop', 'a valve^.', 'a valve Alder^.'],
  ['in place of words', '^that discloses^ a', 'Alder^ a'],
])('what a panel inserts %s has blanks around it, and one undo takes it back', async (_, place, expected) => {
  const editor = await makeEditor('<p>that discloses a valve.</p>');
  const lastText = new LastText({} as EditorService);
  expect(lastText.insert(() => expect.fail())).toBe(false);
  lastText.follow({ editor });
  select(editor, place);
  lastText.insert(() => editor.execute('insertTag', taggable('Alder'), { applyGrammar: true }));
  expect(show(editor, { caret: true })).toContain(expected);
  editor.execute('undo');
  expect(show(editor)).toBe('that discloses a valve.');
});
