import type { ModelElement } from 'ckeditor5';
import { expect, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { memoryMedia } from '../testing/memory-media.ts';
import { select } from '../testing/notation.ts';
import { press } from '../testing/user.ts';

test('stored pictures are inserted, also while changes are tracked, and can be exchanged', async () => {
  const { config } = memoryMedia();
  for (const name of ['a', 'b']) await config.media.createMediaFile!(new File([name], name, { type: 'image/png' }));
  const editor = await makeEditor('<p>x</p>', { config });
  editor.execute('trackChanges');
  select(editor, 'x^');
  editor.execute('insertMediaImage', 'a');
  const image = editor.model.document.selection.getSelectedElement() as ModelElement;
  expect(editor.getData()).toContain('<img data-src-hash="a">');
  editor.execute('setImageHash', image, [['src', 'b']]);
  expect(editor.plugins.get('Media').mediaFilesInUse).toEqual(['b']);
  expect(editor.execute('getImageSourceUrl', image)).toBe(config.media.getMediaUrl('b'));
});

test('what is typed next stands behind a picture in the line', async () => {
  const { config } = memoryMedia();
  await config.media.createMediaFile!(new File(['a'], 'a', { type: 'image/png' }));
  const editor = await makeEditor('<p>x</p>', { config });
  editor.editing.view.focus();
  select(editor, 'x^');
  editor.execute('insertMediaImage', 'a');
  await press(editor, 'yz');
  expect(editor.getData()).toMatch(/^<p>x<img[^>]*>yz<\/p>$/);
});

test('a picture that is missing is reported and stays in the text', async () => {
  const captureException = vi.fn();
  const setExtras = vi.fn();
  setErrorReporter({ withScope: (report: (scope: unknown) => void) => report({ setExtras }), captureException } as never);
  const html = '<p>x<img data-src-hash="gone">y</p>';
  expect((await makeEditor(html)).getData()).toBe(html);
  setErrorReporter(undefined);
  expect([String(captureException.mock.calls[0]![0]), setExtras.mock.calls[0]![0]]).toEqual([
    'Error: Media URL not found for hash',
    { hash: 'gone' },
  ]);
});

test.each(['getMediaUrl', 'getMediaDataUrl', 'getMediaFile'])('an editor without %s does not start', async (name) => {
  const { config } = memoryMedia();
  await expect(makeEditor('', { config: { ...config, media: { ...config.media, [name]: undefined } } })).rejects.toThrow(
    `${name}() callback`,
  );
});
