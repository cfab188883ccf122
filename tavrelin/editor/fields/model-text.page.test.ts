import type { ModelElement } from 'ckeditor5';
import { expect, test } from 'vitest';
import { insertContentKeepingMarkers } from '../insert-content-keeping-markers.ts';
import { getRangeText, isElementEmpty } from './model-text.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';

test('the text of a range has a line break for each block that begins in it', async () => {
  const { model } = await makeEditor('<p>a</p><p>b</p>');
  const root = model.document.getRoot()!;
  expect(getRangeText(model, model.createRangeIn(root))).toBe('\na\nb');
  expect(getRangeText(model, model.createRangeIn(root.getChild(0) as ModelElement))).toBe('a');
});

test.each([
  ['<p> &nbsp; </p>', true],
  ['<p><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw="></p>', false],
])('%s is empty: %s', async (html, isEmpty) => {
  const editor = await makeEditor(html);
  expect(isElementEmpty(editor, editor.model.document.getRoot()!)).toBe(isEmpty);
});

test('markers at the edges of replaced text hold on to the new text', async () => {
  const editor = await makeEditor('<p>one two three</p>');
  const { model } = editor;
  const mark = (name: string, text: string) => {
    select(editor, text);
    const range = model.document.selection.getFirstRange()!;
    model.change((writer) => writer.addMarker(`comment:${name}`, { range, usingOperation: true, affectsData: true }));
  };
  mark('same', 'two');
  mark('longer', 'two three');
  mark('before', 'one two');
  mark('inside', 't^w^o');
  select(editor, 'two');
  insertContentKeepingMarkers(
    editor,
    model.change((writer) => writer.createText('new')),
    model.document.selection.getFirstRange()!,
  );
  expect(show(editor)).toBe('one new three');
  const marked = (name: string) => getRangeText(model, model.markers.get(`comment:${name}`)!.getRange());
  expect(['same', 'longer', 'before'].map(marked)).toEqual(['new', 'new three', 'one new']);
});
