/** What a draft needs of the window in which it is written. */
import type { ModelRange } from 'ckeditor5';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { showEditorPlace, wakeText } from '../show-editor-place.ts';

export interface DraftHost {
  readonly services: Pick<ServicesManager, 'claims' | 'inTurn' | 'spec'>;
  readonly editorService: EditorService;
  readonly messages: Pick<SystemMessages, 'info'>;
}

/** Changes a text that may sleep by now, and selects what is new there. */
export async function changeText(
  { services, editorService }: DraftHost,
  path: string,
  change: (editor: RichTextEditor) => ModelRange | undefined,
): Promise<void> {
  const range = await services.inTurn(async () => {
    const editor = await wakeText(services, editorService, path);
    return editor && change(editor);
  });
  if (range) await showEditorPlace(services, editorService, { path, range: { start: range.start.path, end: range.end.path } });
}
