import { Essentials, InlineEditor, Paragraph, type Editor, type ModelElement, type ModelWriter } from 'ckeditor5';
import { expect, onTestFinished, test } from 'vitest';
import { TaggableSet } from '../taggable.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { redoAll, undoAll } from '../testing/settle.ts';
import { offering, taggable } from '../testing/text-taggable.ts';
import { clipboard, type } from '../testing/user.ts';
import { changeInLastUndoStep, renewBesideUndo } from '../undo-step.ts';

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

test('objects that were renamed or replaced since stay so through undo and redo', async () => {
  const [widget, gear] = [taggable('widget'), taggable('gear')];
  const editor = await makeEditor('<p>a widget, a gear</p>', offering([widget, gear]));
  editor.execute('findAndTag', editor.model.createRangeIn(editor.model.document.getRoot()!), TaggableSet.fromTaggables([widget, gear]));
  select(editor, 'gear^');
  type(editor, '!');
  editor.execute('enter');
  widget.text = 'gadget';
  editor.execute('updateTags');
  editor.execute('undo');
  expect(show(editor)).toBe('a widget, a gear!');
  editor.execute('updateTags');
  editor.execute('redo');
  expect(show(editor)).toBe('a gadget, a gear!|');
  editor.execute('replaceTags', 'gear', 'widget', [widget]);
  editor.execute('undo');
  editor.execute('undo');
  editor.execute('updateTags');
  expect(show(editor)).toBe('a gadget, a gadget');
  redoAll(editor);
  expect(show(editor)).toBe('a gadget, a gadget!|');
});

test('after text was renewed, each undo takes back its own step alone', async () => {
  const editor = await makeEditor('<p>foo</p>', { features: {} });
  const { model } = editor;
  const paragraph = model.document.getRoot()!.getChild(0) as ModelElement;
  const write = (text: string, offset: number | 'end', isUndoable = true) =>
    model.enqueueChange({ isUndoable }, (writer) => writer.insertText(text, paragraph, offset));
  write('a', 3);
  write('b', 0);
  write('!', 'end', false);
  let count = 0;
  renewBesideUndo(editor, () => model.change((writer) => writer.setAttribute('count', ++count, paragraph)));
  const texts = ['undo', 'undo', 'redo', 'redo'].map((command) => {
    editor.execute(command);
    return show(editor);
  });
  expect(texts).toEqual(['fooa!', 'foo!', 'fooa!', 'bfooa!']);
});

test('a step that fails halfway is not undone at all, nor are those before it', async () => {
  const editor = await makeEditor('<p>foo</p>', { features: {} });
  const { model } = editor;
  const root = model.document.getRoot()!;
  const write = (writer: ModelWriter, text: string) => writer.insertText(text, root.getChild(0) as ModelElement, 'end');
  model.change((writer) => ['a', 'b'].forEach((text) => write(writer, text)));
  model.enqueueChange({ isUndoable: false }, (writer) => write(writer, '!'));
  let count = 0;
  model.on(
    'applyOperation',
    () => {
      if (++count === 2) throw new Error('impossible');
    },
    { priority: 'highest' },
  );
  editor.execute('undo');
  expect([show(editor), editor.commands.get('undo')!.isEnabled, editor.commands.get('redo')!.isEnabled]).toEqual(['fooab!', false, false]);
});
