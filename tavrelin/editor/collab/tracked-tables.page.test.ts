import { expect, test } from 'vitest';
import { makeEditor } from '../testing/make-editor.ts';
import { ann, me } from '../testing/memory-collaboration.ts';
import { select, show } from '../testing/notation.ts';
import { checkSettles } from '../testing/settle.ts';
import { actAs, clipboard, press, type } from '../testing/user.ts';

const table = (...rows: string[]) => {
  const body = rows.map((row) => `<tr>${row.replace(/(\w) ?/g, '<td>$1</td>')}</tr>`).join('');
  return `<figure class="table"><table><tbody>${body}</tbody></table></figure>`;
};

test.each([
  ['insertTableRowBelow', '<a;b[/;]/c;d>', table('a b', 'c d')],
  ['insertTableColumnRight', '<a[;];b/c;;d>', table('a b', 'c d')],
  ['removeTableRow', '<{a;b}/c;d>', table('c d')],
  ['removeTableColumn', '<{a};b/c;d>', table('b', 'd')],
] as const)('%s is a change of its own', async (command, result, accepted) => {
  const editor = await makeEditor(table('a b', 'c d'));
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'a^');
  editor.execute(command);
  expect(show(editor)).toBe(result);
  expect(editor.sourceElement.querySelectorAll('td[data-suggestion]').length).toBe(2);
  await checkSettles(editor, { discarded, ...(command.startsWith('remove') && { accepted }) });
});

test('text in tables, other authors and own new rows', async () => {
  const editor = await makeEditor(`<p>x</p>${table('a b', 'c d')}`);
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'b^');
  await press(editor, 'X{Enter}Y');
  editor.execute('insertTableRowBelow');
  editor.execute('insertTableRowBelow');
  expect(show(editor)).toBe('x<a;b[X|Y][/;/;]/c;d>');
  editor.execute('removeTableRow');
  select(editor, 'd^');
  editor.execute('removeTableRow');
  actAs(editor, ann);
  await press(editor, '{Backspace}{Backspace}Z');
  await checkSettles(editor, { discarded });
});

test.each([
  ['an old column, from a new row', 'a^:insertTableRowAbove <^;:removeTableColumn', '<[;]/{a};b/c;d>'],
  ['a new column, from another row', 'a^:insertTableColumnLeft /^;:removeTableColumn', '<a;b/c;d>'],
  [
    'every old row, with a new column',
    'a^:insertTableRowAbove a^:removeTableRow c^:removeTableRow <^;:insertTableColumnLeft',
    '<[;;]{/[];a;b/;c;d}>',
  ],
  ['a new row with a new column', 'a^:insertTableRowAbove a^:insertTableColumnRight <^;:removeTableRow', '<a[;];b/c;;d>'],
])('removes %s', async (_what, steps, result) => {
  const editor = await makeEditor(table('a b', 'c d'));
  const discarded = editor.getData();
  editor.execute('trackChanges');
  for (const step of steps.split(' ')) {
    const [at, command] = step.split(':') as [string, 'removeTableRow'];
    select(editor, at);
    editor.execute(command);
  }
  expect(show(editor)).toBe(result);
  await checkSettles(editor, { discarded });
});

test('a new column outlives the row that its mark lies in', async () => {
  const editor = await makeEditor(table('a b', 'c d'));
  editor.execute('trackChanges');
  select(editor, 'a^');
  editor.execute('insertTableColumnRight');
  editor.execute('removeTableRow');
  const suggestions = editor.plugins.get('TrackChangesEditing').getSuggestions();
  suggestions.find(({ type }) => type === 'deletion')!.accept();
  expect(show(editor)).toBe('<c[;];d>');
});

test('paragraphs of another author in a new row go with the new column around them, and come back with it', async () => {
  const editor = await makeEditor(table('a b'));
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'a^');
  editor.execute('insertTableRowAbove');
  editor.execute('insertTableColumnLeft');
  actAs(editor, ann);
  select(editor, '<^;');
  await press(editor, 'x{Enter}y');
  const result = '<[[x|y];;]/[];a;b>';
  expect(show(editor)).toBe(result);
  const copy = await makeEditor(editor.getData());
  copy.execute('discardAllSuggestions');
  expect(copy.getData()).toBe(discarded);
  copy.execute('undo');
  expect(show(copy)).toBe(result);
});

test('several cells are emptied, and typing over them replaces their text', async () => {
  const editor = await makeEditor(table('a b', 'c d'));
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'a^');
  editor.execute('selectTableRow');
  editor.execute('delete');
  expect(show(editor)).toBe('<{a};{b}/c;d>');
  type(editor, 'X');
  await checkSettles(editor, { discarded });
});

test('a blank at the start of a cell is kept', async () => {
  const editor = await makeEditor(table('a b'));
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, '^a');
  type(editor, ' ');
  expect(show(editor)).toBe('<[ ]a;b>');
  await checkSettles(editor, { discarded });
});

test('words put between a cell and its text begin that text', async () => {
  const editor = await makeEditor(table('a'));
  const discarded = editor.getData();
  const { model } = editor;
  editor.execute('trackChanges');
  model.change((writer) =>
    model.insertContent(writer.createText('x'), model.createPositionFromPath(model.document.getRoot()!, [0, 0, 0, 0])),
  );
  expect(show(editor)).toBe('<[x]a>');
  await checkSettles(editor, { discarded });
});

test('a paragraph put between a table and a heading leaves the heading alone', async () => {
  const editor = await makeEditor(`${table('a')}<h2>b</h2>`);
  const discarded = editor.getData();
  editor.execute('trackChanges');
  editor.execute('insertParagraph', { position: editor.model.createPositionAt(editor.model.document.getRoot()!, 1) });
  await press(editor, 'x{Enter}y');
  expect(show(editor)).toBe('<a>[|x|y]|b');
  await checkSettles(editor, { discarded });
});

test.each([
  [`${table('a')}<p></p><p>b</p>`, '|^|', '{Backspace}', '^<a>^|{|}b'],
  [`<p>b</p><p></p>${table('a')}`, 'b|^', '{Delete}', 'b{|}^<a>^'],
])('an empty paragraph beside a table comes back: %s', async (html, at, key, result) => {
  const editor = await makeEditor(html);
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, at);
  await press(editor, key);
  expect(show(editor, { caret: true })).toBe(result);
  await checkSettles(editor, { discarded });
});

test('text pasted with a table stays a change of its own without it', async () => {
  const editor = await makeEditor('<p>x</p><p>y</p>');
  const discarded = editor.getData();
  editor.execute('trackChanges');
  select(editor, '^y');
  clipboard(editor, 'paste', `${table('T')}<p>new</p>`);
  expect(show(editor)).toBe('x[<T>|new ]y');
  select(editor, '<T>');
  editor.execute('delete');
  actAs(editor, ann);
  select(editor, 'ne^w');
  await press(editor, 'Z');
  expect(show(editor)).toBe('x|[ne][Z][w ]y');
  await checkSettles(editor, { discarded });
});

test('a new block among the objects of another author joins the line before or behind it', async () => {
  const editor = await makeEditor('<p>x</p><p>y</p>');
  const discarded = editor.getData();
  editor.execute('trackChanges');
  actAs(editor, ann);
  select(editor, 'x^');
  editor.execute('enter');
  actAs(editor, me);
  select(editor, 'x^');
  clipboard(editor, 'paste', table('T'));
  actAs(editor, ann);
  editor.model.insertContent(editor.data.parse('<p>L</p>') as never, editor.model.document.getRoot()!, 2);
  expect(show(editor)).toBe('x[<T>[|L]|][|]|y');
  actAs(editor, me);
  select(editor, 'L^|^');
  editor.execute('delete');
  expect(show(editor)).toBe('x[<T>|[L]][|]|y');
  await checkSettles(editor, { discarded });
});

test('a new column is seen in the heading of its table too', async () => {
  const editor = await makeEditor(
    table('a b', 'c d').replace('<tbody><tr><td>a</td><td>b</td></tr>', '<thead><tr><th>a</th><th>b</th></tr></thead><tbody>'),
  );
  document.body.append(editor.sourceElement);
  editor.execute('trackChanges');
  select(editor, 'a^');
  editor.execute('insertTableColumnRight');
  const colourOf = (cell: string) => getComputedStyle(editor.sourceElement.querySelector(`${cell}.suggestion`)!).backgroundColor;
  expect(colourOf('th')).toBe(colourOf('td'));
});
