/** Contents that editors copy, kept as HTML: definitions of terms by id, document info and parts. */
import { ModelDocumentFragment, ModelText, type EditorConfig, type Marker } from 'ckeditor5';
import type { DocumentInfoId } from '../auto-sync.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { getRangeText } from '../fields/model-text.ts';
import { parseAutoSyncMarkerName } from '../marker-names.ts';
import { makeEditor } from './make-editor.ts';

export interface SyncedSources {
  readonly terms: Record<string, string>;
  readonly info: Partial<Record<DocumentInfoId, string>>;
  parts: readonly string[];
  readonly config: EditorConfig;
}

export async function makeSources({ terms = {}, info = {}, parts = [] }: Partial<SyncedSources>): Promise<SyncedSources> {
  const { data } = await makeEditor('');
  const sources: SyncedSources = {
    terms,
    info,
    parts,
    config: {
      autoSync: {
        objects: {
          getTerms: () =>
            Object.keys(terms).map((id) => ({
              id,
              getDefinition: () => data.parse(terms[id]!),
              setDefinition: (content) => void (terms[id] = data.stringify(content)),
            })),
          getPartsList: () => sources.parts.map((part) => ({ content: new ModelDocumentFragment(new ModelText(part)) })),
          getDocumentInfo: () =>
            (Object.keys(info) as DocumentInfoId[]).map((id) => ({
              id,
              getItem: () => info[id]!,
              setItem: (value) => void (info[id] = typeof value === 'string' ? value : data.stringify(value)),
            })),
        },
      },
    },
  };
  return sources;
}

/** Each copy in the text: "term T: one two", with "!" in front when it is out of sync. */
export function showCopies({ model, plugins }: RichTextEditor): string[] {
  const isThere = (marker: Marker) => marker.getStart().root === model.document.getRoot();
  return [...model.markers.getMarkersGroup('auto-sync')].filter(isThere).map((marker) => {
    const { contentType, targetId } = parseAutoSyncMarkerName(marker.name);
    const text = getRangeText(model, marker.getRange()).trim().replaceAll('\n', '|');
    return `${plugins.get('AutoSyncEditing').isUnsynced(marker) ? '!' : ''}${contentType} ${targetId}: ${text}`;
  });
}
