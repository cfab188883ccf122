/** Finds the markers of an office action's issues. */
import type { Marker, Model, ModelRange } from 'ckeditor5';
import { issueMarkerName, markerGroups } from './marker-names.ts';

/** Whatever category its name carries. */
export function findIssueMarker({ markers }: Model, issueId: string): Marker | undefined {
  return markers.get(issueMarkerName(issueId)) ?? markers.getMarkersGroup(issueMarkerName(issueId)).next().value;
}

/** The first issue that the range touches, with the part they share. A caret inside an issue touches it. */
export function findIssueInRange(
  { markers }: Model,
  range: ModelRange,
): { readonly issueRange: ModelRange; readonly id: string } | undefined {
  for (const marker of markers.getMarkersGroup(markerGroups.issue)) {
    const issue = marker.getRange();
    const issueRange = range.isCollapsed ? (issue.containsPosition(range.start) ? range : null) : issue.getIntersection(range);
    if (issueRange) return { issueRange, id: marker.name.split(':')[1]! };
  }
  return undefined;
}
