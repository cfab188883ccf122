/** A text as it reads with all tracked changes accepted, without comments. */
import type { ModelDocumentFragment } from 'ckeditor5';
import { isAutoSyncMarkerName, renewAutoSyncMarkerName } from '../marker-names.ts';
import { TAG_SELECTOR } from '../tag-data.ts';
import { forgetEdits } from '../tagging/edited-tags.ts';
import { DELETION_GROUP } from '../tagging/struck-text.ts';
import type { RichText } from './rich-text.ts';

/** Copies of other fields in it stay in step with their sources. */
export function copyContent({ editor, model, modelRange }: RichText): ModelDocumentFragment {
  const copy = editor.plugins.get('MarkerPlaceholders').getSelectedContentWithMarkers(modelRange, behaviorOf);
  for (const [name, range] of [...copy.markers]) {
    copy.markers.delete(name);
    copy.markers.set(renewAutoSyncMarkerName(name), range);
  }
  model.change((writer) => forgetEdits(writer, copy));
  return copy;
}

function behaviorOf(markerName: string): 'keep' | 'removeContent' | 'discard' {
  if (isAutoSyncMarkerName(markerName)) return 'keep';
  return markerName.startsWith(`${DELETION_GROUP}:`) ? 'removeContent' : 'discard';
}

/** In an inert document, to be taken apart. Its tags have no ids, so that they get new ones wherever they are put. */
export function readContent(text: RichText): HTMLElement {
  const { body } = new DOMParser().parseFromString(text.editor.data.stringify(copyContent(text)), 'text/html');
  for (const tag of body.querySelectorAll(TAG_SELECTOR)) tag.removeAttribute('id');
  return body;
}
