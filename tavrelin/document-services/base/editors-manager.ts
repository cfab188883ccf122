/** Creates every editor of a document, hidden; screens later move its element into view. */
import type { EditorConfig, PluginConstructor } from 'ckeditor5';
import type { CollaborationData, RichTextEditor } from '../../editor/create-editor.ts';
import type { EditorFeatures } from '../../editor/editor-features.ts';
import type { CaseDataService } from './case-data-service.ts';

export interface EditorsManager {
  /** Live editors in order of creation. */
  readonly editors: readonly RichTextEditor[];
  /** Media hashes used by any of them, each once. */
  readonly mediaFilesInUse: readonly string[];
  configure(
    documentConfig: EditorConfig & { readonly extraPlugins?: readonly PluginConstructor[] },
    offscreenConfig: EditorConfig,
    collaborationData: CollaborationData,
    caseData: CaseDataService,
  ): void;
  createDocumentEditor(features: EditorFeatures, options?: EditorConfig): Promise<RichTextEditor>;
  /** For content that is processed and never shown. */
  createOffscreenEditor(features: EditorFeatures, options?: EditorConfig): Promise<RichTextEditor>;
  /** Review mode tracks changes and disables the options of synchronised content. */
  applyReviewMode(editor: RichTextEditor, isOn: boolean): void;
  destroy(): Promise<void>;
}
