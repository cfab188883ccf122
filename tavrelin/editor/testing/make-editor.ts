/** Editors for tests, of any kind of field, with the document's services in memory. Each ends with its test. */
import { CKEditorError, type EditorConfig } from 'ckeditor5';
import { onTestFinished } from 'vitest';
import { createEditor, type CollaborationData, type RichTextEditor } from '../create-editor.ts';
import type { EditorFeatures } from '../editor-features.ts';
import { editorFeatureConfigs, sectionFeatureConfigs, type EditorFieldKind } from '../feature-sets.ts';
import { memoryCollaboration } from './memory-collaboration.ts';
import { memoryMedia } from './memory-media.ts';

/** The engine's errors carry their editor: the runner would try to print it whole, and the page dies. */
Object.assign(CKEditorError.prototype, {
  toJSON(this: CKEditorError) {
    const { name, message, stack } = this;
    return { name, message, stack };
  },
});

export interface TestEditorOptions {
  /** Default: a section of the description, without paragraph numbers. */
  readonly features?: EditorFieldKind | EditorFeatures;
  readonly config?: EditorConfig;
  readonly collaborationData?: CollaborationData;
}

const section = { ...sectionFeatureConfigs.description, paragraphNumbering: false };

export async function makeEditor(
  html = '<p>foo</p>',
  { features = section, config, collaborationData = memoryCollaboration() }: TestEditorOptions = {},
): Promise<RichTextEditor> {
  const element = document.createElement('div');
  document.body.append(element);
  const editor = await createEditor(typeof features === 'string' ? editorFeatureConfigs[features] : features, element, {
    editorConfig: { locator: { path: 'spec/test.html' }, ...memoryMedia().config, ...config, initialData: html },
    collaborationData,
  });
  onTestFinished(async () => {
    if (editor.state !== 'destroyed') await editor.destroy();
    element.remove();
  });
  return editor;
}
