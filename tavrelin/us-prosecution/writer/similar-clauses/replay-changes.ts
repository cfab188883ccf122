/** Makes the tracked changes of one paragraph again in other clauses with the same words. There they are tracked as well. */
import type { Batch, Marker, Model } from 'ckeditor5';
import type { RichTextEditor } from '../../../editor/create-editor.ts';
import { getRangeText } from '../../../editor/fields/model-text.ts';
import { markerGroup, markerGroups, parseSuggestionMarkerName } from '../../../editor/marker-names.ts';
import { joinUndoSteps } from '../../../editor/undo-step.ts';
import type { Clause } from './clauses.ts';

interface Change {
  readonly isInsertion: boolean;
  readonly text: string;
  /** Places among the words as they were. */
  readonly start: number;
  readonly end: number;
}

/** From the last to the first, so that none moves the place of another: new claims do not keep what is deleted. */
function readChanges(model: Model): readonly Change[] {
  const paragraph = model.document.getRoot()!.getChild(0);
  if (!paragraph) return [];
  const isInsertion = ({ name }: Marker) => parseSuggestionMarkerName(name).type === 'insertion';
  const markers = Array.from(model.markers.getMarkersIntersectingRange(model.createRangeOn(paragraph))).filter(
    ({ name }) => markerGroup(name) === markerGroups.suggestion,
  );
  const inserted = markers.filter(isInsertion).map((marker) => [marker.getStart().offset, marker.getEnd().offset] as const);
  const placeOf = (offset: number) => offset - inserted.reduce((sum, [start, end]) => sum + Math.max(0, Math.min(offset, end) - start), 0);
  return markers
    .map((marker) => ({
      isInsertion: isInsertion(marker),
      text: getRangeText(model, marker.getRange()),
      start: placeOf(marker.getStart().offset),
      end: placeOf(marker.getEnd().offset),
    }))
    .sort((one, other) => other.start - one.start || other.end - one.end || Number(other.isInsertion) - Number(one.isInsertion));
}

/** For the user it is one step, which an undo in any of the claims takes back. */
export async function replayChanges(source: RichTextEditor, clauses: readonly Clause[]): Promise<void> {
  const changes = readChanges(source.model);
  const steps = new Map<RichTextEditor, Batch>();
  for (const { claim, index } of clauses) {
    const editor = await claim.body.wake();
    const { model } = editor;
    const step = steps.get(editor) ?? model.createBatch();
    steps.set(editor, step);
    const clause = model.document.getRoot()!.getChild(index)!;
    const at = (offset: number) => model.createPositionAt(clause, offset);
    for (const { isInsertion, text, start, end } of changes)
      model.enqueueChange(step, (writer) => {
        if (isInsertion) model.insertContent(writer.createText(text), at(start));
        else model.deleteContent(model.createSelection(model.createRange(at(start), at(end))));
      });
  }
  joinUndoSteps(steps);
}
