import { expect, test } from 'vitest';
import { changeToHtml } from '../fields/change-to-html.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { checkSettles, redoAll, undoAll } from '../testing/settle.ts';
import { makeSources, showCopies } from '../testing/synced-sources.ts';
import { clipboard, type } from '../testing/user.ts';

const table = '<table><tbody><tr><td>T</td></tr></tbody></table>';

test.each([
  ['in the middle of a paragraph', '<p>foobar</p>', 'foo^bar', '<p>one</p>', 'fooonebar'],
  ['in an empty paragraph', '<p></p>', '^', '<p>one</p>', 'one'],
  ['at the start of a heading', '<h2>foo</h2>', '^foo', '<p>one</p>', 'onefoo'],
  ['over a selection', '<p>foobar</p><p>x</p>', 'foo^bar|^x', '<p>one</p>', 'fooone|x'],
  ['of three paragraphs', '<p>foobar</p>', 'foo^bar', '<p>1</p><p>2</p><p>3</p>', 'foo1|2|3bar'],
  ['of three paragraphs at the end', '<p>foo</p><p>x</p>', 'foo^|x', '<p>1</p><p>2</p><p>3</p>', 'foo1|2|3|x'],
  ['of two paragraphs in an empty one', '<p></p>', '^', '<p>1</p><p>2</p>', '1|2'],
  ['that is a table', '<p>foobar</p>', 'foo^bar', table, 'foo<T>|bar'],
  ['that is a table, at the start', '<p>foo</p>', '^foo', table, '<T>|foo'],
  ['that is a table, at the end', '<p>foo</p>', 'foo^', table, 'foo<T>'],
  ['that begins with a table', '<p>foobar</p>', 'foo^bar', `${table}<p>1</p>`, 'foo<T>|1bar'],
  ['that ends with a table', '<p>foobar</p>', 'foo^bar', `<p>1</p>${table}`, 'foo1<T>|bar'],
  ['that is a list', '<p>foobar</p>', 'foo^bar', '<ul><li>1</li><li>2</li></ul>', 'foo|1|2|bar'],
  ['with a line break', '<p>foobar</p>', 'foo^bar', '<p>1<br>2</p>', 'foo1 2bar'],
])('a copy of a definition %s is in sync, also when saved, undone and renewed', async (_where, html, caret, definition, expected) => {
  const sources = await makeSources({ terms: { T: definition } });
  const editor = await makeEditor(html, sources);
  const before = editor.getData();
  select(editor, caret);
  editor.execute('insertTermField', 'T', 'definition');
  expect(show(editor)).toBe(expected);
  const copies = showCopies(editor);
  expect(copies).toHaveLength(1);
  expect(copies[0]).toMatch(/^term/);

  const copy = await makeEditor(editor.getData(), sources);
  expect([show(copy), showCopies(copy)]).toEqual([expected, copies]);
  expect(copy.getData()).toBe(editor.getData());

  undoAll(editor);
  expect([editor.getData(), showCopies(editor)]).toEqual([before, []]);
  redoAll(editor);
  expect([show(editor), showCopies(editor)]).toEqual([expected, copies]);

  for (const renewed of ['<p>new</p>', '<p>A</p><p>B</p>', table, definition]) {
    sources.terms.T = renewed;
    editor.execute('updateReferenceFields', 'T', 'definition');
    expect(showCopies(editor).map((text) => text[0])).toEqual(['t']);
  }
  expect(show(editor)).toBe(expected);
});

test('an edited copy is out of sync until it reads like its source again, and goes when emptied', async () => {
  const sources = await makeSources({ terms: { T: '<p>one two</p>' } });
  const editor = await makeEditor('<p>a b</p>', sources);
  select(editor, 'a ^b');
  editor.execute('insertTermField', 'T', 'definition');
  const states: string[][] = [];
  const note = () => states.push(showCopies(editor));
  select(editor, 'one^ two');
  type(editor, 'x');
  note();
  editor.execute('updateReferenceFields', 'T', 'definition');
  note();
  editor.execute('delete');
  note();
  select(editor, 'one');
  editor.execute('bold');
  note();
  select(editor, 'one two');
  editor.execute('delete');
  note();
  editor.execute('undo');
  note();
  expect(states).toEqual([
    ['!term T: onex two'],
    ['!term T: onex two'],
    ['term T: one two'],
    ['!term T: one two'],
    [],
    ['!term T: one two'],
  ]);
  expect(editor.getData()).toMatch(/name="term:T:definition:[\w-]+:unsynced"/);
});

test('a copy that is a whole paragraph goes when it is emptied', async () => {
  const stored = 'term:T:definition:1';
  const html = `<p data-auto-sync-end-after="${stored}" data-auto-sync-start-before="${stored}">one</p><p>x</p>`;
  const editor = await makeEditor(html, await makeSources({ terms: { T: '<p>one</p>' } }));
  expect(editor.getData()).toBe(html);
  select(editor, 'one');
  editor.execute('delete');
  expect(editor.getData()).toBe('<p>&nbsp;</p><p>x</p>');
});

test.each([
  [
    'its source is gone',
    '<p><auto-sync-start name="term:X:definition:1"></auto-sync-start>one<auto-sync-end name="term:X:definition:1"></auto-sync-end></p>',
    '!term X: one',
  ],
  [
    'it equals its source by now',
    '<p><auto-sync-start name="term:T:definition:1:unsynced"></auto-sync-start>one<auto-sync-end name="term:T:definition:1:unsynced"></auto-sync-end></p>',
    'term T: one',
  ],
  [
    'saved without an id',
    '<p><auto-sync-start name="term:T:definition"></auto-sync-start>one<auto-sync-end name="term:T:definition"></auto-sync-end></p>',
    'term T: one',
  ],
  [
    'of the first form',
    '<p><marker data-type="definition" data-value="T" data-instance="1" data-unsynced=""></marker>two<marker data-type="definition" data-value="T" data-instance="1" data-unsynced=""></marker></p>',
    '!term T: two',
  ],
  [
    'of the second form',
    '<p><definition-start name="T:1"></definition-start>one<definition-end name="T:1"></definition-end></p>',
    'term T: one',
  ],
  [
    'a parts list of the second form',
    '<p data-parts-start-before="partslist:1" data-parts-end-after="partslist:1">10 lever</p>',
    'parts-list partslist: 10 lever',
  ],
])('a saved copy is read: %s', async (_what, html, expected) => {
  const sources = await makeSources({ terms: { T: '<p>one</p>' }, parts: ['10 lever'] });
  const editor = await makeEditor(html, sources);
  expect(showCopies(editor)).toEqual([expected]);
  expect(editor.getData()).not.toMatch(/definition-start|marker|parts-start/);
  const hidden = await makeEditor(html, { config: { autoSync: { ...sources.config.autoSync, disabled: true } } });
  expect(hidden.getData().includes(':unsynced')).toBe(html.includes('unsynced'));
});

test.each([
  ['a ^one two^b', 'a one twob|c one two'],
  ['^a one two^b', 'a one twob|c a one two'],
  ['one^ two^b', 'a one twob|c two'],
])('copying %s takes a copy of a field along only as a whole, and gives it an id of its own', async (part, expected) => {
  const sources = await makeSources({ terms: { T: '<p>one <strong>two</strong></p>' } });
  const editor = await makeEditor('<p>a b</p><p>c</p>', sources);
  select(editor, 'a ^b');
  editor.execute('insertTermField', 'T', 'definition');
  select(editor, part);
  const copied = clipboard(editor, 'copy').getData('text/html');
  select(editor, 'c^');
  clipboard(editor, 'paste', copied);
  expect(show(editor)).toBe(expected);
  expect(showCopies(editor)).toEqual(Array(expected.endsWith('one two') ? 2 : 1).fill('term T: one two'));
});

test('tracked changes: a copy and its renewal can be discarded', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>', U: '<p>1</p><p>2</p>' } });
  const editor = await makeEditor('<p>foobar</p>', sources);
  select(editor, 'foo^bar');
  editor.execute('insertTermField', 'T', 'definition');
  const before = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'ba^r');
  editor.execute('insertTermField', 'U', 'definition');
  expect(show(editor)).toBe('foooneba[1|2]r');
  sources.terms.T = '<p>new</p>';
  editor.execute('updateReferenceFields', 'T', 'definition');
  expect(show(editor)).toBe('foo{one}[new]ba[1|2]r');
  sources.terms.T = '<p>newer</p>';
  editor.execute('updateReferenceFields', 'T', 'definition');
  expect(show(editor)).toBe('foo{one}[newer]ba[1|2]r');
  expect(showCopies(editor).sort()).toEqual(['!term T: one', 'term T: newer', 'term U: 1|2']);
  editor.execute('discardAllSuggestions');
  expect(editor.getData().replaceAll(':unsynced', '')).toBe(before);
});

test.each([
  ['a list', '<ul><li>1</li><li>2</li></ul>', 'foo^bar', 'foo[|1|2|]bar'],
  ['text and a heading', '<p>1</p><h2>2</h2>', '^foobar', '[1|2]|foobar'],
  ['text and a table', `<p>1</p>${table}`, 'foobar^', 'foobar[1<T>]'],
  ['text and an empty paragraph', '<p>1</p><p></p>', 'foo^bar', 'foo[1|]bar'],
  ['a table and text', `${table}<p>1</p>`, 'foobar^', 'foobar[<T>|1]'],
  ['three paragraphs in a list', '<p>1</p><p>2</p><p>3</p>', 'foo^bar', 'foo[1|2|3]bar', '<ul><li>foobar</li></ul>'],
  ['a list at the end of another', '<ol><li>1</li><li>2</li></ol>', 'foobar^', 'foobar[|1|2]', '<ul><li>foobar</li></ul>'],
])(
  'tracked changes: a copy of %s keeps its format and its place, however often it is renewed',
  async (_what, definition, caret, expected, html = '<h2>foobar</h2>') => {
    const sources = await makeSources({ terms: { T: definition } });
    const editor = await makeEditor(html, sources);
    editor.execute('trackChanges');
    select(editor, caret);
    editor.execute('insertTermField', 'T', 'definition');
    for (const renewed of [definition.replace(/[1T]/g, 'new'), '<p></p>', definition]) {
      sources.terms.T = renewed;
      editor.execute('updateReferenceFields', 'T', 'definition');
    }
    expect(show(editor)).toBe(expected);
    expect(showCopies(editor)).toEqual([expect.stringMatching(/^term/)]);
    await checkSettles(editor, { discarded: html }, sources);
  },
);

test.each([
  ['<p>foo</p>', 'foo^', '<ol><li>1</li><li>2</li></ol>', '<ul><li>1</li><li>2</li></ul>'],
  ['<ul><li>foo</li><li></li></ul>', 'foo|^', '<ol><li>1</li></ol>', '<ul><li>1</li><li>2</li></ul>'],
])('tracked changes: a copy in %s follows when its source becomes another kind of list', async (html, caret, before, after) => {
  const sources = await makeSources({ terms: { T: before } });
  const editor = await makeEditor(html, sources);
  editor.execute('trackChanges');
  select(editor, caret);
  editor.execute('insertTermField', 'T', 'definition');
  sources.terms.T = after;
  editor.execute('updateReferenceFields', 'T', 'definition');
  expect(showCopies(editor)).toEqual(['term T: 1|2']);
  editor.execute('acceptAllSuggestions');
  expect(editor.getData().replace(/<\/?auto-sync[^>]*>/g, '')).toContain('<li>1</li><li>2</li>');
});

test('undo takes the copy away and not its renewal', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>' } });
  const editor = await makeEditor('<p>foo</p>', sources);
  select(editor, 'foo^');
  editor.execute('insertTermField', 'T', 'definition');
  sources.terms.T = '<p>two</p>';
  editor.execute('updateReferenceFields', 'T', 'definition');
  editor.execute('undo');
  expect(show(editor)).toBe('foo');
  editor.execute('redo');
  expect([show(editor), showCopies(editor)]).toEqual(['footwo', ['term T: two']]);
});

test('undo takes the whole copy away after another window has renewed it', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>' } });
  const [here, there] = [await makeEditor('<p>foo</p><p>bar</p>', sources), await makeEditor('', sources)];
  const { model } = here;
  const between = model.createRange(model.createPositionAt(model.document.getRoot()!, 1));
  here.execute('insertTermField', 'T', 'definition', { range: between });
  changeToHtml(there, here.getData());
  for (const renewed of ['<p>one more</p>', '<p>two</p>', '<p>once more</p><p>time</p>']) {
    sources.terms.T = renewed;
    there.execute('updateReferenceFields', 'T', 'definition');
    changeToHtml(here, there.getData());
  }
  select(here, '^bar');
  type(here, 'x');
  here.execute('undo');
  here.execute('undo');
  expect([show(here), showCopies(here)]).toEqual(['foo|bar', []]);
  here.execute('redo');
  expect(showCopies(here)).toEqual(['term T: once more|time']);
});

test.each([false, true])(
  'a copied list that goes on an older one takes over its style and stays in sync; changes tracked: %s',
  async (isTracked) => {
    const sources = await makeSources({ terms: { T: '<ol style="list-style-type:upper-roman"><li>1</li><li>2</li></ol>' } });
    const editor = await makeEditor('<ol><li>foo</li></ol>', sources);
    if (isTracked) editor.execute('trackChanges');
    select(editor, 'foo^');
    editor.execute('insertTermField', 'T', 'definition');
    expect(showCopies(editor)).toEqual(['term T: 1|2']);
  },
);
