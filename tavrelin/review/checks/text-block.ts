/**
 * One paragraph as the checks read it: without what tracked changes have deleted. It remembers letters, not nodes, and finds them
 * again when somebody asks: by then the text may have been edited, or have moved into an editor of its own.
 */
import type { ModelElement, ModelRange } from 'ckeditor5';
import { findDifferences } from '../../common/text/differences.ts';
import type { SpecField } from '../../document-services/spec/spec-section.ts';
import { getAllDescendants, isTextBlock } from '../../editor/fields/model-text.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { TagData } from '../../editor/tag-data.ts';
import { withoutStruckText } from '../../editor/tagging/struck-text.ts';

/** A tag with its whole text. */
export interface TagInText {
  readonly id: string;
  readonly type: TagData['type'];
  text: string;
}

/** Letters of one format. A picture or formula counts as one letter, a line break as a blank. */
export interface TextRun {
  /** In the text of the block. */
  readonly start: number;
  readonly text: string;
  readonly parent: ModelElement;
  /** In the parent. */
  readonly offset: number;
  readonly isSubSup: boolean;
  readonly tag: TagInText | undefined;
}

const OBJECT = '\ufffc';

export class TextBlock {
  readonly field: SpecField;
  /** From the root of the field. */
  readonly path: readonly number[];
  readonly isHeading: boolean;
  readonly isNumbered: boolean;
  readonly text: string;
  private element: ModelElement;

  constructor(field: SpecField, element: ModelElement, text: string) {
    this.field = field;
    this.element = element;
    this.text = text;
    this.path = element.getPath().slice(field.domContainer.modelRoot.getPath().length);
    this.isHeading = element.name.startsWith('heading');
    this.isNumbered = !!element.getAttribute('isNumbered');
  }

  /** Where these letters stand now; nothing when they were changed. */
  findRange(start: number, end: number): ModelRange | undefined {
    const content = this.field.domContainer;
    const found = this.findRuns(content);
    const places = found && (found.text === this.text ? { start, end } : placeAfterEdits(this.text, found.text, start, end));
    if (!places) return undefined;
    const { model } = content;
    const at = (offset: number, isEnd: boolean) => {
      const run = found!.runs.find(({ start: from, text }) => (isEnd ? from + text.length >= offset : from + text.length > offset));
      return run && model.createPositionAt(run.parent, run.offset + offset - run.start);
    };
    const last = at(places.end, true);
    const first = places.start === places.end ? last : at(places.start, false);
    return first && last && model.createRange(first, last);
  }

  private findRuns(content: RichText): { readonly runs: readonly TextRun[]; readonly text: string } | undefined {
    const { modelRoot } = content;
    if (!this.element.getAncestors({ includeSelf: true }).includes(modelRoot)) {
      const blocks = [...textBlocksIn(content)];
      const same = blocks.filter((block) => textOf(readRuns(content, block)) === this.text);
      const atPath = blocks.find((block) => block.getPath().slice(modelRoot.getPath().length).join() === this.path.join());
      const element = atPath && same.includes(atPath) ? atPath : (same[0] ?? atPath);
      if (!element) return undefined;
      this.element = element;
    }
    const runs = readRuns(content, this.element);
    return { runs, text: textOf(runs) };
  }
}

/** In document order, those in the cells of tables too. */
export function* textBlocksIn({ model, modelRoot }: RichText): Generator<ModelElement> {
  for (const element of getAllDescendants(modelRoot)) if (isTextBlock(model, element)) yield element;
}

export const textOf = (runs: readonly TextRun[]): string => runs.map(({ text }) => text).join('');

export function readRuns({ model }: RichText, block: ModelElement): TextRun[] {
  const runs: TextRun[] = [];
  let start = 0;
  for (const range of withoutStruckText(model, model.createRangeIn(block)))
    for (const { item } of range.getWalker({ ignoreElementEnd: true })) {
      const isText = item.is('$textProxy');
      if (item.is('element') && !item.isEmpty) continue; // its words follow
      const text = isText ? item.data : item.is('element', 'softBreak') ? ' ' : OBJECT;
      const data = isText ? (item.getAttribute('tagData') as TagData | undefined) : undefined;
      const last = runs.at(-1)?.tag;
      const tag = data && (last?.id === data.id ? last : { id: data.id, type: data.type, text: '' });
      if (tag) tag.text += text;
      const isSubSup = isText && (item.hasAttribute('subscript') || item.hasAttribute('superscript'));
      runs.push({ start, text, parent: item.parent as ModelElement, offset: item.startOffset!, isSubSup, tag });
      start += text.length;
    }
  return runs;
}

/** Letters that an edit has touched have no place that anybody knows. */
function placeAfterEdits(old: string, now: string, start: number, end: number): { start: number; end: number } | undefined {
  let shift = 0;
  for (const edit of findDifferences(old.split(''), now.split(''))) {
    const isBefore = start === end ? edit.to < start : edit.to <= start;
    const isAfter = start === end ? edit.from > end : edit.from >= end;
    if (isAfter) break;
    if (!isBefore) return undefined;
    shift = edit.end - edit.to;
  }
  return { start: start + shift, end: end + shift };
}
