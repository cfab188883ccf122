/** A text that others may copy, such as a term's definition: tells when it has changed, and never holds a copy of itself. */
import { captureException } from '../../common/report.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichText, RichTextEvents } from '../../editor/fields/rich-text.ts';
import { markerGroups, parseAutoSyncMarkerName } from '../../editor/marker-names.ts';
import type { Emitter } from '../../common/emitter.ts';

export interface ReferenceSourceObject {
  readonly id: string;
  readonly service: {
    onObjectDirty?(object: ReferenceSourceObject, flags: ChangeFlags): void;
    fire(name: 'referenceFieldSet', object: { readonly id: string }, extra: string): void;
  };
}

/** `extra` names the content among those of the object. */
export function watchReferenceSource(source: Pick<Emitter<RichTextEvents>, 'on'>, object: ReferenceSourceObject, extra: string): void {
  source.on('change', (flags, text) => {
    removeCopiesOfItself(text, object.id, extra);
    object.service.onObjectDirty?.(object, flags);
    if (!flags.noDirty) object.service.fire('referenceFieldSet', object, extra);
  });
}

/** Copies within such a copy go with it; the words stay. */
function removeCopiesOfItself(text: RichText, targetId: string, extra: string): void {
  const { model } = text;
  const copies = Array.from(model.markers.getMarkersGroup(markerGroups.autoSync)).filter(({ name }) => {
    const copied = parseAutoSyncMarkerName(name);
    return copied.targetId === targetId && copied.extra === extra;
  });
  if (!copies.length) return;
  const ranges = copies.map((marker) => marker.getRange()).filter((range) => text.modelRange.containsRange(range, true));
  if (!ranges.length) return;
  captureException('circular reference field reference', { targetId, extra });
  text.change((writer) => {
    for (const marker of Array.from(model.markers.getMarkersGroup(markerGroups.autoSync)))
      if (ranges.some((range) => range.containsRange(marker.getRange(), true))) writer.removeMarker(marker);
  });
}
