/** Keeps reference fields in step with their objects, in both directions, and with the objects' ids. */
import type { Editor, Marker, ModelDocumentFragment, ModelWriter } from 'ckeditor5';
import { autoSyncMarkerName, isAutoSyncMarkerName, parseAutoSyncMarkerName } from '../marker-names.ts';
import type { RemapOptions } from '../editor-commands.ts';
import { isInStruckText } from '../tagging/struck-text.ts';
import { renewBesideUndo } from '../undo-step.ts';
import { addSyncMarker, renewSyncedContent } from './insert-synced-content.ts';

/**
 * The marker's name is the whole lookup key: content type, target id and extra are read out of it.
 * When the lookup finds no content, the text in the document stays untouched.
 */
export function syncReferenceFieldFromSource(editor: Editor, marker: Marker): void {
  const { contentType, targetId, extra } = parseAutoSyncMarkerName(marker.name);
  const content = editor.plugins.get('ReferenceFieldsEditing').getReferenceField(contentType, targetId, extra);
  if (content) renewSyncedContent(editor, marker, content);
}

/**
 * The reverse direction: the marked text is copied out of the document and handed to the object's
 * text as the field `extra`. Without a text for the target nothing is written, and the marker is
 * not checked either.
 */
export function syncReferenceFieldToSource(editor: Editor, marker: Marker): void {
  const { model, plugins } = editor;
  const { contentType, targetId, extra } = parseAutoSyncMarkerName(marker.name);
  const text = plugins.get('ReferenceFieldsEditing').getReferenceText(contentType, targetId);
  if (!text) return;
  text.setField(
    extra,
    model.change((writer) => copyForSource(editor, writer, marker)),
  );
  // Comes after `setField`, so that the marker is checked against the source as just written.
  plugins.get('AutoSyncEditing').checkUpdateMarker(marker);
}

/** Without what a tracked change strikes, which the source could not tell from live text. */
function copyForSource({ model, plugins }: Editor, writer: ModelWriter, marker: Marker): ModelDocumentFragment {
  const placeholders = plugins.get('MarkerPlaceholders');
  // The field's own marker is left out, because the source is the content itself and not a
  // reference to it. Markers of other synced fields within the range are kept; any other marker
  // goes, with its content if the copy rules for it say so.
  const copy = placeholders.getSelectedContentWithPlaceholders(marker.getRange(), (name) => {
    if (isAutoSyncMarkerName(name)) return name === marker.name ? 'discard' : 'keep';
    return placeholders.getCopyCutMarkerAction(name) === 'removeContent' ? 'removeContent' : 'discard';
  });
  // The numbering attributes are taken off the top-level blocks. A copy with no block in it, such
  // as the bare text "ab", is wrapped into one paragraph, while an empty copy stays empty.
  const blocks = [...copy.getChildren()].filter((node) => node.is('element') && !model.schema.isInline(node));
  for (const block of blocks) for (const name of ['doNotNumber', 'isNumbered']) writer.removeAttribute(name, block);
  if (!blocks.length && !copy.isEmpty) writer.wrap(writer.createRangeIn(copy), 'paragraph');
  return placeholders.recordMarkers(copy);
}

/** Edited fields keep their text; they may have come to equal their source again. */
export function updateReferenceFields(editor: Editor, targetId: string, extra: string): void {
  const { model, plugins } = editor;
  const sync = plugins.get('AutoSyncEditing');
  renewBesideUndo(editor, () => {
    // Both the id and the extra must match, since one object can have several contents.
    const fields = plugins.get('ReferenceFieldsEditing').findMarkers((field) => field.targetId === targetId && field.extra === extra);
    for (const marker of fields) {
      // An edited field is only checked. A field in step is rewritten only if its source now
      // differs and no tracked change strikes it.
      if (sync.isUnsynced(marker)) sync.checkUpdateMarker(marker);
      else if (!sync.equalsSource(marker) && !isInStruckText(model, marker.getRange())) syncReferenceFieldFromSource(editor, marker);
    }
  });
}

/** One object took the place of another; `newExtras` has the names of its contents where they differ. */
export function replaceReferenceFields(
  editor: Editor,
  oldId: string,
  newId: string,
  newExtras: Readonly<Record<string, string>> = {},
): void {
  const { model, plugins } = editor;
  renewBesideUndo(editor, () => {
    // Each marker is renamed first, because the source is looked up through the marker's name.
    // From then on only `moved` may be used, as the old marker no longer exists.
    for (const marker of plugins.get('ReferenceFieldsEditing').findMarkers(({ targetId }) => targetId === oldId)) {
      const { extra } = parseAutoSyncMarkerName(marker.name);
      // With `newExtras` of `{ a: 'b' }`, a field "a" becomes "b" and a field "c" stays "c".
      // `Object.hasOwn` keeps inherited names such as "constructor" from matching.
      const moved = pointTo(editor, marker, newId, Object.hasOwn(newExtras, extra) ? newExtras[extra] : extra);
      // edited text stays, and so does text without a counterpart, which then shows as unsynced
      if (!plugins.get('AutoSyncEditing').isUnsynced(moved) && !isInStruckText(model, moved.getRange()))
        syncReferenceFieldFromSource(editor, moved);
      plugins.get('AutoSyncEditing').checkUpdateMarker(moved);
    }
  });
}

/** The objects were copied, or got new ids. The text stays. */
export function remapReferenceFields(editor: Editor, oldId: string, newId: string, { range, newExtras = {} }: RemapOptions = {}): void {
  for (const marker of editor.plugins.get('ReferenceFieldsEditing').findMarkers(({ targetId }) => targetId === oldId)) {
    const { extra } = parseAutoSyncMarkerName(marker.name);
    // The loose comparison also accepts a marker that shares a boundary with the range, such as
    // one that starts exactly where the range starts.
    if (!range || range.containsRange(marker.getRange(), true))
      pointTo(editor, marker, newId, Object.hasOwn(newExtras, extra) ? newExtras[extra] : extra);
  }
}

/**
 * A marker's name holds its target and cannot be changed, so a new marker takes over the range of
 * the old one.
 */
function pointTo({ model, plugins }: Editor, marker: Marker, targetId: string, newExtra?: string): Marker {
  const { contentType, extra } = parseAutoSyncMarkerName(marker.name);
  const name = autoSyncMarkerName(contentType, targetId, { extra: newExtra ?? extra });
  const { unsyncedMarkers } = plugins.get('AutoSyncEditing');
  // The unsynced state is kept by name, so it is carried over before the marker with the new name
  // is added.
  if (unsyncedMarkers.has(marker.name)) unsyncedMarkers.add(name);
  return model.change((writer) => {
    // Must be read before the removal: a removed marker no longer gives its range.
    const range = marker.getRange();
    writer.removeMarker(marker);
    return addSyncMarker(writer, name, range);
  });
}
