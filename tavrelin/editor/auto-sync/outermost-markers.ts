/** Synced content may hold synced content. What the user deals with is the outermost. */
import type { Marker, Model } from 'ckeditor5';
import { isAutoSyncMarkerName, markerGroups } from '../marker-names.ts';

/** Of two markers over the same range neither is outermost. */
export function isOutermostAutoSyncMarker(marker: Marker, markers: Iterable<Marker>): boolean {
  if (!isAutoSyncMarkerName(marker.name)) return false;
  const range = marker.getRange();
  for (const other of markers)
    if (other !== marker && isAutoSyncMarkerName(other.name) && other.getRange().containsRange(range, true)) return false;
  return true;
}

/** Those of the text itself, not of what was deleted. */
export function outermostAutoSyncMarkers({ document, markers }: Model, isWanted: (marker: Marker) => boolean): Marker[] {
  const all = Array.from(markers.getMarkersGroup(markerGroups.autoSync)).filter((marker) => marker.getStart().root === document.getRoot());
  return all.filter((marker) => isWanted(marker) && isOutermostAutoSyncMarker(marker, all));
}
