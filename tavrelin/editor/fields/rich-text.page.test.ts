import { expect, test } from 'vitest';
import type { ChangeFlags } from './change-flags.ts';
import { EditorDomContainer } from './editor-dom-container.ts';
import { tagProcessingFeatureConfigs } from '../feature-sets.ts';
import { RichTextContainer } from './rich-text-container.ts';
import { makeEditor } from '../testing/make-editor.ts';

test('hidden fields of one editor keep their content apart', async () => {
  const editor = await makeEditor('', { features: tagProcessingFeatureConfigs.definition });
  const [one, two] = [new RichTextContainer(editor), new RichTextContainer(editor)];
  const heard: [string, ChangeFlags][] = [];
  one.on('change', (flags) => heard.push(['one', flags]));
  two.on('change', (flags) => heard.push(['two', flags]));

  one.withChangeFlags({ noDirty: true, fromCell: true }, () =>
    one.withChangeFlags({ noDirty: false }, () => (one.html = 'H<sub>2</sub><b>O</b>')),
  );
  two.html = '<p>a</p><ul><li>b</li></ul>';
  expect(heard).toEqual([
    ['one', { noDirty: false, fromCell: true }],
    ['two', {}],
  ]);
  expect([one.html, one.richText]).toEqual(['<p>H<sub>2</sub><strong>O</strong></p>', 'H<sub>2</sub>O']);

  one.setFromDocumentFragment(two.toDocumentFragment());
  expect(one.html).toBe('<p>a</p><ul><li>b</li></ul>');
  one.html = '';
  expect([one.html, one.modelRoot.childCount]).toEqual(['', 0]);
  one.enqueueChange({ isUndoable: false }, (writer, root) =>
    writer.addMarker('comment:x', { range: writer.createRangeIn(root), usingOperation: true, affectsData: true }),
  );
  one.destroy();
  expect(editor.commands.get('undo')!.isEnabled).toBe(false);
  const three = new RichTextContainer(editor, '<p>c</p>');
  expect([three.html, three.markers, two.html]).toEqual(['<p>c</p>', [], '<p>a</p><ul><li>b</li></ul>']);
  expect(editor.model.document.getRoot()!.childCount).toBe(3); // two fields and the editor's own empty paragraph
});

test('a hidden field made while its editor changes is there at once', async () => {
  const editor = await makeEditor('', { features: tagProcessingFeatureConfigs.definition });
  const { modelRoot, html } = editor.model.change(() => new RichTextContainer(editor, '<p>a</p>'));
  expect([modelRoot.childCount, html]).toEqual([1, '<p>a</p>']);
});

test('the text of a whole editor', async () => {
  const editor = await makeEditor('<p>a</p>');
  const text = new EditorDomContainer(editor);
  expect(text.html).toBe('<p>a</p>');
  text.change((writer, root) => writer.appendText('b', root.getChild(0) as never));
  expect(text.html).toBe('<p>ab</p>');
  const copy = text.toDocumentFragment();
  text.html = '<p>c</p>';
  text.setFromDocumentFragment(copy);
  expect(text.html).toBe('<p>ab</p>');
  text.destroy();
});
