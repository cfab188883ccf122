import { Command, type ModelElement } from 'ckeditor5';
import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import type { RichTextEditor } from '../create-editor.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { ann, me } from '../testing/memory-collaboration.ts';
import { select, show } from '../testing/notation.ts';
import { checkSettles } from '../testing/settle.ts';
import { actAs, clipboard, press, type } from '../testing/user.ts';

const PIXEL = 'data:image/gif;base64,R0lGODlhAQABAAAAACw=';
const image = (editor: RichTextEditor, name: string) => editor.model.change((writer) => writer.createElement(name, { src: PIXEL }));

function typeBlanks(editor: RichTextEditor): void {
  for (const author of [ann, me]) {
    actAs(editor, author);
    type(editor, ' ');
  }
}

/** Text, what is selected in it, the edit, and what it leaves: [inserted] and {deleted}. */
const edits: [html: string, at: string, edit: (editor: RichTextEditor) => unknown, result: string, accepted?: string][] = [
  ['<p>foo</p>', 'f^oo', (editor) => type(editor, 'XY'), 'f[XY]^oo'],
  ['<p>foo bar</p>', 'foo', (editor) => type(editor, 'XY'), '{foo}[XY]^ bar', '<p>XY bar</p>'],
  ['<p>foo</p><p>bar</p>', '^foo|^bar', (editor) => type(editor, 'XY'), '{foo}[XY]^|bar', '<p>XY</p><p>bar</p>'],
  ['<p>foo</p>', 'foo^', (editor) => press(editor, '{Backspace}{Backspace}'), 'f^{oo}'],
  ['<p>foo</p>', '^foo', (editor) => press(editor, '{Delete}{Delete}'), '{fo}^o'],
  ['<p>foo</p>', 'foo^', (editor) => press(editor, 'XY{Backspace}'), 'foo[X]^'],
  ['<p>foo</p>', 'foo^', (editor) => press(editor, 'X{Backspace}{Backspace}'), 'fo^{o}'],
  ['<p>foo</p>', 'f^oo', (editor) => press(editor, '{Enter}'), 'f[|]^oo', '<p>f</p><p>oo</p>'],
  ['<p>foo</p>', 'foo^', (editor) => press(editor, '{Enter}X'), 'foo[|X]^'],
  ['<p>foo</p>', 'f^oo', (editor) => press(editor, '{Enter}{Backspace}'), 'f^oo'],
  ['<p>foo bar</p>', 'foo ^bar', (editor) => press(editor, ' {Enter}'), 'foo [ |]^bar'],
  ['<p>foo bar</p>', 'foo^ ^bar', (editor) => press(editor, '{Delete} {Enter}'), 'foo{ }[ |]^bar'],
  ['<p>foo bar</p>', 'foo ^bar', typeBlanks, 'foo [ ][ ]^bar'],
  ['<p>foo</p><p>bar</p>', '^bar', (editor) => press(editor, '{Backspace}{Backspace}'), 'fo^{o|}bar'],
  ['<p>foo</p><p>bar</p>', 'f^oo|b^ar', (editor) => press(editor, '{Delete}'), 'f{oo|b}^ar', '<p>far</p>'],
  ['<p>foo</p>', 'f^o^o', (editor) => press(editor, '{Enter}'), 'f{o}[|]^o'],
  ['<p>foo</p><p>bar</p>', 'f^oo|b^ar', (editor) => press(editor, '{Enter}'), 'f{oo|b}[|]^ar'],
  ['<p>foo</p>', 'f^oo', (editor) => clipboard(editor, 'paste', '<p>P</p>'), 'f[ P ]^oo'],
  ['<p>foo</p>', 'f^oo', (editor) => clipboard(editor, 'paste', '<p>P</p><p>Q</p>'), 'f[ P|Q ]^oo', '<p>f P</p><p>Q oo</p>'],
  ['<p>foo bar</p>', 'foo ', (editor) => clipboard(editor, 'cut'), '{foo }^bar', '<p>bar</p>'],
  ['<ul><li>one</li><li>two</li></ul>', 'one^', (editor) => press(editor, '{Enter}x'), 'one[|x]^|two'],
  ['<ul><li>one</li><li>two</li></ul>', 'o^ne|t^wo', (editor) => press(editor, '{Delete}'), 'o{ne|t}^wo', '<ul><li>owo</li></ul>'],
  [`<p>a<img src="${PIXEL}">b</p>`, 'a*^b', (editor) => press(editor, '{Backspace}{Backspace}'), 'a^{*}b', '<p>ab</p>'],
  ['<p>ab</p>', 'a^b', (editor) => editor.model.insertContent(image(editor, 'imageBlock')), 'a[^*^|]b'],
];

test.each(edits)('%s at %s', async (html, at, edit, result, accepted) => {
  const editor = await makeEditor(html);
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, at);
  await edit(editor);
  expect(show(editor, { caret: true })).toBe(result);
  await checkSettles(editor, { discarded, accepted });
});

const nested = '<ol><li>a<ol><li>m</li><li>n</li></ol></li><li>z</li></ol>';
test.each([
  [nested, 'm^', '<table><tr><td>T</td></tr></table>', 'a|m[<T>]|n|z'],
  [nested, 'a^', '<table><tr><td>T</td></tr></table><ol><li>P</li></ol>', 'a[<T>|P]|m|n|z'],
  [nested, 'm^', '<p>P</p><p>Q</p>', 'a|m[ P|Q]|n|z'],
  ['<p></p>', '', '<ol><li>one</li><li>two</li></ol>', '[one|two{]|}'],
  ['<p>x</p><p></p><p>y</p>', 'x|^|y', '<h2>one</h2><p>two</p>', 'x[|one|two]{|}|y'],
])('into %s at %s: %s leaves the old formats and has its own', async (html, at, pasted, result) => {
  const editor = await makeEditor(html);
  const plain = await makeEditor(html);
  const discarded = editor.getData();
  editor.execute('trackChanges');
  for (const each of [editor, plain]) {
    select(each, at);
    clipboard(each, 'paste', pasted);
  }
  expect(show(editor)).toBe(result);
  await checkSettles(editor, { discarded, accepted: plain.getData() });
});

test('a composition is one insertion', async () => {
  const editor = await makeEditor('<p>foo</p>');
  editor.execute('trackChanges');
  select(editor, 'foo^');
  await press(editor, 'c');
  const session = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  await session.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  await session.send('Input.imeSetComposition', { text: 'にほ', selectionStart: 2, selectionEnd: 2 });
  await session.send('Input.insertText', { text: '日本' });
  await expect.poll(() => show(editor)).toBe('foo[c日本]');
  await checkSettles(editor, { accepted: '<p>fooc日本</p>', discarded: '<p>foo</p>' });
});

test('what one author writes is not part of what another changed', async () => {
  const editor = await makeEditor('<p>foo bar</p>');
  editor.execute('trackChanges');
  actAs(editor, ann);
  select(editor, 'foo bar');
  editor.execute('delete');
  actAs(editor, me);
  select(editor, 'foo^ bar');
  type(editor, 'XY');
  expect(show(editor)).toBe('{foo}[XY]{ bar}');
  actAs(editor, ann);
  select(editor, 'X^Y^');
  editor.execute('delete');
  expect(show(editor)).toBe('{foo}[X{Y] bar}');
  const authors = editor.plugins.get('TrackChangesEditing').getSuggestions();
  expect(authors.map(({ type, authorId }) => `${type} ${authorId}`).sort()).toEqual(['deletion ann', 'deletion ann', 'insertion me']);
  await checkSettles(editor, { accepted: '<p>X</p>', discarded: '<p>foo bar</p>' });
});

const table = '<table><tr><td>a</td></tr></table>';
test.each(['<p>foo</p>', `${table}<p>foo</p>`])('among tables %s goes as a whole, whoever wrote in it', async (added) => {
  const editor = await makeEditor(table + table);
  const original = editor.getData();
  editor.execute('trackChanges');
  const root = editor.model.document.getRoot()!;
  editor.model.insertContent(editor.data.parse(added) as never, root, 1);
  actAs(editor, ann);
  select(editor, 'f^oo');
  type(editor, 'XY');
  await checkSettles(editor, { discarded: original });
});

test("old text that joins another author's new block is no part of it", async () => {
  const editor = await makeEditor('<p>xy</p>');
  editor.execute('trackChanges');
  select(editor, 'x^y');
  clipboard(editor, 'paste', table);
  actAs(editor, ann);
  editor.model.insertContent(editor.data.parse('<p>foo</p>') as never, editor.model.document.getRoot()!, 2);
  actAs(editor, me);
  select(editor, '^y');
  await press(editor, '{Backspace}');
  await checkSettles(editor, { discarded: '<p>xy</p>' });
});

test('neighbouring deletions join; text typed untracked belongs to none', async () => {
  const editor = await makeEditor('<p>abcdef</p>');
  editor.execute('trackChanges');
  for (const letter of ['b', 'd', 'c']) {
    select(editor, letter);
    editor.execute('delete');
  }
  expect(editor.plugins.get('TrackChangesEditing').getSuggestions().length).toBe(1);
  editor.execute('trackChanges');
  select(editor, 'b^c');
  type(editor, 'X');
  expect(show(editor)).toBe('a{b}X{cd}ef');
});

test('formats are applied at once', async () => {
  const editor = await makeEditor('<p>foo</p>');
  editor.execute('trackChanges');
  select(editor, 'foo');
  editor.execute('bold');
  expect(editor.getData()).toBe('<p><strong>foo</strong></p>');
});

test('a command of unknown ways is locked until it is named; what runs directly is not recorded', async () => {
  const editor = await makeEditor('<p>foo</p>');
  const { model } = editor;
  class Insert extends Command {
    override execute() {
      model.change((writer) => model.insertContent(writer.createText('T')));
    }
  }
  editor.commands.add('own', new Insert(editor));
  select(editor, '^foo');
  editor.execute('trackChanges');
  const tracking = editor.plugins.get('TrackChangesEditing');
  expect(editor.commands.get('own')!.isEnabled).toBe(false);
  tracking.enableCommand('own');
  editor.execute('own');
  select(editor, 'foo^');
  tracking.runDirectly(() => editor.execute('own'));
  expect(show(editor)).toBe('[T]fooT');
  tracking.markAsInserted(model.createRangeIn(model.document.getRoot()!.getChild(0) as ModelElement));
  expect(show(editor)).toBe('[TfooT]');
});

test('a changed paragraph break has a sign that names its change', async () => {
  const editor = await makeEditor('<p>foo</p>');
  editor.execute('trackChanges');
  select(editor, 'f^oo');
  await press(editor, '{Enter}X');
  const marks = () => [...editor.sourceElement.querySelectorAll('[data-suggestion]')];
  expect(marks().map((mark) => mark.textContent)).toEqual(['¶', 'X']);
  editor.execute('discardSuggestion', marks()[0]!.getAttribute('data-suggestion')!);
  expect([marks().length, editor.getData()]).toEqual([0, '<p>foo</p>']);
  editor.execute('undo');
  expect(marks().length).toBe(2);
});

test('a change between the items of an inner list is read as it was saved', async () => {
  const mark = (end: string) => `<suggestion-${end} name="insertion:e1:me"></suggestion-${end}>`;
  const saved = `<ol><li>a<ol><li>b</li>${mark('start')}<li>c</li>${mark('end')}<li>d</li></ol></li></ol>`;
  const editor = await makeEditor(saved);
  expect([show(editor), editor.getData()]).toEqual(['a|b[|c]|d', saved]);
});

test('markers of earlier versions are read', async () => {
  const mark = (type: string, id: string) => `<suggestion id="${id}" suggestion-type="${type}"></suggestion>`;
  const comment = '<comment id="t"></comment>';
  const html = `<p>${comment}a${mark('insertion', '1:ann')}b${mark('insertion', '1:ann')}${mark('deletion', '2:me')}c${comment}${mark('deletion', '2:me')}</p>`;
  const editor = await makeEditor(html);
  expect(show(editor)).toBe('a[b]{c}');
  const tracking = editor.plugins.get('TrackChangesEditing');
  expect(tracking.getSuggestions().map(({ id, authorId }) => id + authorId)).toEqual(['1ann', '2me']);
  expect(editor.model.markers.has('comment:t')).toBe(true);
});

test.each(['<p>foo</p>', '<p><strong>foo</strong></p>'])(
  'no invisible letters are added to the last word of %s, which would be spelled wrong',
  async (html) => {
    const editor = await makeEditor(html);
    editor.execute('trackChanges');
    editor.editing.view.focus();
    select(editor, 'foo^');
    type(editor, ' bar');
    expect(editor.sourceElement.textContent).toBe('foo bar');
  },
);
