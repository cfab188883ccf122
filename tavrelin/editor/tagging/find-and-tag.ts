/**
 * Finds the names of objects in text and tags them. Longer names come first, and a name inside a tag is let be;
 * so a text that was searched before gives nothing new.
 */
import type { Editor, Model, ModelElement, ModelPosition, ModelRange } from 'ckeditor5';
import { isSearchedFor, TaggableSet, type Taggable, type TaggableEntry } from '../taggable.ts';
import { findRendering, offeredTaggables } from './offered-taggables.ts';
import { isStruck, withoutStruckText } from './struck-text.ts';
import { isTagText, Tag } from './tag.ts';
import { normalizeStructure, readStructure, structuresEqual, TextFragment } from './text-fragment.ts';
import { insertTag } from './write-tag.ts';

/** Neighbouring text of one parent. */
interface TextRun {
  readonly parent: ModelElement;
  /** The length of the parent when the search began: tags may be longer or shorter than the text they replace. */
  readonly size: number;
  start: number;
  text: string;
}

/** Letters in a row. More is no prose, and each tag in it costs time that grows with its length: a pasted book in one paragraph would hang. */
const LONGEST_RUN = 100_000;

const LOOSELY = { ignoreCase: true, normalizeWhitespace: true };

export function findAndTag(editor: Editor, range: ModelRange, taggables: TaggableSet): ModelRange[] {
  return editor.model.change(() => {
    const offered = offeredTaggables(editor);
    // a name can have been emptied since the search began
    const isWanted = ({ taggable }: TaggableEntry) => isSearchedFor(taggable) && !!findRendering(offered, taggable.tagValue, taggable.name);
    const tagged: ModelRange[] = [];
    for (const run of textRuns(editor.model, range)) {
      run.start += run.parent.maxOffset - run.size;
      for (const entry of taggables.occurringIn(run.text)) if (isWanted(entry)) tagged.push(...tagRun(editor, run, entry));
    }
    return tagged;
  });
}

function tagRun(editor: Editor, run: TextRun, { taggable, fragment }: TaggableEntry): ModelRange[] {
  const { model } = editor;
  const pattern = patternOf(taggable.matchingText);
  if (run.text.search(pattern) < 0) return []; // the rest takes time for each of many names
  const structure = new TextFragment([...fragment.getChildren()]).getStructure(LOOSELY);
  const rangeOf = (start: number, end: number) =>
    model.createRange(model.createPositionAt(run.parent, run.start + start), model.createPositionAt(run.parent, run.start + end));
  const tagged: ModelRange[] = [];
  for (let match; (match = pattern.exec(run.text));) {
    const range = rangeOf(match.index, pattern.lastIndex);
    if (!isFree(editor, range, taggable) || !structuresEqual(structureOf(range), structure)) continue;
    const metadata = editor.config.get('tagging')?.getTaggableMatchMetadata?.(model, taggable, range);
    const size = run.parent.maxOffset;
    const tag = insertTag(editor, taggable, range, { capitalization: { matchRange: range }, metadata }, fragment);
    tagged.push(tag);
    const grown = run.parent.maxOffset - size;
    if (!grown) continue;
    pattern.lastIndex = tag.end.offset - run.start;
    run.text = textOf(rangeOf(0, run.text.length + grown));
  }
  return tagged;
}

/** Text of labels is no prose, and struck text is gone. */
function textRuns(model: Model, range: ModelRange): TextRun[] {
  const runs: TextRun[] = [];
  for (const part of withoutStruckText(model, range)) {
    let run: TextRun | undefined;
    for (const { item } of part.getWalker()) {
      const parent = item.parent as ModelElement;
      if (!item.is('$textProxy') || parent.is('element', 'label')) run = undefined;
      else if (run) run.text += item.data;
      else runs.push((run = { parent, size: parent.maxOffset, start: item.startOffset!, text: item.data }));
    }
  }
  return runs.filter(({ text }) => text.length <= LONGEST_RUN);
}

/** Any blanks stand for one. */
function patternOf(text: string): RegExp {
  const escaped = text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&').replace(/\s+/g, '\\s+');
  return new RegExp(`(?<![\\p{L}\\p{N}_])${escaped}(?![\\p{L}\\p{N}_])`, 'giu');
}

/** Ends with its words, also where the searched range does not, and holds nothing but whole, shorter tags. */
function isFree({ model }: Editor, range: ModelRange, { tagType }: Taggable): boolean {
  if (isLetter(model, range.start, -1) || isLetter(model, range.end, 1)) return false;
  for (const item of range.getItems()) {
    if (!item.is('$textProxy') || !isTagText(item.textNode)) continue;
    const tag = new Tag(item.textNode);
    const place = tag.createRange(model);
    // a term that was deleted, or left behind in another document, may be here by its name; the number of a claim or figure may be another's now
    const isLostTerm = tagType === 'term' && tag.tagData.type === 'term' && tag.tagData.broken;
    if ((place.isEqual(range) && !isLostTerm) || !range.containsRange(place, true)) return false;
  }
  return !isStruck(model, range);
}

/** Whether a word goes on at this side of a place. */
function isLetter(model: Model, position: ModelPosition, side: 1 | -1): boolean {
  const node = position.textNode ?? (side > 0 ? position.nodeAfter : position.nodeBefore);
  if (!node?.is('$text')) return false;
  const offset = position.offset - node.startOffset!;
  const letter = side > 0 ? node.data.slice(offset) : node.data.slice(0, offset);
  if (!(side > 0 ? /^[\p{L}\p{N}_]/u : /[\p{L}\p{N}_]$/u).test(letter)) return false;
  return !isStruck(model, model.createRange(position, position.getShiftedBy(side)));
}

const textsOf = (range: ModelRange) => [...range.getItems()].filter((item) => item.is('$textProxy'));
const textOf = (range: ModelRange) =>
  textsOf(range)
    .map(({ data }) => data)
    .join('');
const structureOf = (range: ModelRange) => normalizeStructure(readStructure(textsOf(range)), LOOSELY);
