/** The comments and tracked changes of one paragraph, as records that tell where they stand in its text. */
import { OoxmlClaimTags } from '../patent/claim-tags.ts';
import { findComment, hasRange } from './comment-index.ts';
import type { Docx } from '../docx.ts';
import { findTrackedChange } from '../run-walker.ts';
import { w } from '../dom/selector-makers.ts';
import { AnnotationType, extractHtml, type HtmlItem, type WordAnnotation, type WordChange, type WordComment } from '../word-html.ts';

const LOCATOR_LENGTH = 32;

interface Options {
  readonly index: number;
  readonly trackChanges: boolean;
  /** By how much the list number moves the text. */
  readonly offset: number;
}

/** Changes first, then comments. */
export function collectAnnotations(docx: Docx, items: readonly HtmlItem[], options: Options): WordAnnotation[] {
  const changes: WordChange[] = [];
  const comments: WordComment[] = [];
  for (const [at, item] of items.entries()) {
    for (const start of findCommentStarts(item)) {
      const comment = readComment(docx, items, at, start, options);
      if (comment) comments.push(comment);
    }
    if (options.trackChanges && item.change) addChange(changes, readChange(items, at, options));
  }
  const finished = changes.map((change) =>
    change.type === AnnotationType.Insertion ? { ...change, text: change.locator.text, locator: { ...change.locator, text: '' } } : change,
  );
  return [...finished, ...comments];
}

/** A comment made at the cursor or on a drawing has no range: it stands where the text refers to it. */
function findCommentStarts({ element, isRun }: HtmlItem): Element[] {
  if (!isRun) return element.localName === 'commentRangeStart' ? [element] : [];
  const references: Element[] = [];
  for (let child = element.lastElementChild; child?.localName === 'commentReference'; child = child.previousElementSibling)
    if (!hasRange(child)) references.unshift(child);
  return references;
}

function readComment(
  docx: Docx,
  items: readonly HtmlItem[],
  at: number,
  start: Element,
  { index, offset }: Options,
): WordComment | undefined {
  const id = start.getAttribute('w:id') ?? '';
  const entry = findComment(docx, id);
  if (!entry) return undefined;
  const { comment, parentId, utcDate } = entry;
  const isEnd = ({ element }: HtmlItem) => element.localName === 'commentRangeEnd' && element.getAttribute('w:id') === id;
  const end = start.localName === 'commentReference' ? at : items.findIndex(isEnd);
  return {
    type: AnnotationType.Comment,
    ooxCommentId: id,
    ooxParentCommentId: parentId,
    author: comment.getAttribute('w:author') ?? '',
    date: comment.getAttribute('w:date') ?? '',
    utcDate: utcDate ?? '',
    content: extractHtml(docx, { decorateClaims: false, wps: [...comment.children] }),
    locator: {
      index,
      offset: items[at]!.offset + offset,
      text: joinTexts(items.slice(at + 1, end < 0 ? undefined : end)),
      locatorText: readFollowing(items, at),
    },
    selector: ['commentRangeStart', 'commentRangeEnd', 'commentReference'].map((name) => selectById(name, id)).join(','),
  };
}

function readChange(items: readonly HtmlItem[], at: number, { index, offset }: Options): WordChange {
  const { element, text, change, claimTags, annotation, offset: start } = items[at]!;
  const isDeletion = change!.type === AnnotationType.Deletion;
  const following = readFollowing(items, at, (item) => item.change?.type !== AnnotationType.Insertion);
  const tracked = findTrackedChange(element)!;
  const control = claimTags.includes(OoxmlClaimTags.ref) ? annotation : null;
  const inControl = control ? items.filter((item) => item.annotation?.annotation === control.annotation) : [];
  return {
    type: change!.type,
    author: change!.author ?? '',
    date: change!.date ?? '',
    locator: { index, offset: start + offset, text, locatorText: ((isDeletion ? text : '') + following).slice(0, LOCATOR_LENGTH) },
    selector: selectById(tracked.localName, tracked.getAttribute('w:id') ?? ''),
    ...(control && {
      metaTag: {
        tagsArray: control.tagsArray,
        id: control.id ?? '',
        tagOffset: (inControl[0]?.offset ?? 0) + offset,
        originalText: joinTexts(inControl.filter((item) => item.change?.type !== AnnotationType.Insertion)),
        proposedText: joinTexts(inControl.filter((item) => item.change?.type !== AnnotationType.Deletion)),
      },
    }),
  };
}

/** Word splits one change over many runs. */
function addChange(changes: WordChange[], change: WordChange): void {
  const last = changes.at(-1);
  const continues =
    last?.author === change.author && last.type === change.type && change.locator.offset === last.locator.offset + last.locator.text.length;
  if (!continues) return void changes.push(change);
  const selector = last.selector === change.selector ? last.selector : `${last.selector},${change.selector}`;
  changes[changes.length - 1] = { ...last, selector, locator: { ...last.locator, text: last.locator.text + change.locator.text } };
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
