import { expect, test } from 'vitest';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { makeSources, showCopies } from '../testing/synced-sources.ts';
import { press } from '../testing/user.ts';

const header =
  '<p>Docket No.<span data-role="empty-doc-info" data-auto-sync-end-after="doc-info:docket-number:docket-number:" data-auto-sync-start-before="doc-info:docket-number:docket-number:">[Docket Number]</span></p>';

test('the docket number of a page header stands as a placeholder until it is known', async () => {
  const sources = await makeSources({ info: { 'docket-number': ' ' } });
  const editor = await makeEditor(header, sources);
  expect(editor.getData()).toBe(header);
  expect(showCopies(editor)).toEqual(['doc-info docket-number: [Docket Number]']);
  sources.info['docket-number'] = '12-34';
  editor.execute('updateReferenceFields', 'docket-number', 'docket-number');
  expect(show(editor)).toBe('Docket No.12-34');

  select(editor, '2-3');
  editor.execute('bold');
  const [marker] = editor.plugins.get('ReferenceFieldsEditing').markers;
  editor.execute('syncReferenceFieldToSource', marker!);
  expect([sources.info['docket-number'], showCopies(editor)]).toEqual(['12-34', ['!doc-info docket-number: 12-34']]);
});

test('the page number is always a placeholder, deleted as a whole', async () => {
  const editor = await makeEditor('<p>Page </p>', await makeSources({ info: { 'page-number': '' } }));
  select(editor, 'Page^');
  editor.execute('insertDocInfo', 'page-number');
  expect(editor.getData()).toContain('<span data-role="empty-doc-info" data-export-field="page-number"');
  await press(editor, '{Backspace}{Backspace}');
  expect(show(editor)).toBe('Page');
});

test.each([
  ['foo^bar', 'foo|Listing of Drawing Elements|10 lever|12|bar'],
  ['foobar^', 'foobar|Listing of Drawing Elements|10 lever|12|'],
  ['|^', 'foobar|Listing of Drawing Elements|10 lever|12'],
])('the parts list put at %s has a heading, and follows the parts until it is edited', async (caret, expected) => {
  const sources = await makeSources({ parts: ['10 lever', '12'] });
  const editor = await makeEditor('<p>foobar</p><p></p>', sources);
  const before = editor.getData();
  const sync = () => {
    for (const marker of editor.plugins.get('PartsListEditing').syncedPartsListMarkers) editor.execute('syncFromPartsList', marker);
  };
  for (const tracked of [false, true]) {
    if (tracked) editor.execute('trackChanges');
    select(editor, caret);
    editor.execute('insertPartsList');
    if (!tracked) expect(show(editor)).toBe(expected + (caret === 'foo^bar' ? '|' : ''));
    expect(showCopies(editor)).toEqual(['parts-list partslist: 10 lever|12']);
    sources.parts = ['10 lever arm', '12'];
    sync();
    expect(showCopies(editor)).toContain('parts-list partslist: 10 lever arm|12');
    sources.parts = ['10 lever', '12'];
    if (tracked) editor.execute('discardAllSuggestions');
    else while (editor.getData() !== before) editor.execute('undo');
    expect(editor.getData()).toBe(before);
  }
});

test('without parts the list is empty and in sync', async () => {
  const editor = await makeEditor('<p>foo</p>', await makeSources({}));
  select(editor, 'foo^');
  editor.execute('insertPartsList');
  const copy = await makeEditor(editor.getData(), await makeSources({}));
  expect([show(copy), showCopies(copy)]).toEqual(['foo|Listing of Drawing Elements|', ['parts-list partslist: ']]);
});
