/** What the sequences page does to the document's sequences, apart from single properties. */
import type { ModelDocumentFragment, ModelRange } from 'ckeditor5';
import type { NewSequence, Sequence } from '../../../document-services/references/sequence.ts';
import type { ListingPerson, SequencesService } from '../../../document-services/references/sequences-service.ts';
import type { RichTextEditor } from '../../../editor/create-editor.ts';
import { isAutoSyncMarkerName, renewAutoSyncMarkerName } from '../../../editor/marker-names.ts';

/** A listing that names nobody leaves the names that the user has entered. */
export async function importSequences(
  service: SequencesService,
  sequences: readonly NewSequence[],
  inventor?: ListingPerson,
  applicant?: ListingPerson,
): Promise<void> {
  await service.addSequencesInSteps(sequences);
  if (inventor?.name) service.inventor = inventor;
  if (applicant?.name) service.applicant = applicant;
}

/** Selected residues for a sequence of their own. Copies of other listings in them stay copies. */
export function copyResidues(editor: RichTextEditor, range: ModelRange): ModelDocumentFragment {
  const copy = editor.plugins
    .get('MarkerPlaceholders')
    .getSelectedContentWithMarkers(range, (name) => (isAutoSyncMarkerName(name) ? 'keep' : 'discard'));
  for (const [name, place] of [...copy.markers]) {
    copy.markers.delete(name);
    copy.markers.set(renewAutoSyncMarkerName(name), place);
  }
  return copy;
}

/** Gives what brings it back, with its number and under its id, so that mentions in the text mend. */
export function deleteSequence(service: SequencesService, sequence: Sequence): () => Sequence {
  const { id, number } = sequence;
  const record = sequence.getJson();
  const before = service.sequences[number - 2];
  service.deleteObjects([sequence]);
  return () => {
    const added = service.restore(id, record);
    if (!before || service.sequences.includes(before)) service.reorderSequences(added, before);
    return added;
  };
}
