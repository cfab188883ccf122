import { expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { createEditor } from './create-editor.ts';
import { editorFeatureConfigs, sectionFeatureConfigs, tagProcessingFeatureConfigs, titleFeatureConfig } from './feature-sets.ts';
import { getEditorForElement } from './source-element-editor.ts';
import { makeEditor } from './testing/make-editor.ts';
import { select, show } from './testing/notation.ts';
import { press } from './testing/user.ts';

const kinds = { ...editorFeatureConfigs, ...sectionFeatureConfigs, titleFeatureConfig };

test.each([...Object.entries(kinds), ...Object.entries(tagProcessingFeatureConfigs)])(
  'a %s editor keeps its text',
  async (_kind, features) => {
    const editor = await makeEditor('<p>one two</p>', { features });
    expect(editor.getData()).toMatch(/^<p( data-is-numbered="true")?>one two<\/p>$/);
  },
);

test('it belongs to its element while it lives, and takes real keys', async () => {
  const editor = await makeEditor('<p>foo</p><p>bar</p>');
  select(editor, 'foo|b^ar');
  await press(editor, 'x{Enter}{Backspace}y');
  expect(show(editor, { caret: true })).toBe('foo|bxy^ar');
  expect(getEditorForElement(editor.sourceElement)).toBe(editor);
  await editor.destroy();
  expect(getEditorForElement(editor.sourceElement)).toBeUndefined();
});

test('nothing holds a destroyed editor', async () => {
  const session = cdp() as unknown as { send(method: string): Promise<void> };
  const make = async () => {
    const element = document.createElement('div');
    document.body.append(element);
    const editor = await createEditor({ basicStyles: true, tagging: true, tables: true, toolbarlessStyles: true }, element);
    editor.editing.view.focus();
    await editor.destroy();
    element.remove();
    return new WeakRef(editor);
  };
  const editors = [await make(), await make(), await make()];
  await expect
    .poll(async () => {
      await session.send('HeapProfiler.collectGarbage');
      return editors.filter((editor) => editor.deref()).length;
    })
    .toBe(0);
});

test.each([
  ['{End}{Enter}x', 'foo|bar|x'],
  ['{Home}x{End}{Backspace}y{Home}{Delete}', 'foo|bay'],
])('keys in quick succession act where the caret is: %s', async (keys, result) => {
  const editor = await makeEditor('<p>foo</p><p>bar</p>');
  select(editor, 'b^ar');
  await press(editor, keys);
  expect(show(editor)).toBe(result);
});

test('destroying an editor waits until it is ready', async () => {
  const element = document.createElement('div');
  const created = createEditor({ basicStyles: true }, element);
  const early = getEditorForElement(element)!;
  let isReady = false;
  early.once('ready', () => (isReady = true));
  await early.destroy();
  expect(isReady).toBe(true);
  await created;
});

test('an editor that fails gives its element back', async () => {
  const element = document.createElement('div');
  const created = createEditor({ images: { asyncPastePlugin: 'Media' } }, element); // without its settings
  const failed = getEditorForElement(element)!;
  await expect(created).rejects.toThrow('createMediaFile');
  expect([failed.state, getEditorForElement(element)]).toEqual(['destroyed', undefined]);
  await (await createEditor({}, element)).destroy();
});

test('what it cannot do without is named', async () => {
  await expect(createEditor({ collaboration: true }, document.createElement('div'))).rejects.toThrow(
    'Cannot configure collaboration without passing in collaboration data',
  );
  await expect(createEditor({}, undefined as never)).rejects.toThrow('Cannot create an editor without a source element');
});
