/*
 * Checks that buttons, placeholders and named highlights appear on the page but stay out of the
 * saved data and the undo history. The tests drive an editor through its commands, then compare
 * what the DOM shows with what getData returns and with the markers or undo steps that are left.
 * The order of calls matters, since later expectations build on the marks left by earlier ones.
 */
import type { Editor } from 'ckeditor5';
import { expect, test } from 'vitest';
import { makeEditor } from '../testing/make-editor.ts';
import { select } from '../testing/notation.ts';
import { type } from '../testing/user.ts';

/** The text as the page shows it, with each mark in brackets. */
function shown(editor: Editor): string {
  // Works on a clone, so swapping marks for bracketed text leaves the editor's own DOM alone.
  const copy = editor.editing.view.getDomRoot()!.cloneNode(true) as HTMLElement;
  // 'editor-inline-button' has 20 characters, so slice(21) drops it with the blank after it: a
  // mark with the further class split and the text Define gives [splitDefine], and one with no
  // further class gives just its text.
  for (const mark of copy.querySelectorAll('.editor-inline-button')) mark.replaceWith(`[${mark.className.slice(21)}${mark.textContent}]`);
  return copy.textContent.replaceAll('\u2060', '');
}

test('buttons, then a placeholder, never touch the document', async () => {
  const editor = await makeEditor('<p>foo bar</p>', { features: 'definition' });
  const buttons = [
    { id: 'define', labelHtml: '<b>Define</b>', split: true },
    { id: 'odd', labelHtml: '', disabled: true },
  ];
  const at = () => editor.model.document.selection.focus!;
  select(editor, 'foo^');
  // Typing and undoing leaves one redo step. The redo at the end still brings the x back, which it
  // could not do had a mark been recorded as an edit in between.
  type(editor, 'x');
  editor.execute('undo');

  editor.execute('insertButtons', buttons, at());
  expect(shown(editor)).toBe('foo[splitDefine][disabledunknown btn] bar');
  select(editor, 'bar^');
  editor.execute('insertButtons', [{ id: 'define', labelHtml: 'Again' }], at());
  expect(shown(editor)).toBe('foo bar[Again]');
  editor.execute('insertButtons', [], at());
  expect(shown(editor)).toBe('foo bar[Again]');

  // The caret is now at the start, yet the first placeholder appears after bar, in place of the
  // button. The second, with no button left, goes to the caret.
  select(editor, '^foo');
  editor.execute('insertPlaceholder', '<i>Generating...</i>');
  expect(shown(editor)).toBe('foo bar[Generating...]');
  editor.execute('insertPlaceholder');
  expect(shown(editor)).toBe('[Insert content here]foo bar');
  expect(editor.getData()).toBe('<p>foo bar</p>');
  editor.execute('removePlaceholder');
  expect(shown(editor)).toBe('foo bar');
  editor.execute('redo');
  expect(editor.getData()).toBe('<p>foox bar</p>');
});

test('no mark outlives its text', async () => {
  const editor = await makeEditor('<p>foo</p>', { features: 'definition' });
  editor.execute('insertButtons', [{ id: 'define', labelHtml: 'Define' }], editor.model.document.selection.focus!);
  editor.setData('<p>bar</p>');
  editor.execute('insertPlaceholder');
  expect(shown(editor)).toBe('[Insert content here]bar');
  editor.setData('<p>baz</p>');
  expect([...editor.model.markers]).toEqual([]);
});

test('a highlight of one name moves', async () => {
  const editor = await makeEditor('<p>foo bar</p>');
  const highlight = (text: string) => {
    select(editor, text);
    editor.execute('setUiHighlight', 'term', { range: editor.model.document.selection.getFirstRange()! });
  };
  const marked = () =>
    Array.from(document.querySelectorAll('.ui-highlight-term[data-ui-highlight="term"]'), ({ textContent }) => textContent);
  highlight('foo');
  highlight('bar');
  expect(marked()).toEqual(['bar']);
  expect(editor.getData()).toBe('<p>foo bar</p>');
  expect(editor.commands.get('undo')!.isEnabled).toBe(false);
  editor.execute('removeUiHighlight', 'term');
  expect(marked()).toEqual([]);
});
