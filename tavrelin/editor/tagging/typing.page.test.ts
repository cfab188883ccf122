import { expect, test, vi } from 'vitest';
import type { RichTextEditor } from '../create-editor.ts';
import type { AutoTextDefinition, InsertedPart } from '../editor-config.ts';
import { page, userEvent } from 'vitest/browser';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { offering, taggable } from '../testing/text-taggable.ts';
import { clipboard, press, type } from '../testing/user.ts';
import type { InsertionMatch } from './insertion-match.ts';
import { getLabels } from './labels.ts';
import type { TagMatch } from './tag-match.ts';
import { getTags } from './tag.ts';

/** What a menu was last told to show. */
function watch<Match>(editor: RichTextEditor, plugin: 'Insertions' | 'TaggingAutocomplete', event: string): { matches: readonly Match[] } {
  const menu: { matches: readonly Match[] } = { matches: [] };
  editor.plugins.get(plugin).on(event, (_event, matches) => (menu.matches = matches as readonly Match[]));
  return menu;
}

const tagged = (editor: RichTextEditor) =>
  getTags(editor.model.document.getRoot()!).map(({ nodes }) => nodes.map(({ data }) => data).join(''));

test('a whole name is tagged at the blank or sign behind it, in one undo step', async () => {
  const editor = await makeEditor('<p></p>', offering([taggable('widget'), taggable('x'), taggable('big widget')]));
  await press(editor, 'A Big widget');
  expect(tagged(editor)).toEqual([]);
  await press(editor, ', x ');
  expect([show(editor, { caret: true }), tagged(editor)]).toEqual(['A Big widget, x ^', ['Big widget']]);
  editor.execute('undo');
  expect(editor.getData()).toBe('');
  await press(editor, 'widget{Backspace}{Backspace}');
  type(editor, 'et');
  select(editor, 'widget^');
  await press(editor, '  {Backspace}');
  type(editor, 'Maßwidget ');
  expect(tagged(editor)).toEqual(['widget']);
});

test('what is typed over a tagged name is one undo step', async () => {
  const editor = await makeEditor('<p></p>', offering([taggable('widget')]));
  await press(editor, 'A widget is');
  select(editor, 'widget');
  await press(editor, 'gear');
  expect([show(editor), tagged(editor)]).toEqual(['A gear is', []]);
  editor.execute('undo');
  expect([show(editor), tagged(editor)]).toEqual(['A widget is', ['widget']]);
});

test('deleting does not tag', async () => {
  const editor = await makeEditor('<p>widget xy</p>', offering([taggable('widget')]));
  select(editor, 'xy^');
  await press(editor, '{Backspace}{Backspace}');
  expect([show(editor), tagged(editor)]).toEqual(['widget ', []]);
});

test('names are offered while they are typed', async () => {
  const editor = await makeEditor(
    '<p>It is.&nbsp;</p>',
    offering([taggable('widget'), taggable('gear', { matchingAlternatives: [{ text: '10', displayHtml: '10' }] })]),
  );
  const menu = watch<TagMatch>(editor, 'TaggingAutocomplete', 'autocomplete');
  select(editor, 'is. ^');
  editor.execute('bold');
  await press(editor, 'wid');
  expect(menu.matches.map(({ html }) => html)).toEqual(['Widget', 'widget']);
  menu.matches[0]!.apply();
  type(editor, '!');
  expect([show(editor), tagged(editor)]).toEqual(['It is. Widget!', ['Widget']]);
  expect(editor.getData()).toContain('<strong>!</strong>');
  await press(editor, ' A 10');
  expect(menu.matches.map(({ html, isAlternateTextMatch }) => [html, isAlternateTextMatch])).toEqual([['gear', true]]);
  await press(editor, '{ArrowLeft}');
  expect(menu.matches).toEqual([]);
});

test('an object among the letters of a name keeps them apart', async () => {
  const editor = await makeEditor('<p>wid<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">ge</p>', offering([taggable('widget')]));
  select(editor, 'ge^');
  await press(editor, 't ');
  expect([show(editor), tagged(editor)]).toEqual(['wid*get ', []]);
});

test('struck text before a name is no part of it', async () => {
  const editor = await makeEditor('<p>a spring.</p>', offering([taggable('widget')]));
  editor.execute('trackChanges');
  const menu = watch<TagMatch>(editor, 'TaggingAutocomplete', 'autocomplete');
  select(editor, '^spring^');
  await press(editor, 'wid');
  expect(menu.matches.map(({ html }) => html)).toEqual(['widget']);
  await press(editor, 'get ');
  expect([show(editor), tagged(editor)]).toEqual(['a {spring}[widget ].', ['widget']]);
});

test('the menu of insertions', async () => {
  const part: InsertedPart = { defaultRendering: taggable('12'), number: '12', name: '', delete: vi.fn() };
  const editor = await makeEditor('<p></p>', {
    config: {
      insertions: {
        parts: true,
        createPart: () => part,
        getCreatePartSeriesIndex: () => 0,
        getLabelNames: () => ['Scheme', 'Table', 'New'],
      },
    },
  });
  const menu = watch<InsertionMatch>(editor, 'Insertions', 'insertionsMenu');
  const offered = () => menu.matches.map(({ dataString }) => dataString).join();
  const updated = vi.fn();
  editor.plugins.get('LabelEditing').on('updateLabels', updated);
  await press(editor, 'a/');
  expect(offered()).toBe('');
  await press(editor, ' /');
  expect(offered()).toBe('Equation,Image,Table,Scheme,New,Part');
  await press(editor, 'im{Backspace}');
  expect(offered()).toBe('Image');
  await press(editor, '{ArrowLeft}{Delete}');
  expect(offered()).toBe('');
  await press(editor, 'i');
  await press(editor, 'x{Backspace}');
  expect(offered()).toBe('');
  await press(editor, 'mg');
  expect(offered()).toBe('Image');
  menu.matches[0]!.apply();
  expect([offered(), show(editor, { caret: true })]).toEqual(['', 'a/ <Image>^']);
  expect(updated).toHaveBeenCalled();
  await press(editor, ' / or t');
  expect(offered()).toBe('');

  await press(editor, ' /pa');
  menu.matches[0]!.apply();
  expect([tagged(editor), document.querySelector('.pre-input-text')!.textContent]).toEqual([['12'], '12']);
  const form = document.querySelector<HTMLFormElement>('.edit-label-name-form')!;
  await userEvent.keyboard(' hub {Enter}');
  expect([part.name, form.isConnected, editor.editing.view.document.isFocused]).toEqual(['hub', false, true]);
});

test('labels', async () => {
  const saved = '<p><span data-role="label" value="id1">Table</span>a</p>';
  const editor = await makeEditor(saved);
  const [label] = getLabels(editor.model.document.getRoot()!);
  for (const number of [1, 2]) editor.execute('updateLabelNumber', label!, number);
  expect(editor.sourceElement.textContent.replaceAll('\u2060', '')).toBe('Table 2a');
  expect(editor.getData()).toBe(saved);

  const updated = vi.fn();
  const labelEditing = editor.plugins.get('LabelEditing');
  labelEditing.on('updateLabels', updated);
  const open = () => labelEditing.showLabelFormBalloon(editor.editing.mapper.toViewElement(label!)!);
  const form = () => document.querySelector<HTMLElement>('.edit-label-name-form');
  open();
  await userEvent.keyboard('{Backspace}{Enter}');
  expect(form()!.textContent).toContain("Label field can't be blank");
  expect(updated).not.toHaveBeenCalled();
  await userEvent.keyboard('Scheme{Enter}');
  expect([form(), show(editor)]).toEqual([null, '<Scheme>a']);
  expect(updated).toHaveBeenCalled();
  open();
  editor.sourceElement.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(form()).toBeNull();
  open();
  await userEvent.keyboard('a{Escape}');
  expect([form(), show(editor)]).toEqual([null, '<Scheme>a']);
  open();
  await userEvent.click(page.getByRole('button', { name: 'Delete' }));
  expect([form(), show(editor)]).toEqual([null, 'a']);
});

test.each([false, true])('a copied label is one of its own, a moved one stays the same; changes tracked: %s', async (isTracked) => {
  const editor = await makeEditor('<p><span data-role="label" value="id1">Table</span> a</p>');
  if (isTracked) editor.execute('trackChanges');
  const ids = () => getLabels(editor.model.document.getRoot()!).map((label) => label.getAttribute('labelValue') as string);
  const carry = (kind: 'copy' | 'cut') => {
    select(editor, '^<Table> ^a');
    const carried = clipboard(editor, kind).getData('text/html');
    select(editor, 'a^');
    clipboard(editor, 'paste', carried);
  };
  carry('cut');
  expect(new Set(ids())).toEqual(new Set(['id1']));
  editor.execute('undo');
  editor.execute('undo');
  carry('copy');
  expect([ids()[0], new Set(ids()).size]).toEqual(['id1', 2]);
  expect(editor.sourceElement.innerHTML).toContain(ids()[1]);
});

const definitions: AutoTextDefinition[] = [
  { from: 'wgt', to: 'widget' },
  { from: /(\S)(")$/, to: [null, '”'] },
  { from: /(\. )([a-z])$/, to: ([, letter]) => [null, letter!.toUpperCase()] },
];

test.each([
  ['wgt', 'widget', 'wgt'],
  ['a"', 'a”', 'a"'],
  ['a. b', 'a. B', 'a. b'],
  ['wgt.', 'widget.', 'widget'],
])('auto-text turns %s into %s; Backspace gives %s', async (keys, expected, afterBackspace) => {
  const editor = await makeEditor('<p></p>', offering([taggable('widget')], { autoText: { getDefinitions: () => definitions } }));
  await press(editor, keys);
  expect(show(editor, { caret: true })).toBe(`${expected}^`);
  expect(tagged(editor)).toEqual(expected.startsWith('widget') ? ['widget'] : []);
  await press(editor, '{Backspace}');
  expect(show(editor)).toBe(afterBackspace);
});
