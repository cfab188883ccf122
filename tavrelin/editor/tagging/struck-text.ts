/** Text that a tracked change marks as deleted: still there, but not part of what is written. */
import type { Model, ModelRange } from 'ckeditor5';

export const DELETION_GROUP = 'suggestion:deletion';

export function struckRanges({ markers }: Model): ModelRange[] {
  return Array.from(markers.getMarkersGroup(DELETION_GROUP), (marker) => marker.getRange());
}

/** Also when only a part of it is. */
export function isStruck(model: Model, range: ModelRange): boolean {
  return struckRanges(model).some((struck) => struck.isIntersecting(range));
}

/** As a whole. */
export function isInStruckText(model: Model, range: ModelRange): boolean {
  return struckRanges(model).some((struck) => struck.containsRange(range, true));
}
