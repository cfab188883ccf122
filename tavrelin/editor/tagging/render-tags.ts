/** Brings the text of tags in step with their objects, also when an object is gone or has become another. */
import { createCache, getValue, isConst } from '@glimmer/tracking/primitives/cache';
import type { Editor, ModelDocumentFragment, ModelElement, ModelWriter } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { newTagId, type TagData } from '../tag-data.ts';
import type { Tag, Taggable } from '../taggable.ts';
import { addRenewal, changeInLastUndoStep, renewBesideUndo, type Renewal } from '../undo-step.ts';
import { isCapitalised } from './capitals.ts';
import { findRendering, offeredTaggables } from './offered-taggables.ts';
import { isInStruckText, struckRanges } from './struck-text.ts';
import { getTags } from './tag.ts';
import { insertTag, updateTag } from './write-tag.ts';

/**
 * Gives the number of tags that were out of step, of which it renews `most`: their new text may change what other objects read like.
 * `renewal` does the same without force, always the same function.
 */
export function updateTags(
  editor: Editor,
  tags: readonly Tag[],
  renewal: Renewal,
  { isForced, most = Infinity }: { readonly isForced?: ((tag: Tag) => boolean) | undefined; readonly most?: number } = {},
): number {
  const steps = renderSteps(editor, tags, isForced);
  if (!steps.length) return 0;
  const run = ({ batch }: ModelWriter) => {
    addRenewal(batch, renewal);
    for (const step of steps.slice(0, most)) step();
  };
  changeInLastUndoStep(editor, run, { isUndoable: false });
  return steps.length;
}

/** What has to be done to the tags that are out of step. Deleted text is let be until its deletion is discarded. */
export function renderSteps(editor: Editor, tags: readonly Tag[], isForced: (tag: Tag) => boolean = () => false): (() => void)[] {
  const { model } = editor;
  const taggables = offeredTaggables(editor);
  const due = tags.filter((tag) => {
    const { value, rendering, broken } = tag.tagData;
    const taggable = findRendering(taggables, value, rendering);
    return taggable ? isForced(tag) || broken || !readsAs(tag, taggable) : !broken;
  });
  if (!due.length) return [];
  const struck = struckRanges(model);
  const contents = new Map<Taggable, ModelDocumentFragment | undefined>(); // hundreds of tags may say the same
  return due.flatMap((tag) => {
    const range = tag.createRange(model);
    if (struck.some((deletion) => deletion.containsRange(range, true))) return [];
    const taggable = findRendering(taggables, tag.tagData.value, tag.tagData.rendering);
    if (!taggable) return () => relabel(editor, tag, { broken: true });
    if (!contents.has(taggable)) contents.set(taggable, contentOf(editor, taggable));
    const content = contents.get(taggable);
    return content ? () => renderTag(editor, tag, content, { broken: false }, isForced(tag)) : [];
  });
}

/** Says something else of the tag, which keeps its text. */
function relabel({ model }: Editor, tag: Tag, changes: Partial<TagData>): void {
  model.change((writer) => writer.setAttribute('tagData', { ...tag.tagData, ...changes }, tag.createRange(model)));
}

/** One object took the place of another. Renderings that the new one lacks stay as they are. */
export function replaceTags(editor: Editor, oldValue: string, newValue: string, taggables: readonly Taggable[]): void {
  renewBesideUndo(editor, () => {
    for (const tag of getTags(editor.model.document.getRoot()!)) {
      if (tag.tagData.value !== oldValue) continue;
      const taggable = findRendering(taggables, newValue, tag.tagData.rendering);
      const content = taggable && contentOf(editor, taggable);
      if (!content) continue;
      if (isInStruckText(editor.model, tag.createRange(editor.model))) relabel(editor, tag, { value: newValue });
      else renderTag(editor, tag, content, { value: newValue });
    }
  });
}

/** For copied content whose objects were copied too, or numbered anew. */
export function remapTags(
  editor: Editor,
  root: ModelElement,
  newValues: Readonly<Record<string, string>>,
  taggables: readonly Taggable[],
): void {
  editor.model.change(() => {
    for (const tag of getTags(root)) {
      const value = newValues[tag.tagData.value] ?? tag.tagData.value;
      const taggable = findRendering(taggables, value, tag.tagData.rendering);
      const range = tag.createRange(editor.model);
      if (taggable && !isInStruckText(editor.model, range)) insertTag(editor, taggable, range, { capitalization: { matchRange: range } });
      else relabel(editor, tag, { id: newTagId(), value, broken: !taggable });
    }
  });
}

function renderTag(editor: Editor, tag: Tag, content: ModelDocumentFragment, extraTagData: Partial<TagData>, renewsFormats = false): void {
  const capitalizeFirstChar = isCapitalised(tag.nodes.map(({ data }) => data).join(''));
  updateTag(editor, tag, content, { extraTagData, capitalization: { capitalizeFirstChar }, applyGrammar: true, renewsFormats });
}

/** An object that lost its name is reported, and its tags keep the old one. */
function contentOf(editor: Editor, taggable: Taggable): ModelDocumentFragment | undefined {
  const content = taggable.getContent();
  if (!content.isEmpty) return content;
  const { name, tagType } = taggable;
  captureException(new Error('empty tag rendering'), { length: editor.data.stringify(content).length, rendering: name, type: tagType });
  return undefined;
}

const answers = new WeakMap<Taggable, WeakMap<Tag, ReturnType<typeof createCache<boolean>>>>();

/** Asks again only when what the last answer was read from has changed. */
function readsAs(tag: Tag, taggable: Taggable): boolean {
  let byTag = answers.get(taggable);
  if (!byTag) answers.set(taggable, (byTag = new WeakMap()));
  let answer = byTag.get(tag);
  if (!answer) byTag.set(tag, (answer = createCache(() => taggable.matches(tag))));
  const isMatch = getValue(answer)!;
  return isConst(answer) ? taggable.matches(tag) : isMatch; // read from nothing that announces its changes
}
