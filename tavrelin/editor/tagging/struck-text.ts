/** Text that a tracked change marks as deleted: still there, but not part of what is written. */
import type { Model, ModelRange } from 'ckeditor5';
import { markersAt } from '../markers/markers-at.ts';

export const DELETION_GROUP = 'suggestion:deletion';

export function struckRanges({ markers }: Model): ModelRange[] {
  return Array.from(markers.getMarkersGroup(DELETION_GROUP), (marker) => marker.getRange());
}

const struckAt = (model: Model, range: ModelRange): ModelRange[] =>
  markersAt(model, range, DELETION_GROUP).map((marker) => marker.getRange());

/** Also when only a part of it is. */
export function isStruck(model: Model, range: ModelRange): boolean {
  return struckAt(model, range).some((struck) => struck.isIntersecting(range));
}

/** As a whole. */
export function isInStruckText(model: Model, range: ModelRange): boolean {
  return struckAt(model, range).some((struck) => struck.containsRange(range, true));
}

/** What is left of a range, in its order. */
export function withoutStruckText(model: Model, range: ModelRange): ModelRange[] {
  const struck = struckAt(model, range).filter((one) => one.isIntersecting(range));
  const parts: ModelRange[] = [];
  let { start } = range;
  for (const one of struck.sort((a, b) => (a.start.isBefore(b.start) ? -1 : 1))) {
    if (one.start.isAfter(start)) parts.push(model.createRange(start, one.start));
    if (one.end.isAfter(start)) start = one.end;
  }
  return start.isBefore(range.end) ? [...parts, model.createRange(start, range.end)] : parts;
}
