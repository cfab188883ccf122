import { expect, test } from 'vitest';
import { Essentials, InlineEditor, Paragraph } from 'ckeditor5';

/** When this test fails, the engine has mended its undo: `insert-flowing.ts` and `exact-undo.ts` may be reconsidered. */
test('the bare engine cannot undo a pasted paragraph after an Enter before it', async () => {
  const element = document.createElement('div');
  document.body.append(element);
  const e = await InlineEditor.create(element, {
    licenseKey: 'GPL',
    plugins: [Essentials, Paragraph],
    initialData: '<p>alpha</p><p></p><p>beta</p>',
  } as never);
  const { model } = e,
    root = model.document.getRoot()!;
  const caret = (path: number[]) => model.change((w) => w.setSelection(w.createPositionFromPath(root, path)));
  caret([2, 2]);
  const transfer = new DataTransfer();
  transfer.setData('text/html', '<p>P</p>');
  e.editing.view.getDomRoot()!.dispatchEvent(new ClipboardEvent('paste', { clipboardData: transfer, bubbles: true, cancelable: true }));
  caret([2, 0]);
  e.execute('enter');
  expect(e.getData()).toBe('<p>alpha</p><p>&nbsp;</p><p>&nbsp;</p><p>bePta</p>');
  e.execute('undo');
  expect(() => e.execute('undo')).toThrow('merge-operation-how-many-invalid');
});
