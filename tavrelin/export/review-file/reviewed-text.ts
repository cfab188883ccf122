/**
 * A text of the review as the paragraphs of the Word file that it came from. What the reviewer inserted may hold breaks, so that one
 * paragraph of the file is several here.
 */
import type { Model, ModelDocumentFragment, ModelElement, ModelNode } from 'ckeditor5';
import { isTextBlock } from '../../editor/fields/model-text.ts';
import { MARKER_PLACEHOLDER, markerGroup, markerGroups, parseSuggestionMarkerName } from '../../editor/marker-names.ts';

export interface ReviewMark {
  readonly kind: 'mark';
  readonly name: string;
  readonly startOrEnd: 'start' | 'end';
  /** It stands between two blocks, and takes in the break. */
  readonly takesBreak: boolean;
}

/** What can be written into a paragraph of the file. */
export type WordItem =
  | ReviewMark
  /** New text is not in the file yet. */
  | { readonly kind: 'text'; readonly text: string; readonly isNew: boolean }
  | { readonly kind: 'break' };

/** "object" is a picture, formula or table that the reviewer has inserted. */
export type ReviewItem = WordItem | { readonly kind: 'object' };

/** In the order of the blocks that the import counted. `isOwn` tells by their names which comments and changes are the reviewer's. */
export function readParagraphs(model: Model, content: ModelDocumentFragment, isOwn: (name: string) => boolean): ReviewItem[][] {
  const paragraphs: ReviewItem[][] = [];
  /** Marks and new blocks that stand before the first paragraph of the file. */
  const waiting: ReviewItem[] = [];
  const insertions = new Set<string>();
  const note = ({ name, startOrEnd }: ReviewMark): void => {
    if (markerGroup(name) !== markerGroups.suggestion || parseSuggestionMarkerName(name).type !== 'insertion') return;
    if (startOrEnd === 'start') insertions.add(name);
    else insertions.delete(name);
  };
  const readBlock = (block: ModelElement): ReviewItem[] =>
    Array.from(block.getChildren()).flatMap((node): ReviewItem[] => {
      if (node.is('$text')) return [{ kind: 'text', text: node.data, isNew: insertions.size > 0 }];
      if (!isPlaceholder(node)) {
        if (!node.is('element')) return [];
        if (node.name === 'softBreak') return [newLine(insertions.size > 0)];
        return insertions.size && node.isEmpty ? [{ kind: 'object' }] : readBlock(node);
      }
      const mark = readMark(node, false);
      if (!isOwn(mark.name)) return [];
      note(mark);
      return [mark];
    });

  for (const block of blocksIn(model, content)) {
    if (isPlaceholder(block)) {
      const mark = readMark(block, true);
      if (!isOwn(mark.name)) continue;
      note(mark);
      (mark.startOrEnd === 'end' && !waiting.length ? (paragraphs.at(-1) ?? waiting) : waiting).push(mark);
      continue;
    }
    const isNew = insertions.size > 0;
    const items = [...waiting.splice(0), ...(block.name === 'imageBlock' ? [] : readBlock(block))];
    if (isNew && (block.name === 'imageBlock' || isStartOfTable(block))) items.push({ kind: 'object' });
    const last = paragraphs.at(-1);
    if (!isNew) paragraphs.push(items);
    else if (last) last.push({ kind: 'break' }, ...items);
    else waiting.push(...items, { kind: 'break' });
  }
  paragraphs.at(-1)?.push(...waiting);
  return paragraphs;
}

const newLine = (isNew: boolean): ReviewItem => ({ kind: 'text', text: '\r', isNew });

/** Those that the import counts, and the marks between them. */
function* blocksIn(model: Model, parent: ModelDocumentFragment | ModelElement): Generator<ModelElement> {
  for (const child of parent.getChildren()) {
    if (!child.is('element')) continue;
    if (isPlaceholder(child) || child.name === 'imageBlock' || isTextBlock(model, child)) yield child;
    else yield* blocksIn(model, child);
  }
}

function isStartOfTable(block: ModelElement): boolean {
  let element = block;
  while (element.name !== 'table' && !element.index && element.parent?.is('element')) element = element.parent;
  return element.name === 'table';
}

const isPlaceholder = (node: ModelNode): boolean => node.is('element', MARKER_PLACEHOLDER);

const readMark = (element: ModelNode, takesBreak: boolean): ReviewMark => ({
  kind: 'mark',
  name: String(element.getAttribute('markerName')),
  startOrEnd: element.getAttribute('whichEnd') === 'start' ? 'start' : 'end',
  takesBreak,
});
