/** Replaces a range so that comments and the like on the old text hold on to the new. */
import type { Editor, Marker, Model, ModelDocumentFragment, ModelItem, ModelRange } from 'ckeditor5';
import { isRecordingChanges } from './tracked-changes.ts';

/** Tracked changes are left to their recorder: the new text is a change of its own. */
export function insertContentKeepingMarkers(editor: Editor, content: ModelItem | ModelDocumentFragment, range: ModelRange): ModelRange {
  const { model } = editor;
  const isRecording = isRecordingChanges(editor);
  const isHeld = ({ name }: Marker) => !isRecording || !name.startsWith('suggestion:');
  return keepMarkers(model, range, isHeld, () => model.insertContent(content, range));
}

/** `replace` gives the range that takes the old one's place. Markers that end elsewhere keep that end. */
export function keepMarkers(model: Model, range: ModelRange, isHeld: (marker: Marker) => boolean, replace: () => ModelRange): ModelRange {
  return model.change((writer) => {
    const held: { marker: Marker; atStart: boolean; atEnd: boolean }[] = [];
    for (const marker of model.markers.getMarkersIntersectingRange(range)) {
      const { start, end } = marker.getRange();
      const entry = { marker, atStart: start.isEqual(range.start), atEnd: end.isEqual(range.end) };
      if ((entry.atStart || entry.atEnd) && isHeld(marker)) held.push(entry);
    }
    const inserted = replace();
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
