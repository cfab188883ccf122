/** Puts copies of other fields into a text, and renews them. While changes are tracked these are changes like any other. */
import {
  ModelLiveRange,
  type Editor,
  type Marker,
  type Model,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelNode,
  type ModelPosition,
  type ModelRange,
  type ModelWriter,
} from 'ckeditor5';
import { insideBlocks } from '../collab/insert-flowing.ts';
import { keepMarkers } from '../insert-content-keeping-markers.ts';
import { isAutoSyncMarkerName, markerGroup, markerGroups, renewAutoSyncMarkerName } from '../marker-names.ts';
import { regenerateTagIds } from '../tagging/tag.ts';
import { isRecordingChanges } from '../tracked-changes.ts';
import { SyncedContentWriter } from './synced-content-writer.ts';
import { isTextBlock } from '../fields/model-text.ts';

/** In place of the range. The fragment stays as it is. Answers what the copy covers; its marker is the caller's to add. */
export function insertSyncedContent(editor: Editor, fragment: ModelDocumentFragment, range: ModelRange): ModelRange {
  const { model, plugins } = editor;
  const placeholders = plugins.get('MarkerPlaceholders');
  return model.change((writer) => {
    const content = placeholders.copyWithPlaceholders(fragment, isAutoSyncMarkerName);
    regenerateTagIds(writer, content);
    const write = () => {
      if (!fits(model, content, range.start)) return model.insertContent(content, range);
      if (isRecordingChanges(editor)) return insertRecorded(model, writer, content, range);
      return new SyncedContentWriter(model, writer, clear(editor, writer, range)).write(content);
    };
    const written = ModelLiveRange.fromRange(write());
    placeholders.restoreMarkers(written);
    written.detach();
    return written.toRange();
  });
}

/**
 * Only the model's own functions are recorded. They make the first block part of the caret's, and what stands behind the caret
 * part of the last: that suits paragraphs.
 */
function insertRecorded(model: Model, writer: ModelWriter, content: ModelDocumentFragment, range: ModelRange): ModelRange {
  const selection = model.createSelection(range);
  if (!range.isCollapsed) model.deleteContent(selection, { doNotAutoparagraph: true, doNotFixSelection: true });
  const caret = selection.getFirstPosition()!;
  const block = caret.parent as ModelElement;
  const isLike = (node: ModelElement) =>
    node.name === block.name && ['listType', 'listStyle', 'listIndent'].every((key) => node.getAttribute(key) === block.getAttribute(key));
  const flows = (node: ModelNode | null) =>
    !node?.is('element') || model.schema.isInline(node) || node.name === 'paragraph' || (block.isEmpty && isLike(node));
  const isFlowing = flows(content.getChild(0)) && (caret.isAtEnd || flows(content.getChild(content.childCount - 1)));
  if (!isFlowing) return insertBlocks(model, writer, content, caret);
  return keepFormats(model, writer, content, caret, () => model.insertContent(content, caret));
}

/** The engine makes list items of all that comes into a list. */
function keepFormats(
  model: Model,
  writer: ModelWriter,
  content: ModelDocumentFragment,
  { parent, isAtEnd, root }: ModelPosition,
  insert: () => ModelRange,
): ModelRange {
  const blocks = Array.from(content.getChildren()).filter((node) => node.is('element'));
  const formats = blocks.map((node) => ({ node, name: node.name, attributes: [...node.getAttributes()] }));
  const inserted = insert();
  // a new block took the text of the last one
  const last = inserted.end.parent;
  if (isAtEnd && last !== parent && isTextBlock(model, last)) formats.at(-1)!.node = last;
  for (const { node, name, attributes } of formats) {
    if (node.root !== root) continue;
    if (node.name !== name) writer.rename(node, name);
    writer.clearAttributes(node);
    writer.setAttributes(attributes, node);
  }
  return inserted;
}

/** As a change that can be discarded: the blocks keep their format, and so does what stands around the caret. */
export function insertBlocks(model: Model, writer: ModelWriter, content: ModelDocumentFragment, caret: ModelPosition): ModelRange {
  return keepFormats(model, writer, content, caret, () => placeBlocks(model, writer, content, caret));
}

function placeBlocks(model: Model, writer: ModelWriter, content: ModelDocumentFragment, caret: ModelPosition): ModelRange {
  const { parent, isAtStart, isAtEnd } = caret;
  if (!isTextBlock(model, parent)) return model.insertContent(content, caret);
  // in a cell, text before the first paragraph would leave an empty one when it is discarded
  const canStandBefore = parent.parent === caret.root || !isTextBlock(model, content.getChild(0));
  if (isAtStart && canStandBefore) return insideBlocks(model, model.insertContent(content, writer.createPositionBefore(parent)));
  writer.insertElement('paragraph', content, 0);
  if (!isAtEnd) writer.append(writer.cloneElement(parent, false), content);
  const { start, end } = model.insertContent(content, caret);
  const inserted = writer.createRange(
    writer.createPositionAfter(start.parent as ModelElement),
    isAtEnd ? end : writer.createPositionBefore(end.parent as ModelElement),
  );
  return insideBlocks(model, inserted);
}

/** Not a table in a table, for one: the engine takes the text of what may not stand there. */
function fits(model: Model, content: ModelDocumentFragment, { parent }: ModelPosition): boolean {
  const place = isTextBlock(model, parent) ? parent.parent! : parent;
  return Array.from(content.getChildren()).every((node) =>
    [place, parent].some((context) => model.schema.checkChild(context as ModelElement, node)),
  );
}

function clear({ model }: Editor, writer: ModelWriter, range: ModelRange) {
  if (range.isCollapsed) return range.start;
  const selection = writer.createSelection(insideBlocks(model, range));
  model.deleteContent(selection, { doNotAutoparagraph: true, doNotResetEntireContent: true });
  return selection.getFirstPosition()!;
}

/** In place of an old copy. Comments on it, and copies around it, take the new one in. */
export function replaceSyncedContent(editor: Editor, fragment: ModelDocumentFragment, range: ModelRange): ModelRange {
  const { model } = editor;
  const recording = isRecordingChanges(editor);
  const isHeld = (marker: Marker) => {
    const group = markerGroup(marker.name);
    if (group === markerGroups.comment) return true;
    if (!marker.getRange().containsRange(range, true)) return false;
    return !recording || (group === markerGroups.autoSync && !marker.getRange().isEqual(range));
  };
  let inserted = range;
  keepMarkers(model, range, isHeld, () => {
    if (!recording) return (inserted = model.change((writer) => insertSyncedContent(editor, fragment, takeOut(editor, writer, range))));
    const struck = ModelLiveRange.fromRange(range);
    const edges = [range.start.parent, range.end.parent];
    const renewed = ModelLiveRange.fromRange(insertSyncedContent(editor, fragment, range));
    removeEmptied(editor, edges, renewed);
    inserted = renewed.toRange();
    renewed.detach();
    struck.detach();
    return (!struck.isCollapsed && struck.getJoined(inserted, true)) || inserted;
  });
  return inserted;
}

/** A block that had come with the old copy is of no use beside the new one. */
function removeEmptied({ model, plugins }: Editor, blocks: readonly unknown[], { start, end, isCollapsed, root }: ModelRange): void {
  if (isCollapsed) return;
  const { me } = plugins.get('Users');
  const changes = plugins.get('TrackChangesEditing').getSuggestions();
  for (const block of new Set(blocks)) {
    if (!isTextBlock(model, block) || !block.isEmpty || block.root !== root || block === start.parent || block === end.parent) continue;
    const opening = model.createRange(model.createPositionBefore(block), model.createPositionAt(block, 0));
    if (changes.some(({ type, authorId, range }) => type === 'insertion' && authorId === me.id && range.containsRange(opening, true)))
      model.change((writer) => writer.remove(block));
  }
}

/** Removes the old copy and gives the place for the new one. What stood around it in two blocks is one block again. */
function takeOut({ model }: Editor, writer: ModelWriter, { start, end }: ModelRange): ModelRange {
  const [first, last] = [start.parent, end.parent];
  let place = start;
  writer.remove(writer.createRange(start, end));
  if (first !== last && isTextBlock(model, first) && first.nextSibling === last && isTextBlock(model, last)) {
    if (first.isEmpty) {
      place = writer.createPositionBefore(first);
      writer.remove(first);
    } else writer.merge(writer.createPositionAfter(first));
  }
  const endedInside = isTextBlock(model, last) && place.nodeAfter === last;
  return writer.createRange(endedInside ? writer.createPositionAt(last, 0) : place);
}

/** Brings a copy up to date. Text that a tracked change only strikes keeps the old marker, in case the change is discarded. */
export function renewSyncedContent(editor: Editor, marker: Marker, fragment: ModelDocumentFragment): void {
  const { model, plugins } = editor;
  const isRecording = isRecordingChanges(editor);
  model.change((writer) => {
    // new text comes to stand behind the old letters, not behind their block
    if (isRecording) writer.updateMarker(marker, { range: insideBlocks(model, marker.getRange()) });
    const range = replaceSyncedContent(editor, fragment, marker.getRange());
    const old = marker.getRange();
    const isStillThere =
      model.hasContent(old, { ignoreMarkers: true }) && !old.isIntersecting(range) && old.root !== model.document.graveyard;
    if (isRecording && isStillThere) {
      addSyncMarker(writer, renewAutoSyncMarkerName(marker.name), range);
      plugins.get('AutoSyncEditing').checkUpdateMarker(marker);
    } else writer.updateMarker(marker, { range });
  });
}

export function addSyncMarker(writer: ModelWriter, name: string, range: ModelRange): Marker {
  return writer.addMarker(name, { range, usingOperation: true, affectsData: true });
}
