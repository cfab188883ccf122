/** In older documents a tag could stand for the definition of its term. Now a copy of the definition does, which follows it. */
import type { RichText } from '../../editor/fields/rich-text.ts';
import { isAutoSyncMarkerName, parseAutoSyncMarkerName } from '../../editor/marker-names.ts';
import type { LoadFlags } from '../base/document-service.ts';

/** `flags` learns whether the text has copies of definitions that were reworded while the document was read. */
export function migrateDefinitionTags(text: RichText, terms: readonly { readonly id: string }[], flags: LoadFlags): void {
  if (flags.didMigrateDefinitionTemplates && !flags.didBreakDefinitions && text.markers.some(({ name }) => isDefinitionCopy(name)))
    flags.didBreakDefinitions = true;

  if (!text.mayHold('definition')) return;
  const tags = text.tags.filter(({ tagData }) => tagData.rendering === 'definition');
  if (!tags.length) return;
  const canCopy = !!text.editor.commands.get('insertTermField');
  text.withChangeFlags({ dataMigration: true }, () =>
    text.enqueueChange({ isUndoable: false }, (writer) => {
      for (const tag of tags) {
        const range = tag.createRange(text.model);
        const term = terms.find(({ id }) => id === tag.tagData.value);
        if (!term) writer.remove(range);
        else if (canCopy) text.execute('insertTermField', term.id, 'definition', { range });
      }
    }),
  );
}

function isDefinitionCopy(markerName: string): boolean {
  if (!isAutoSyncMarkerName(markerName)) return false;
  const { contentType, extra } = parseAutoSyncMarkerName(markerName);
  return contentType === 'term' && extra === 'definition';
}
