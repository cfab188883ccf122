/** Word spreads a comment over four parts; this finds what belongs together. */
import type { Docx } from '../docx.ts';
import { TreeReading } from '../../common/text/tree-version.ts';
import { w } from '../dom/selector-makers.ts';

export interface CommentEntry {
  readonly comment: Element;
  /** Names the comment that this one replies to. */
  readonly parentId: string | null;
  readonly utcDate: string | null;
  readonly isResolved: boolean;
}

const indexes = new WeakMap<Docx, TreeReading<Map<string, CommentEntry>>>();

export function findComment(docx: Docx, id: string): CommentEntry | undefined {
  let index = indexes.get(docx);
  if (!index) {
    const { comments, commentsExtended, commentsIds, commentsExtensible } = docx.documents;
    index = new TreeReading(() => readComments(docx), comments, commentsExtended, commentsIds, commentsExtensible);
    indexes.set(docx, index);
  }
  return index.current.get(id);
}

const ranges = new WeakMap<Document, TreeReading<ReadonlySet<string | null>>>();

/** Whether the comment that is referred to has a range that begins in a paragraph. */
export function hasRange(reference: Element): boolean {
  const tree = reference.ownerDocument;
  let ids = ranges.get(tree);
  if (!ids) {
    const find = () => new Set(Array.from(tree.querySelectorAll(w`p commentRangeStart`), (start) => start.getAttribute('w:id')));
    ranges.set(tree, (ids = new TreeReading(find, tree)));
  }
  return ids.current.has(reference.getAttribute('w:id'));
}

function readComments(docx: Docx): Map<string, CommentEntry> {
  const parentParagraphs = readTable(docx.wCommentsExtended, 'w15:paraId', 'w15:paraIdParent');
  const states = readTable(docx.wCommentsExtended, 'w15:paraId', 'w15:done');
  const durableIds = readTable(docx.wCommentsIds, 'w16cid:paraId', 'w16cid:durableId');
  const dates = readTable(docx.wCommentsExtensible, 'w16cex:durableId', 'w16cex:dateUtc');
  const comments = [...docx.wComments.children];
  const idsByParagraph = new Map(
    comments.flatMap((comment) =>
      Array.from(
        comment.querySelectorAll('*|p'),
        (paragraph) => [paragraph.getAttribute('w14:paraId'), comment.getAttribute('w:id')] as const,
      ),
    ),
  );
  return new Map(
    comments.map((comment) => {
      const paragraph = comment.lastElementChild?.getAttribute('w14:paraId') ?? '';
      const parentId = idsByParagraph.get(parentParagraphs.get(paragraph) ?? '') ?? null;
      const utcDate = dates.get(durableIds.get(paragraph) ?? '') ?? null;
      const isResolved = /^(?:1|true|on)$/.test(states.get(paragraph) ?? '');
      return [comment.getAttribute('w:id') ?? '', { comment, parentId, utcDate, isResolved }];
    }),
  );
}

const readTable = (root: Element, key: string, value: string): Map<string | null, string | null> =>
  new Map(Array.from(root.children, (entry) => [entry.getAttribute(key), entry.getAttribute(value)]));
