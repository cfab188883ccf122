import { EmitterMixin, type Editor } from 'ckeditor5';
import { expect, test, vi } from 'vitest';
import { EventEmitter } from '../common/event-emitter.ts';
import type { EditorServiceEvents } from '../editor/editor-service.ts';
import { reportImageImports } from './image-import-metric.ts';

test('each picture that is put into a text is reported with its size; one that cannot be read is left out', async () => {
  const editors = new EventEmitter<EditorServiceEvents>();
  const trackEvent = vi.fn();
  const end = reportImageImports(editors, { trackEvent });
  const upload = new (EmitterMixin())();
  const editor = { commands: new Map([['uploadImage', upload]]) } as unknown as Editor;
  editors.fire('didCreateEditor', editor);

  const canvas = Object.assign(document.createElement('canvas'), { width: 30, height: 20 });
  const blob = await new Promise<Blob>((done) => canvas.toBlob((made) => done(made!)));
  const picture = new File([blob], 'a.png', { type: 'image/png' });
  upload.fire('execute', [{ file: [new File(['x'], 'b.png', { type: 'image/png' }), picture] }]);
  const event = { event: 'V2.imageImport', location: 'editor', contentType: 'image/png', size: picture.size, width: 30, height: 20 };
  await vi.waitFor(() => expect(trackEvent.mock.calls).toEqual([[event]]));
  end();
});
