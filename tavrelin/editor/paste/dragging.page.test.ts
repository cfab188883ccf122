import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { makeEditor, type TestEditorOptions } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import type { RichTextEditor } from '../create-editor.ts';

/** With the mouse, from the middle of one block to a place in another. */
async function drag(editor: RichTextEditor, from: number, to: number, y: number): Promise<void> {
  const [source, target] = [from, to].map((index) => editor.sourceElement.children[index] as HTMLElement) as [HTMLElement, HTMLElement];
  await userEvent.dragAndDrop(source, target, { sourcePosition: { x: 20, y: 8 }, targetPosition: { x: 26, y } });
}

test.each<[string, TestEditorOptions]>([
  ['clause', { features: 'claim' }],
  ['paragraph', {}],
])('a %s that is dragged a little stays where it is', async (_what, options) => {
  const editor = await makeEditor('<p>a housing;</p><p>a valve body; and</p><p>a seal.</p>', options);
  editor.execute('trackChanges');
  await userEvent.tripleClick(editor.sourceElement.children[1]!);
  await drag(editor, 1, 1, 12);
  expect(show(editor)).toBe('a housing;|a valve body; and|a seal.');
  await drag(editor, 1, 0, 2);
  expect(show(editor)).toBe('[a valve body; and]|a housing;{|a valve body; and}|a seal.');
});

test('a title that is dragged within itself is not changed', async () => {
  const editor = await makeEditor('<p>SELF-SEALING COUPLING</p>', { features: { singleParagraph: true, collaboration: true } });
  editor.execute('trackChanges');
  await userEvent.tripleClick(editor.sourceElement.children[0]!);
  await drag(editor, 0, 0, 12);
  expect(show(editor)).toBe('SELF-SEALING COUPLING');
});

test.each([
  [false, 'A valve, steel|seal'],
  [true, 'A{ steel} valve,[ steel]|seal'],
])('words dragged away leave one blank; changes tracked: %s', async (isTracked, expected) => {
  const editor = await makeEditor('<p>A steel valve,</p><p>seal</p>');
  if (isTracked) editor.execute('trackChanges');
  select(editor, 'steel');
  const [line] = editor.sourceElement.children as unknown as [HTMLElement];
  editor.editing.view.focus();
  await userEvent.dragAndDrop(line, line, { sourcePosition: { x: 20, y: 8 }, targetPosition: { x: 300, y: 8 } });
  expect(show(editor)).toBe(expected);
});

test('words dragged to another text or cut leave one blank, too, and come back by one undo', async () => {
  const [source, target] = [await makeEditor('<p>A steel valve</p>'), await makeEditor('<p>seal</p>')] as const;
  select(source, 'steel');
  source.editing.view.focus();
  const [from, to] = [source, target].map(({ sourceElement }) => sourceElement.children[0] as HTMLElement) as [HTMLElement, HTMLElement];
  await userEvent.dragAndDrop(from, to, { sourcePosition: { x: 20, y: 8 }, targetPosition: { x: 300, y: 8 } });
  expect([show(source), show(target)]).toEqual(['A valve', 'seal steel']);
  source.execute('undo');
  expect(show(source)).toBe('A steel valve');

  select(source, 'steel');
  source.editing.view.focus();
  await userEvent.cut();
  expect(show(source)).toBe('A valve');
  source.execute('undo');
  expect(show(source)).toBe('A steel valve');
});
