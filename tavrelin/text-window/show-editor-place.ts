/** Selects a place that another window names, in a text that may still sleep, and brings it into view. */
import { renderSettled } from '@ember/renderer';
import type { EditorPlace } from '../../shell/ipc/events.ts';
import { scrollSelectionIntoView } from '../common/page/scroll-selection-into-view.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { RichTextEditor } from '../editor/create-editor.ts';
import type { EditorService } from '../editor/editor-service.ts';

/** The editor of a text, which may have to wake first. */
export async function wakeText(
  { spec }: Pick<ServicesManager, 'spec'>,
  editorService: EditorService,
  path: string,
): Promise<RichTextEditor | undefined> {
  const fields = [...spec.staticSections.flatMap((section) => section.fields), ...spec.fields];
  const field = fields.find((each) => each.path === path);
  return field ? field.text.wake() : editorService.getEditor({ path })?.editor;
}

export async function showEditorPlace(
  document: Pick<ServicesManager, 'spec'>,
  editorService: EditorService,
  { path, range }: EditorPlace,
): Promise<void> {
  const editor = await wakeText(document, editorService, path);
  if (!editor) return;
  await renderSettled(); // one that has just woken is not on the page yet
  const { model, editing } = editor;
  const root = model.document.getRoot()!;
  const [start, end] = [range.start, range.end].map((position) => model.createPositionFromPath(root, [...position]));
  model.change((writer) => writer.setSelection(writer.createRange(start!, end!)));
  editing.view.focus();
  scrollSelectionIntoView(editor);
}
