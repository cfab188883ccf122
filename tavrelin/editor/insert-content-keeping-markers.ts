/** Replaces a range so that comments and the like on the old text hold on to the new. */
import type { Editor, Marker, ModelDocumentFragment, ModelItem, ModelRange } from 'ckeditor5';

/** Markers that end elsewhere keep that end. Tracked changes are left to their recorder: the new text is a change of its own. */
export function insertContentKeepingMarkers(
  { model, plugins }: Editor,
  content: ModelItem | ModelDocumentFragment,
  range: ModelRange,
): ModelRange {
  return model.change((writer) => {
    const isRecording = plugins.has('TrackChangesEditing') && plugins.get('TrackChangesEditing').isRecording;
    const held: { marker: Marker; atStart: boolean; atEnd: boolean }[] = [];
    for (const marker of model.markers.getMarkersIntersectingRange(range)) {
      if (isRecording && marker.name.startsWith('suggestion:')) continue;
      const { start, end } = marker.getRange();
      const entry = { marker, atStart: start.isEqual(range.start), atEnd: end.isEqual(range.end) };
      if (entry.atStart || entry.atEnd) held.push(entry);
    }
    const inserted = model.insertContent(content, range);
    const isGone = ({ root }: { root: ModelRange['root'] }) => root === model.document.graveyard;
    for (const { marker, atStart, atEnd } of held) {
      if (!model.markers.has(marker.name)) continue;
      const { start, end } = marker.getRange();
      writer.updateMarker(marker, {
        range: writer.createRange(atStart || isGone(start) ? inserted.start : start, atEnd || isGone(end) ? inserted.end : end),
      });
    }
    return inserted;
  });
}
