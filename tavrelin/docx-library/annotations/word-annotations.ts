/** The comments and tracked changes of one paragraph, as records that tell where they stand in its text. */
import { OoxmlClaimTags } from '../patent/claim-tags.ts';
import { findComment, hasRange } from './comment-index.ts';
import type { Docx } from '../docx.ts';
import { findTrackedChanges, isDeletion, isInsertion } from '../run-walker.ts';
import { findDescendantByTags } from '../ooxml-functions.ts';
import { w } from '../dom/selector-makers.ts';
import { makePiece, renderPieces, type HtmlPiece } from '../html-pieces.ts';
import {
  AnnotationType,
  extractHtml,
  type HtmlItem,
  type WordAnnotation,
  type WordChange,
  type WordComment,
  type WordLocator,
} from '../word-html.ts';

const LOCATOR_LENGTH = 32;

interface Options {
  readonly index: number;
  readonly trackChanges: boolean;
  /** By how much the list number moves the text. */
  readonly offset: number;
}

/** Changes first, then comments. A change is placed when all text that it takes in is there: a deletion after what was inserted into it. */
export function collectAnnotations(docx: Docx, paragraph: Element, items: readonly HtmlItem[], options: Options): WordAnnotation[] {
  const changes: FoundChange[] = [];
  const comments: WordComment[] = [];
  for (const [at, item] of items.entries()) {
    for (const start of findCommentStarts(item)) comments.push(...readComment(docx, start, locateComment(items, at, start, options)));
    if (isEndOfLongComment(items, at)) {
      const locator = { ...nowhere, index: options.index, offset: options.offset, text: joinTexts(items.slice(0, at)) };
      comments.push(...readComment(docx, item.element, locator).map((comment) => ({ ...comment, isContinued: true })));
    }
    if (options.trackChanges && item.change)
      for (const tracked of findTrackedChanges(item.element)) addChange(changes, readChange(docx, items, at, tracked, options));
  }
  if (options.trackChanges) for (const change of readBreak(paragraph, items.at(-1), options)) addChange(changes, { ...change, pieces: [] });
  return [...changes.map(finish), ...comments];
}

/** With the looks of its texts. */
type FoundChange = WordChange & { readonly pieces: readonly HtmlPiece[] };

function finish({ pieces, ...change }: FoundChange): WordChange {
  const { type, locator } = change;
  if (type !== AnnotationType.Insertion) return change;
  const isPlain = pieces.every(({ formats, wrappers }) => !formats.length && !wrappers.length) || locator.text.includes('\r');
  return { ...change, text: locator.text, locator: { ...locator, text: '' }, ...(!isPlain && { formatted: renderPieces(pieces) }) };
}

/** A comment made at the cursor or on a drawing has no range: it stands where the text refers to it. */
function findCommentStarts({ element, isRun }: HtmlItem): Element[] {
  if (!isRun) return element.localName === 'commentRangeStart' ? [element] : [];
  const references: Element[] = [];
  for (let child = element.lastElementChild; child?.localName === 'commentReference'; child = child.previousElementSibling)
    if (!hasRange(child)) references.unshift(child);
  return references;
}

const idOf = (element: Element): string => element.getAttribute('w:id') ?? '';

/** The paragraph has the last words of a comment that begins in an earlier one. */
function isEndOfLongComment(items: readonly HtmlItem[], at: number): boolean {
  const { element: end } = items[at]!;
  const isStart = ({ element }: HtmlItem) => element.localName === 'commentRangeStart' && idOf(element) === idOf(end);
  return end.localName === 'commentRangeEnd' && !items.some(isStart);
}

function locateComment(items: readonly HtmlItem[], at: number, start: Element, { index, offset }: Options): WordLocator {
  const isEnd = ({ element }: HtmlItem) => element.localName === 'commentRangeEnd' && idOf(element) === idOf(start);
  const end = start.localName === 'commentReference' ? at : items.findIndex(isEnd);
  return {
    index,
    offset: items[at]!.offset + offset,
    text: joinTexts(items.slice(at + 1, end < 0 ? undefined : end)),
    locatorText: readFollowing(items, at),
  };
}

function readComment(docx: Docx, mark: Element, locator: WordLocator): WordComment[] {
  const id = idOf(mark);
  const entry = findComment(docx, id);
  if (!entry) return [];
  const { comment, parentId, utcDate, isResolved } = entry;
  const read: WordComment = {
    type: AnnotationType.Comment,
    ooxCommentId: id,
    ooxParentCommentId: parentId,
    author: comment.getAttribute('w:author') ?? '',
    date: comment.getAttribute('w:date') ?? '',
    utcDate: utcDate ?? '',
    isResolved,
    content: extractHtml(docx, { decorateClaims: false, wps: [...comment.children] }),
    locator,
    selector: ['commentRangeStart', 'commentRangeEnd', 'commentReference'].map((name) => selectById(name, id)).join(','),
  };
  return [read];
}

function readChange(docx: Docx, items: readonly HtmlItem[], at: number, tracked: Element, { index, offset }: Options): FoundChange {
  const { element, text, isInserted, claimTags, annotation, missing, offset: start } = items[at]!;
  const wrappers = missing ? [{ name: 'mark' as const, className: missing.className }] : [];
  const isDeleted = isDeletion(tracked);
  const following = readFollowing(items, at, (item) => !item.isInserted);
  // for a reference that is only inserted, the deletion is one of plain text
  const control = claimTags.includes(OoxmlClaimTags.ref) && !(isDeleted && isInserted) ? annotation : null;
  const inControl = control ? items.filter((item) => item.annotation?.annotation === control.annotation) : [];
  return {
    ...describeChange(tracked),
    pieces: isDeleted ? [] : [makePiece(text, { style: docx.stylex.inspectRunStyle(element), wrappers })],
    locator: { index, offset: start + offset, text, locatorText: ((isDeleted ? text : '') + following).slice(0, LOCATOR_LENGTH) },
    ...(control && {
      metaTag: {
        tagsArray: control.tagsArray,
        id: control.id ?? '',
        tagOffset: (inControl[0]?.offset ?? 0) + offset,
        originalText: joinTexts(inControl.filter((item) => !item.isInserted)),
        proposedText: joinTexts(inControl.filter((item) => item.isInserted || !item.change)),
      },
    }),
  };
}

function describeChange(tracked: Element): Pick<WordChange, 'type' | 'author' | 'date' | 'selector'> {
  return {
    type: isDeletion(tracked) ? AnnotationType.Deletion : AnnotationType.Insertion,
    author: tracked.getAttribute('w:author') ?? '',
    date: tracked.getAttribute('w:date') ?? '',
    selector: selectById(tracked.localName, tracked.getAttribute('w:id') ?? ''),
  };
}

const nowhere: WordLocator = { index: 0, offset: 0, text: '', locatorText: '' };

/** Marks among the properties of a row or of a paragraph's end: it may be inserted, deleted, or both. */
export function readChangeMarks(properties: Element | null, locator = nowhere): WordChange[] {
  const marks = Array.from(properties?.children ?? []);
  const found = [isInsertion, isDeletion].map((isWanted) => marks.find(isWanted));
  return found.flatMap((mark) => (mark ? { ...describeChange(mark), locator } : []));
}

function readBreak(paragraph: Element, last: HtmlItem | undefined, { index, offset }: Options): WordChange[] {
  const end = last ? last.offset + last.text.length : 0;
  const marks = readChangeMarks(findDescendantByTags(paragraph, 'w:pPr', 'w:rPr'), { ...nowhere, index, offset: end + offset });
  return marks.map((change) => ({ ...change, takesBreak: true }));
}

/** Names a claim reference that was changed in part: it is replaced as a whole. */
const changedReference = ({ metaTag }: WordChange): string | undefined =>
  metaTag?.originalText && metaTag.proposedText ? metaTag.id : undefined;

/** Word splits one change over many runs. What reaches beyond a changed reference is a change of its own. */
function addChange(changes: FoundChange[], change: FoundChange): void {
  const { author, type, locator } = change;
  const endOf = (each: WordChange) => each.locator.offset + each.locator.text.length;
  const isContinued = (each: WordChange) => endOf(each) === locator.offset && changedReference(each) === changedReference(change);
  const place = changes.findLastIndex((each) => each.author === author && each.type === type && isContinued(each));
  const [last] = place < 0 ? [] : changes.splice(place, 1);
  if (!last) return void changes.push(change);
  const isDeleted = type === AnnotationType.Deletion;
  const { metaTag, ...common } = last;
  const joined = {
    ...common,
    ...(metaTag && metaTag.id === change.metaTag?.id && { metaTag }),
    ...(change.takesBreak && { takesBreak: true }),
    pieces: [...last.pieces, ...change.pieces],
    selector: last.selector === change.selector ? last.selector : `${last.selector},${change.selector}`,
    locator: {
      ...last.locator,
      text: last.locator.text + locator.text,
      ...(isDeleted && { locatorText: (last.locator.text + locator.locatorText).slice(0, LOCATOR_LENGTH) }),
    },
  };
  changes.splice(isDeleted ? changes.length : place, 0, joined);
}

function readFollowing(items: readonly HtmlItem[], at: number, isWanted: (item: HtmlItem) => boolean = () => true): string {
  let text = '';
  for (let next = at + 1; next < items.length && text.length < LOCATOR_LENGTH; next++)
    if (isWanted(items[next]!)) text += items[next]!.text;
  return text.slice(0, LOCATOR_LENGTH);
}

/** Ids are numbers; whatever else a crafted file has there must not become part of the selector. */
const selectById = (name: string, id: string): string => w`${name}[id="${id.replace(/[^\w-]/g, '')}"]`;

const joinTexts = (items: readonly HtmlItem[]): string => items.map(({ text }) => text).join('');
