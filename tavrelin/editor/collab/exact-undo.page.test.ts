import { Essentials, InlineEditor, Paragraph, type Editor } from 'ckeditor5';
import { expect, onTestFinished, test } from 'vitest';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { redoAll, undoAll } from '../testing/settle.ts';
import { clipboard, type } from '../testing/user.ts';
import { changeInLastUndoStep } from '../undo-step.ts';

function pasteAndSplit(editor: Editor): void {
  select(editor, 'be(^)');
  clipboard(editor, 'paste', '<p>P</p>');
  select(editor, '^be(P)');
  editor.execute('enter');
}

test('a pasted paragraph and an Enter before it can be undone', async () => {
  const editor = await makeEditor('<p>alpha</p><p>be()</p>', { features: {} });
  pasteAndSplit(editor);
  undoAll(editor);
  expect(show(editor)).toBe('alpha|be()');
  redoAll(editor);
  expect(show(editor)).toBe('alpha||be(P)');
});

/** When this fails, the engine has mended its undo: `ExactUndo` and `FlowingInsertion` may be reconsidered. */
test('the bare engine fails at it', async () => {
  const element = document.createElement('div');
  document.body.append(element);
  const initialData = '<p>alpha</p><p>be()</p>';
  const editor = await InlineEditor.create(element, { licenseKey: 'GPL', plugins: [Essentials, Paragraph], initialData });
  onTestFinished(async () => void (await editor.destroy()));
  pasteAndSplit(editor);
  editor.execute('undo');
  expect(() => editor.execute('undo')).toThrow('merge-operation-how-many-invalid');
});

test('labels that come and go, and work that joins a step, are no steps of their own', async () => {
  const editor = await makeEditor('<p>foo</p>');
  const { model } = editor;
  let count = 0;
  const label = () =>
    model.enqueueChange({ isUndoable: false }, (writer) => {
      const range = writer.createRange(writer.createPositionAt(model.document.getRoot()!, 0));
      writer.addMarker(`label:${count++}`, { range, usingOperation: true, affectsData: false });
    });
  select(editor, 'foo^');
  type(editor, 'a');
  label();
  changeInLastUndoStep(editor, (writer) => writer.insertText('!', model.document.selection.focus!));
  label();
  editor.execute('enter');
  label();
  expect(show(editor)).toBe('fooa!|');
  editor.execute('undo');
  label();
  editor.execute('undo');
  expect(show(editor)).toBe('foo');
  label();
  redoAll(editor);
  expect(show(editor)).toBe('fooa!|');
});
