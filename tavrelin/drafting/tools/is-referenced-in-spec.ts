/** Whether the specification speaks of a thing: by a tag, or by a copy of its text. */
import type { SpecService } from '../../document-services/spec/spec-service.ts';
import { isOutermostAutoSyncMarker } from '../../editor/auto-sync.ts';
import { isAutoSyncMarkerName, parseAutoSyncMarkerName } from '../../editor/marker-names.ts';

interface Services {
  readonly spec: Pick<SpecService, 'fields'>;
}

/** The ids of all things that it speaks of; for whoever asks about many. */
export function referencedInSpec({ spec }: Services): ReadonlySet<string> {
  const ids = spec.fields.flatMap(({ domContainer: { tags, markers } }) => {
    const copies = markers.filter(({ name }) => isAutoSyncMarkerName(name));
    const outermost = copies.filter((marker) => isOutermostAutoSyncMarker(marker, copies));
    return [...tags.map(({ tagData }) => tagData.value), ...outermost.map(({ name }) => parseAutoSyncMarkerName(name).targetId)];
  });
  return new Set(ids);
}

/** @public */
export function isReferencedInSpec({ id, tagValue }: { readonly id: string; readonly tagValue: string }, services: Services): boolean {
  const referenced = referencedInSpec(services);
  return referenced.has(id) || referenced.has(tagValue);
}
