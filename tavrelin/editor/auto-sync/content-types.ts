/** The kinds of source that synced content can have in an editor. */
import type { Editor } from 'ckeditor5';
import type { AutoSyncContentDefinition } from '../auto-sync.ts';
import type { AutoSyncContentType } from '../marker-names.ts';

/** What the editor's creator has set up under that name stays. */
export function registerAutoSyncContentType<Target>(
  editor: Editor,
  name: AutoSyncContentType,
  definition: AutoSyncContentDefinition<Target>,
): void {
  editor.config.define('autoSync', { contentTypes: { [name]: definition as AutoSyncContentDefinition } });
}

/** Names come from documents: an unknown one has no definition. */
export function getAutoSyncContentType(editor: Editor, name: string): AutoSyncContentDefinition | undefined {
  const contentTypes = editor.config.get('autoSync')?.contentTypes ?? {};
  return Object.hasOwn(contentTypes, name) ? contentTypes[name] : undefined;
}
