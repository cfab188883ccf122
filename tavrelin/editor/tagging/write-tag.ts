/** Puts the text of a tag in place of other text, and keeps what stands around it right. */
import {
  ModelLiveRange,
  type Editor,
  type Model,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelRange,
  type ModelText,
  type ModelWriter,
} from 'ckeditor5';
import type { InsertTagOptions, UpdateTagOptions } from '../editor-commands.ts';
import { insertContentKeepingMarkers } from '../insert-content-keeping-markers.ts';
import { markersAt } from '../markers/markers-at.ts';
import { newTagId, type TagData } from '../tag-data.ts';
import type { Tag, Taggable } from '../taggable.ts';
import { copyWithCapitals } from './capitals.ts';
import { isRecordingChanges } from '../tracked-changes.ts';
import { correctArticle } from './indefinite-article.ts';
import { tagDataOf } from './tag.ts';
import { normalizeStructure, readStructure, structureAttributes, structuresEqual } from './text-fragment.ts';

export function insertTag(
  editor: Editor,
  taggable: Taggable,
  range: ModelRange,
  { metadata, ...options }: InsertTagOptions = {},
  content = taggable.getContent(),
): ModelRange {
  const { tagType, tagValue, name } = taggable;
  const tagData = { id: newTagId(), type: tagType, value: tagValue, rendering: name, ...(metadata && { meta: metadata }) };
  return writeTag(editor, range, content, tagData, options);
}

export function updateTag(
  editor: Editor,
  tag: Tag,
  content: ModelDocumentFragment,
  { extraTagData, ...options }: UpdateTagOptions = {},
): void {
  writeTag(editor, tag.createRange(editor.model), content, { ...tag.tagData, ...extraTagData }, options);
}

function writeTag(
  editor: Editor,
  range: ModelRange,
  fragment: ModelDocumentFragment,
  data: TagData,
  { applyGrammar, capitalization, renewsFormats = false }: Omit<UpdateTagOptions, 'extraTagData'>,
): ModelRange {
  const { model } = editor;
  return model.change((writer) => {
    if (fragment.isEmpty) return range; // an object that has no name yet does not wipe out text
    // said at once: `TaggingValidation` would have to write each tag a second time
    const structure = normalizeStructure(readStructure(fragment.getChildren() as Iterable<ModelText>), { ignoreCase: true });
    const tagData = { ...data, structure };
    const content = copyWithCapitals(editor, fragment, capitalization, { ...sharedFormat(range, renewsFormats), tagData });
    const text = Array.from(content.getChildren(), (node) => (node as ModelText).data).join('');
    const written = replaceText(editor, writer, range, content, tagData);
    if (written === range) formatLike(writer, range, content, renewsFormats);
    if (!applyGrammar) return written;
    const live = ModelLiveRange.fromRange(written);
    correctArticle(editor, written.start, text);
    live.detach();
    return live.toRange();
  });
}

/** Text that already reads so is only marked as the tag: written anew, it would show as a tracked change. */
function replaceText(editor: Editor, writer: ModelWriter, range: ModelRange, content: ModelDocumentFragment, tagData: TagData): ModelRange {
  const items = [...range.getItems()];
  const isText = items.every((item) => item.is('$textProxy'));
  if (isText && structuresEqual(readStructure(items), readStructure(content.getChildren() as Iterable<ModelText>))) {
    writer.setAttribute('tagData', tagData, range);
    return range;
  }
  if (range.isCollapsed) return editor.model.insertContent(content, range);
  if (isText && !isRecordingChanges(editor) && !isMarked(editor.model, range)) return exchangeText(editor.model, writer, range, content);
  const written = insertContentKeepingMarkers(editor, content, range);
  // a tracked change leaves the old text before the new
  const old: ModelText[] = [];
  for (let node = written.start.nodeBefore; tagDataOf(node)?.id === tagData.id; node = node!.previousSibling) old.push(node as ModelText);
  for (const node of old) writer.removeAttribute('tagData', node);
  return written;
}

const isMarked = (model: Model, range: ModelRange): boolean =>
  markersAt(model, range).some((marker) => !marker.getStart().isAfter(range.end) && !marker.getEnd().isBefore(range.start));

/** With no change or comment at the place there is nothing to keep, and the engine's own way takes several times as long. */
function exchangeText({ schema }: Model, writer: ModelWriter, range: ModelRange, content: ModelDocumentFragment): ModelRange {
  const size = content.maxOffset;
  writer.remove(range);
  writer.insert(content, range.start); // a caret at the place goes on behind it
  const written = writer.createRange(range.start, range.start.getShiftedBy(size));
  const place = [...written.start.getAncestors(), '$text'] as (ModelElement | string)[];
  for (const key of new Set(Array.from(written.getItems(), (item) => [...item.getAttributeKeys()]).flat()))
    if (!schema.checkAttribute(place, key)) writer.removeAttribute(key, written);
  return written;
}

/** That the number of a part may have by the will of the document. */
const numberFormats = ['bold', 'italic', 'underline'];

/** Text that stays gets the formats of the new content; it loses others only when they are renewed. */
function formatLike(writer: ModelWriter, { start }: ModelRange, content: ModelDocumentFragment, losesOthers: boolean): void {
  for (const node of content.getChildren()) {
    const place = writer.createRange(start.getShiftedBy(node.startOffset!), start.getShiftedBy(node.endOffset!));
    for (const name of numberFormats)
      if (node.hasAttribute(name)) writer.setAttribute(name, node.getAttribute(name), place);
      else if (losesOthers) writer.removeAttribute(name, place);
  }
}

/** What all replaced letters have in common, such as bold. Subscript and superscript belong to the name of the object. */
function sharedFormat(range: ModelRange, renewsFormats: boolean): Record<string, unknown> {
  const [first, ...others] = range.getItems();
  if (!first?.is('$textProxy')) return {};
  const shared = Array.from(first.getAttributes()).filter(
    ([key, value]) =>
      ![...structureAttributes, 'tagData', ...(renewsFormats ? numberFormats : [])].includes(key) &&
      others.every((item) => item.getAttribute(key) === value),
  );
  return Object.fromEntries(shared);
}
