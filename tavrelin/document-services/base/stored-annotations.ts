/** `comments.json` and `suggestions.json`: the records that the markers in the text point to by `guid`. */
import type { Author } from '../../common/author.ts';
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';
import type { AnnotationLocator } from '../../editor/annotations/annotation-records.ts';
import type { SuggestionType } from '../../editor/marker-names.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readRecord, storedRecords } from '../storage/stored-record.ts';

export interface StoredComments {
  readonly threads: readonly StoredCommentThread[];
}

export interface StoredCommentThread {
  readonly guid: string;
  /** Left out of the file once the entry at its `path` is gone. Other fields are kept unchanged. */
  readonly locator: AnnotationLocator;
  /** The editor's snapshot of the commented text. */
  readonly context?: unknown;
  readonly attributes?: Readonly<Record<string, unknown>>;
  /** Missing while the thread is open. */
  readonly resolvedData?: { readonly at: string; readonly by: Author };
  readonly comments: readonly StoredComment[];
}

/** Times are ISO 8601. */
export interface StoredComment {
  readonly guid: string;
  readonly author: Author;
  readonly timestamp: string;
  /** HTML. */
  readonly content: string;
  readonly attributes?: Readonly<Record<string, unknown>>;
}

export interface StoredSuggestions {
  readonly suggestions: readonly StoredSuggestion[];
}

export interface StoredSuggestion {
  readonly guid: string;
  readonly locator: AnnotationLocator;
  readonly author: Author;
  readonly timestamp: string;
  readonly type: SuggestionType;
  readonly hasComments: boolean;
  readonly data?: unknown;
  readonly attributes: Readonly<Record<string, unknown>>;
}

/** Comments of older documents have a `text` in place of `content`. */
type ReadComment = Omit<StoredComment, 'content'> & { readonly content?: string; readonly text?: string };

export async function readCommentThreads(filesystem: Filesystem): Promise<readonly StoredCommentThread[]> {
  const { threads } = await readRecord(filesystem, entryPaths.comments);
  return storedRecords<StoredCommentThread>(threads).map(({ resolvedData, ...thread }) => ({
    ...withoutPosition(thread),
    ...(resolvedData && { resolvedData: { ...resolvedData, at: validTime(resolvedData.at) } }),
    comments: storedRecords<ReadComment>(thread.comments).map(({ text = '', content = text, timestamp, ...comment }) => ({
      ...comment,
      timestamp: validTime(timestamp),
      content: sanitizeHtml(content),
    })),
  }));
}

export async function readSuggestions(filesystem: Filesystem): Promise<readonly StoredSuggestion[]> {
  const { suggestions } = await readRecord(filesystem, entryPaths.suggestions);
  return storedRecords<StoredSuggestion>(suggestions).map(({ locator, timestamp, ...suggestion }) => ({
    ...suggestion,
    locator: locator ?? {},
    timestamp: validTime(timestamp),
  }));
}

/** Whether the text that holds the markers is still there. Without a path, nobody can tell. */
export const hasEntry = (filesystem: Filesystem, { path }: AnnotationLocator): boolean => !path || !!filesystem.getFile(path);

/** Older locators hold the place of the thread on its page, which belongs to its attributes. */
function withoutPosition(thread: StoredCommentThread): StoredCommentThread {
  const { x, y, ...locator } = thread.locator ?? {};
  return x === undefined && y === undefined
    ? { ...thread, locator }
    : { ...thread, locator, attributes: { ...thread.attributes, location: { x, y } } };
}

/** A time that cannot be read would make every later write of the document fail. */
const validTime = (time: string): string => (Number.isNaN(Date.parse(time)) ? new Date().toISOString() : time);
