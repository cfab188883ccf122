/** What the editors of a document share: their settings, and the two contexts in which they are made. */
import type { Context, ContextConfig, EditorConfig, Model, ModelElement, ModelRange } from 'ckeditor5';
import {
  attachCommentsAdapter,
  contextCollaborationPlugins,
  contextCommentsPlugins,
  setupCollaborationUsers,
} from '../../editor/annotations/collaboration.ts';
import { EquationPasteHandler } from '../../editor/media/equation-paste-handler.ts';
import { ChemicalDataUploadHandler } from '../../editor/media/chemical-data-upload-handler.ts';
import { ChemicalOleUploadAdapter } from '../../editor/media/chemical-ole-upload-adapter.ts';
import { ChemistryUploadAdapter } from '../../editor/media/chemistry-upload-adapter.ts';
import { RichTextEditorContext } from '../../editor/rich-text-editor.ts';
import { isInStruckText } from '../../editor/tagging/struck-text.ts';
import { getTags } from '../../editor/tagging/tag.ts';
import { PageDimensionsContext } from '../base/page-dimensions.ts';
import type { ServicesManager } from './services-manager.ts';

/** For the editors that screens show, and for those that only hold and process text. */
export interface EditorContexts {
  readonly document: Context;
  readonly offscreen: Context;
}

export async function createEditorContexts({ editorConfig, collaborationData }: ServicesManager): Promise<EditorContexts> {
  const plugins = [...contextCommentsPlugins, ...contextCollaborationPlugins, PageDimensionsContext];
  const document = await RichTextEditorContext.create({ ...(editorConfig as ContextConfig), plugins });
  setupCollaborationUsers(document, collaborationData);
  attachCommentsAdapter(document, collaborationData);
  const autoSync = { ...editorConfig.autoSync, disabled: true };
  return { document, offscreen: await RichTextEditorContext.create({ ...editorConfig, autoSync } as ContextConfig) };
}

const alignmentOptions = [
  { name: 'left', className: 'text-align-left' },
  { name: 'center', className: 'text-align-center' },
  { name: 'right', className: 'text-align-right' },
  { name: 'justify', className: 'text-align-justified' },
] as const;

/** Its functions read the document as it is when they are called. `own` is the window's part. */
export function documentEditorConfig(services: ServicesManager, own: EditorConfig): EditorConfig {
  const { tagging, labelsManager, media } = services;
  const { createMediaFile } = media.mediaPluginConfig;
  const equations = new EquationPasteHandler();
  const pictures = [new ChemicalOleUploadAdapter(), new ChemicalDataUploadHandler(), new ChemistryUploadAdapter()];
  return {
    ...own,
    inTurn: (change) => services.inTurn(change),
    pageDimensions: { updateWidth: true },
    tagging: {
      getTaggables: () => tagging.tagRenderings,
      getTaggableMatchMetadata: (model, { tagType }, range) =>
        tagType === 'claim' && holdsClaimReference(model, textAround(range)) ? 'claimReference' : '',
    },
    insertions: labelsManager.insertions,
    autoSync: { objects: services.autoSyncObjects },
    media: media.mediaPluginConfig,
    chemicalDataImport: { ...own.chemicalDataImport, onCdxmlImage: (...args) => services.fire('onCdxmlImage', ...args) },
    alignment: { options: [...alignmentOptions] },
    asyncClipboard: {
      ...own.asyncClipboard,
      pasteHandlers: () => [equations, ...(own.asyncClipboard?.pasteHandlers?.() ?? []), ...pictures],
      createMediaFile,
    },
  };
}

/** A struck one does not count: what takes its place says what the claim depends on. */
const holdsClaimReference = (model: Model, text: ModelElement): boolean =>
  getTags(text).some((tag) => tag.tagData.type === 'claim' && !isInStruckText(model, tag.createRange(model)));

/** The whole text of an editor, or one of its hidden fields. */
function textAround({ start }: ModelRange): ModelElement {
  return (start.getAncestors().findLast((element) => element.is('element', 'container')) ?? start.root) as ModelElement;
}
