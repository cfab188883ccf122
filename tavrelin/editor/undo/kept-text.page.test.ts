import { expect, test } from 'vitest';
import { changeToHtml } from '../fields/change-to-html.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { editTogether } from '../testing/shared-edits.ts';
import { clipboard, type } from '../testing/user.ts';

test('one window undoes what was done there, and the words of another one keep their marks', async () => {
  const [here, there] = [await makeEditor('<p>foo</p>'), await makeEditor('<p>foo</p>')];
  for (const editor of [here, there]) editor.execute('trackChanges');
  select(here, 'foo^');
  type(here, ' bar');
  changeToHtml(there, here.getData());
  select(there, 'bar^');
  type(there, ' baz');
  select(there, '^foo');
  clipboard(there, 'paste', '<table><tr><td>T</td></tr></table>');
  changeToHtml(here, there.getData());
  here.execute('undo');
  expect(show(here)).toBe('[<T>]|foo[ baz]');
  here.execute('redo');
  expect(show(here)).toBe('[<T>]|foo[ bar baz]');
});

test('steps that were redone are undone again after another window has written', async () => {
  const editor = await makeEditor('<p>foo</p><p>bar</p>');
  const write = (words: string) => changeToHtml(editor, editor.getData().replace(/<p>[^<]*<\/p>$/, `<p>${words}</p>`));
  editor.execute('trackChanges');
  select(editor, 'foo^');
  type(editor, 'x');
  select(editor, '^foo');
  clipboard(editor, 'paste', '<table><tr><td>T</td></tr></table>');
  write('bar one');
  for (const name of ['undo', 'undo', 'redo', 'redo']) editor.execute(name);
  write('bar two');
  editor.execute('undo');
  editor.execute('undo');
  expect(show(editor)).toBe('foo|bar two');
});

const table = '<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>';
/** With these seeds undo once failed. */
test.each([
  ['paragraphs', 5, '<p>one two</p><h2>three</h2><p>four five six</p>'],
  ['lists', 4, '<p>alpha</p><p></p><ul><li>beta</li><li>gamma</li></ul>'],
  ['a table', 3, `<p>x</p>${table}<p>y</p>`],
])('undo never fails in three windows that edit %s together', async (_what, seed, html) => {
  const commands = ['insertTableRowAbove', 'removeTableRow', 'removeTableColumn', 'bold', 'numberedList'];
  expect(await editTogether({ html, seed, edits: 30, options: { features: 'detailedDescription' }, commands })).toBeUndefined();
});

/** With these seeds something of the old text was once lost, or stayed for good. */
test.each([
  ['a table', 2000052, `<p>x</p>${table}<p>y</p>`],
  ['nested lists', 2000064, '<ol><li>a<ol><li>m</li><li>n<ul><li>q</li></ul></li></ol></li><li>z</li></ol><p>y</p>'],
])('three windows can discard what they changed in a claim with %s', async (_what, seed, html) => {
  const options = { features: 'claim', config: { claimAmending: true } } as const;
  const commands = ['superscript', 'numberedList', 'bulletedList', 'insertTableRowAbove', 'removeTableColumn', 'paste', 'drag'];
  expect(await editTogether({ html, seed, edits: 30, options, commands })).toBeUndefined();
});
