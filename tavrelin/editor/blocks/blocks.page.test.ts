/*
 * Checks lists, headings, paragraph styles and numbers, page columns, captions and tables by
 * driving whole editors. Each test builds its own editor from HTML, places the selection with a
 * short text notation, and then runs commands or imitates keys and the clipboard. What is stored
 * is compared through `getData()`; what only the display carries, such as list counters and
 * paragraph numbers, is read from the DOM under `sourceElement`. Steps within a test build on one
 * another, so their order matters.
 */
import type { Editor } from 'ckeditor5';
import { expect, test } from 'vitest';
import { continueNumberingStart, groupLists } from '../list-numbering.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { clipboard, press, type } from '../testing/user.ts';

const plain = { features: 'issues' } as const; // without paragraph numbers

/**
 * `list('a b')` gives `<ol><li>a</li><li>b</li></ol>`: each word becomes an item, then the spaces
 * between items go. Spaces in `attributes` are kept.
 */
const list = (items: string, attributes = '') => `<ol${attributes}>${items.replace(/\w+/g, '<li>$&</li>').replaceAll(' ', '')}</ol>`;
/**
 * Starts with a space, so that it can follow the tag name or another attribute directly.
 */
const continued = ` start="${continueNumberingStart}"`;

/** "a b/c": two lists of one group; "a b|c": two groups. */
function groups(editor: Editor, options?: object): string {
  // Takes the first child of an item as its text, so each item in the samples needs some text.
  const text = (item: { getChild(index: number): unknown }) => (item.getChild(0) as { data: string }).data;
  return groupLists(editor.model.document.getRoot()!, options)
    .map((lists) => lists.map((items) => items.map(text).join(' ')).join('/'))
    .join('|');
}

// A list joins the group before it only if it is marked as continuing and has the same number
// style. Nested items and bulleted lists do not appear in the groups, and a continuing list with
// nothing before it opens a group of its own.
test.each([
  [`${list('a b')}<p>x</p>${list('c', continued)}`, 'a b/c'],
  [`${list('a b')}<p>x</p>${list('c')}`, 'a b|c'],
  [`${list('a', continued)}<p>x</p>${list('b')}`, 'a|b'],
  [`${list('a')}<p>x</p>${list('b', ` style="list-style-type:lower-roman"${continued}`)}`, 'a|b'],
  [`${list('a')}<p>x</p>${list('b', ` style="list-style-type:decimal-001"${continued}`)}`, 'a|b'],
  ['<ol><li>a<ol><li>n</li></ol></li><li>b</li></ol><ul><li>x</li></ul>', 'a b'],
  [`${list('a')}<p>x</p><ol><li data-sync-with-previous-list>b</li></ol>`, 'a/b'],
])('lists %s are grouped as %s', async (html, expected) => {
  const editor = await makeEditor(html, plain);
  expect(groups(editor)).toBe(expected);
  // Loading the saved HTML into a second editor and saving it again must change nothing.
  expect((await makeEditor(editor.getData(), plain)).getData()).toBe(editor.getData());
});

test('a list continues and restarts, and shares its style with those it belongs to', async () => {
  const editor = await makeEditor(`${list('a b')}<p>x</p>${list('c d')}`, plain);
  const counters = () => Array.from(editor.sourceElement.querySelectorAll('ol'), (element) => element.getAttribute('style'));
  select(editor, 'd^');
  expect(counters()).toEqual([null, null]);
  editor.execute('syncNumberedList');
  expect([groups(editor), editor.commands.get('syncNumberedList')!.value]).toEqual(['a b/c d', true]);
  // The continuing list must not reset the counter, so that it counts on from "b".
  expect(counters()).toEqual([null, '--editor-list-counter-reset:unset;']);
  editor.execute('listStyle', { type: 'upper-roman' });
  // The selection is in the second list only, yet both lists of the group take the style, one
  // match each.
  expect(editor.getData().match(/upper-roman/g)!.length).toBe(2);
  expect(counters()[0]).toContain('--editor-list-counter-reset:wysiwyg-list-upper-roman 0');
  const targets = () => editor.sourceElement.querySelectorAll('ol[data-is-target-list]').length;
  select(editor, '^c');
  // Both lists are marked while the caret is at the very start of the second; behind "c" neither
  // is.
  expect(targets()).toBe(2);
  select(editor, 'c^');
  expect(targets()).toBe(0);
  // The second call undoes the first, and the groups part again.
  editor.execute('syncNumberedList');
  expect(groups(editor)).toBe('a b|c d');
  editor.setData(list('a b c'));
  select(editor, '^b');
  editor.execute('numberedList'); // divides the list
  expect(targets()).toBe(0);
  editor.setData(`${list('a')}<p>x</p>${list('b', ' start="4"')}`);
  select(editor, 'x');
  editor.execute('styleParagraphs', 'heading1');
  // The counter is raised before an item shows it, so a list with `start="4"` resets it to 3.
  // Styling the paragraph between the lists must not disturb this.
  expect(counters()).toEqual([null, '--editor-list-counter-reset:wysiwyg-list-decimal 3;']);
});

test('a centred paragraph loses what a list item may not have', async () => {
  const editor = await makeEditor('<p style="text-align:center">a</p>', { features: { lists: true, alignment: true } });
  select(editor, 'a');
  editor.execute('numberedList');
  const item = editor.model.document.getRoot()!.getChild(0)!;
  // Compares with the schema instead of naming the alignment, so any other attribute left over
  // would fail too.
  expect([...item.getAttributeKeys()].every((name) => editor.model.schema.checkAttribute(item, name))).toBe(true);
});

test.each([
  ['<h1>a</h1>', '<h2>a</h2>'],
  ['<p class="figure-caption">a</p>', '<p class="figure-caption">a</p>'],
  ['<table><tr><td><table><tr><td>a</td></tr></table></td></tr></table>', undefined],
])('%s is saved as %s', async (html, saved) => {
  const editor = await makeEditor(html, { features: { headings: true, images: true, tables: true } });
  // For the nested table only the number of tables counts, not what becomes of the inner text.
  if (saved) expect(editor.getData()).toBe(saved);
  else expect(editor.getData().match(/<table/g)!.length).toBe(1);
});

// Enter in the middle splits the heading into two; at its end it opens a plain paragraph. The
// space that now leads the second heading is saved as `&nbsp;`.
test('Enter behind a heading goes on with plain text, in it the heading goes on', async () => {
  const editor = await makeEditor('<h3>one two</h3>', plain);
  select(editor, 'one^');
  await press(editor, '{Enter}');
  select(editor, ' two^');
  await press(editor, '{Enter}x');
  expect(editor.getData()).toBe('<h3>one</h3><h3>&nbsp;two</h3><p>x</p>');
});

test('styles of paragraphs', async () => {
  const editor = await makeEditor('<p style="text-align:center">a</p><p>b</p>', plain);
  const { commands } = editor;
  select(editor, 'a|b');
  editor.execute('styleParagraphs', 'code');
  // Code keeps the alignment of the first paragraph, while the heading applied below drops it.
  expect([editor.getData(), commands.get('styleParagraphs')!.value]).toEqual([
    '<pre style="text-align:center;">a</pre><pre>b</pre>',
    'code',
  ]);
  // An unknown style name must not throw, nor spoil the style applied next.
  editor.execute('styleParagraphs', 'nonsense');
  editor.execute('styleParagraphs', 'heading1');
  expect(editor.getData()).toBe('<h2>a</h2><h2>b</h2>');
});

test('top-level paragraphs with text are numbered unless excluded', async () => {
  const editor = await makeEditor('<p>a</p><p> </p><h2>h</h2><table><tr><td>c</td></tr></table><p>b</p>', {
    features: 'detailedDescription',
  });
  const numbered = () =>
    Array.from(editor.sourceElement.querySelectorAll('[data-is-numbered]'), ({ textContent }) => textContent).join(' ');
  // The blank paragraph, the heading and the table cell get no number.
  expect(numbered()).toBe('a b');
  select(editor, 'a^');
  editor.execute('paragraphNumbered');
  expect(numbered()).toBe('b');
  expect(editor.getData()).toContain('<p data-do-not-number="true">a</p>');
  select(editor, 'a^');
  clipboard(editor, 'paste', '<p>1</p><p>2</p><p data-is-numbered="true">3</p>'); // the last one comes from a document of ours
  // Of the pasted paragraphs only the one that carries the mark is numbered, and "a" stays
  // excluded.
  expect(numbered()).toBe('3 b');
  editor.execute('undo');
  select(editor, 'a||h<c>|b');
  editor.execute('paragraphNumbered');
  // The selection mixes the excluded "a" with the numbered "b"; the command then numbers both
  // instead of excluding both.
  expect([numbered(), editor.commands.get('paragraphNumbered')!.value]).toEqual(['a b', true]);
  select(editor, 'b');
  editor.execute('delete');
  // Deleting the text takes the number away, and undo brings back both.
  expect(numbered()).toBe('a');
  editor.execute('undo');
  expect(numbered()).toBe('a b');
});

// The new paragraph follows the table, not "a", and must still take after "a": two numbers if "a"
// has one, none if it is excluded.
test('a new paragraph beside a table is numbered as the text around it is', async () => {
  for (const attribute of ['', ' data-do-not-number="true"']) {
    const editor = await makeEditor(`<p${attribute}>a</p><table><tr><td>c</td></tr></table>`, { features: 'detailedDescription' });
    const { model } = editor;
    editor.execute('insertParagraph', { position: model.createPositionAfter(model.document.getRoot()!.getChild(1)!) });
    editor.execute('insertText', { text: 'b' });
    expect(editor.sourceElement.querySelectorAll('[data-is-numbered]').length).toBe(attribute ? 0 : 2);
  }
});

test('page columns are set, changed and taken away', async () => {
  const editor = await makeEditor('<p>a</p><p>b</p><p>c</p>', { features: { pageColumns: true, tables: true } });
  select(editor, 'a|b');
  editor.execute('setPageColumns', 3);
  const columns = (count: number) =>
    `<div class="editor-page-columns" data-column-count="${count}"><div class="editor-page-columns-content"><p>a</p><p>b</p></div></div><p>c</p>`;
  expect(editor.getData()).toBe(columns(3));
  select(editor, 'a^');
  expect(editor.commands.get('setPageColumns')!.value).toBe(3);
  // Without a number the command falls back to 2, and it replaces the columns around the caret
  // rather than nesting new ones.
  editor.execute('setPageColumns');
  expect(editor.getData()).toBe(columns(2));
  // An empty count in stored HTML is read as 2.
  expect((await makeEditor(columns(2).replace('"2"', '""'), { features: { pageColumns: true } })).getData()).toBe(columns(2));
  expect(() => editor.execute('setPageColumns', 1)).toThrow('columns must be greater than 2; 1 provided');
  editor.execute('removePageColumns');
  expect(editor.getData()).toBe('<p>a</p><p>b</p><p>c</p>');
});

test('a caption is written under an image', async () => {
  const editor = await makeEditor('<p>a</p><figure class="image"><img src="x.png"></figure>', plain);
  select(editor, 'a^');
  // These features lack the caption element, so the command is not even registered.
  expect(editor.commands.get('insertCaption')).toBeUndefined();
  const section = await makeEditor('<p>a</p><figure class="image"><img src="x.png"></figure>');
  select(section, '*');
  section.execute('insertCaption');
  // Typing needs no new selection, because the command leaves the caret in the caption.
  type(section, 'Coupling');
  expect(section.getData()).toContain('</figure><p class="figure-caption">Coupling</p>');
});

test('a new column takes over the borders beside it; a comment on a cell begins in its paragraph', async () => {
  const border = 'border-bottom:1px solid red;border-left:1px solid red;border-right:1px solid red;border-top:1px solid red;';
  const editor = await makeEditor(`<table><tr><td style="${border}">a</td></tr><tr><td>b</td></tr></table>`, plain);
  select(editor, 'a^');
  editor.execute('insertTableColumnLeft');
  const styles = Array.from(editor.sourceElement.querySelectorAll('td'), (cell) => cell.style.borderTopStyle);
  // In document order: the new cell and "a" in the first row, then the new cell and "b" in the
  // second.
  expect(styles).toEqual(['solid', 'solid', '', '']);
  const { model } = editor;
  const cell = model.document.getRoot()!.getNodeByPath([0, 0, 1]) as never;
  model.change((writer) => writer.addMarker('issue:1', { range: writer.createRangeIn(cell), usingOperation: true, affectsData: true }));
  // The range was set around the cell's blocks, at `[0, 0, 1, 0]`, and must be moved one level
  // down to the start of the first paragraph.
  expect(model.markers.get('issue:1')!.getStart().path).toEqual([0, 0, 1, 0, 0]);
});

test('a table cannot be pasted into a table', async () => {
  const editor = await makeEditor('<table><tr><td>a</td></tr></table>', plain);
  select(editor, 'a^');
  clipboard(editor, 'paste', '<p>x</p><table><tr><td>b</td></tr></table>');
  // The notation opens a table with "<", so one match means that only the outer table is there.
  expect(show(editor).match(/</g)!.length).toBe(1);
});
