import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { clipboard, press, type } from '../testing/user.ts';

test('a no-break space has a key of its own', async () => {
  const editor = await makeEditor('<p>ab</p>');
  select(editor, 'a^b');
  await press(editor, '{Control>}{Shift>}[Space]{/Shift}{/Control}');
  expect(show(editor)).toBe('a\u00a0b');
});

test('what fills in a highlighted placeholder is not highlighted', async () => {
  const editor = await makeEditor('<p>In <mark class="marker-yellow">[field]</mark> and <mark class="marker-yellow">more</mark>.</p>', {
    features: { highlight: true },
  });
  for (const part of ['[field]', 'more']) {
    select(editor, part);
    await press(editor, 'ab');
  }
  expect(editor.getData()).toBe('<p>In ab and <mark class="marker-yellow">ab</mark>.</p>');
});

test('what is typed before, behind or below a highlighted placeholder is not highlighted', async () => {
  const field = '<mark class="marker-yellow">[field]</mark>';
  const editor = await makeEditor(`<p>${field}</p>`, { features: { highlight: true } });
  select(editor, '^[field]');
  await press(editor, 'ab');
  select(editor, '[field]^');
  await press(editor, 'cd');
  expect(editor.getData()).toBe(`<p>ab${field}cd</p>`);
  editor.setData(`<p>${field}</p>`);
  select(editor, '[field]^');
  await press(editor, '{Enter}ab');
  expect(editor.getData()).toBe(`<p>${field}</p><p>ab</p>`);
});

test('a click into a highlighted placeholder selects it, a second one sets the caret', async () => {
  const editor = await makeEditor('<p>In <mark class="marker-yellow">[field]</mark> a.</p>', { features: { highlight: true } });
  const field = editor.sourceElement.querySelector('mark')!;
  const { selection } = editor.model.document;
  await userEvent.click(field);
  await userEvent.click(field);
  expect(selection.isCollapsed).toBe(true);
  select(editor, '^In');
  await userEvent.click(field);
  await userEvent.keyboard('use');
  expect(editor.getData()).toBe('<p>In use a.</p>');
});

test('Shift+Enter begins a paragraph, too', async () => {
  const editor = await makeEditor('<p>line</p>');
  select(editor, 'line^');
  await press(editor, '{Shift>}{Enter}{/Shift}next');
  expect(show(editor)).toBe('line|next');
});

test.each([
  ['a<br>b', '<p>a b</p>'],
  ['<ins>a</ins><u>b</u><span style="text-decoration:underline">c</span>', '<p><u>abc</u></p>'],
])('%s is read as %s', async (html, saved) => {
  expect((await makeEditor(html)).getData()).toBe(saved);
});

test('superscript ends subscript, in one undo step', async () => {
  const editor = await makeEditor('<p>a<sub>b</sub></p>');
  select(editor, 'ab');
  editor.execute('superscript');
  expect(editor.getData()).toBe('<p><sup>ab</sup></p>');
  editor.execute('undo');
  expect(editor.getData()).toBe('<p>a<sub>b</sub></p>');
});

test('one paragraph stays one', async () => {
  const editor = await makeEditor('<h2>one</h2><p>two</p>', { features: { singleParagraph: true, headings: true } });
  select(editor, 'one^');
  await press(editor, '{Enter}');
  expect(editor.commands.get('undo')!.isEnabled).toBe(false);
  clipboard(editor, 'paste', '<p>a</p><p>b</p>');
  expect(editor.getData()).toBe('<p>one a b two</p>');
});

test('thousands of paragraphs become one at once', async () => {
  const editor = await makeEditor('<p></p>', { features: 'sequenceListing' });
  clipboard(editor, 'paste', { 'text/plain': 'A long line of a sequence listing, with a blank one behind it\n\n'.repeat(4_000) });
  expect(editor.model.document.getRoot()!.childCount).toBe(1);
});

test('the style balloon shows over a selection, also in a dialog', async () => {
  const dialog = document.createElement('dialog');
  document.body.append(dialog);
  dialog.showModal();
  const editor = await makeEditor('<p>foo</p>', { features: 'term' });
  dialog.append(editor.sourceElement);
  const balloon = () => document.querySelector('.toolbarless-style-balloon:popover-open');
  const settled = () => new Promise((done) => setTimeout(done, 100));
  editor.editing.view.focus();
  select(editor, 'fo^o');
  await settled();
  expect(balloon()).toBeNull();

  select(editor, 'foo');
  await expect.poll(balloon).toBeTruthy();
  const buttons = [...balloon()!.querySelectorAll('button')];
  expect(buttons.map((button) => button.textContent)).toEqual(['Subscript', 'Superscript']);
  const [text, panel] = [editor.sourceElement.querySelector('p')!, balloon()!].map((element) => element.getBoundingClientRect());
  expect(Math.min(Math.abs(panel!.top - text!.bottom), Math.abs(text!.top - panel!.bottom))).toBeLessThan(20);

  for (const init of [{ button: 2 }, { ctrlKey: true }, {}])
    buttons[1]!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, ...init }));
  expect(editor.getData()).toBe('<p><sup>foo</sup></p>');

  document.body.append(editor.sourceElement);
  dialog.remove();
  editor.editing.view.focus();
  select(editor, 'oo');
  await expect.poll(() => balloon()?.getBoundingClientRect().left).toBe(0);
});

const lines = { selectableSingleLines: true };

test('plain lines, some of them selected', async () => {
  const data = 'one\r\n!two  &amp; a\r\n\r\nthree';
  const editor = await makeEditor(data, { features: lines });
  expect(show(editor)).toBe('one|two\u00a0 & a||three');
  expect(editor.sourceElement.querySelectorAll('.entry--is-selected').length).toBe(1);
  expect(editor.getData()).toBe(data);
  editor.execute('setSelected', 0);
  editor.execute('setSelected', 2);
  select(editor, '^three');
  type(editor, '!x');
  expect(editor.getData()).toBe(`!${data.replace('three', '!xthree')}`);
  clipboard(editor, 'paste', { 'text/html': '<b>a</b><table></table>', 'text/plain': 'a<b\nc' });
  expect(show(editor)).toBe('one|two\u00a0 & a||x a<b|c three');
});

test('comments of plain lines are never selected', async () => {
  const editor = await makeEditor('!http://a //b', { features: lines, config: { singleLines: { allowComments: true } } });
  expect(editor.sourceElement.querySelector('.entry--is-selected')!.textContent).toBe('http://a ');
});
