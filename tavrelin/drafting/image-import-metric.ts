/** Reports the pictures that users put into texts, by type and size. */
import type { Editor } from 'ckeditor5';
import { captureException } from '../common/report.ts';
import type { EditorService } from '../editor/editor-service.ts';
import type MetricsService from '../services/metrics.ts';

/** In all editors that appear from now on. Gives what ends it. */
export function reportImageImports(editors: Pick<EditorService, 'on' | 'off'>, metrics: Pick<MetricsService, 'trackEvent'>): () => void {
  const report = async (file: File): Promise<void> => {
    const { width, height } = await createImageBitmap(file);
    metrics.trackEvent({ event: 'V2.imageImport', location: 'editor', contentType: file.type, size: file.size, width, height });
  };
  const onUpload = (_event: unknown, [{ file }]: [{ file: File | File[] }]) => {
    for (const each of [file].flat()) report(each).catch(captureException);
  };
  const didCreateEditor = ({ commands }: Editor) => void commands.get('uploadImage')?.on('execute', onUpload, { priority: 'low' });
  const willDestroyEditor = ({ commands }: Editor) => void commands.get('uploadImage')?.off('execute', onUpload);

  editors.on('didCreateEditor', didCreateEditor);
  editors.on('willDestroyEditor', willDestroyEditor);
  return () => {
    editors.off('didCreateEditor', didCreateEditor);
    editors.off('willDestroyEditor', willDestroyEditor);
  };
}
