/** Comment threads and tracked changes as the editor asks a document for them. The document's services store them. */
import type { Author } from '../../common/author.ts';
import type { SuggestionType } from '../marker-names.ts';

/** The entry whose text holds the markers; records of entries that are gone are not written. */
export interface AnnotationLocator {
  path?: string;
  readonly [field: string]: unknown;
}

export interface Comment {
  readonly thread: CommentThread;
  readonly author: Author;
  readonly timestamp: Date;
  readonly guid: string;
  /** HTML. Setting it marks the document changed; setting the attributes does not. */
  content: string;
  attributes: Record<string, unknown>;
  delete(): void;
}

export interface CommentThread {
  readonly service: CommentThreads;
  readonly guid: string;
  locator: AnnotationLocator;
  /** The editor's snapshot of the commented text. */
  context: unknown;
  attributes: Record<string, unknown> | undefined;
  readonly comments: readonly Comment[];
  readonly resolvedData: { readonly at: Date; readonly by: Author } | undefined;
  readonly isResolved: boolean;

  /** Written now; by the current user unless an author is given. */
  addComment(guid: string, content: string, attributes?: Record<string, unknown>, author?: Author): Comment;
  /** Deleting the last comment deletes the thread. */
  deleteComment(comment: Comment): void;
  resolve(): void;
  reopen(): void;
  delete(): void;
}

/** All threads of a document. */
export interface CommentThreads {
  readonly author: Author;
  readonly threads: readonly CommentThread[];
  createThread(guid: string, locator: AnnotationLocator, context?: unknown, attributes?: Record<string, unknown>): CommentThread;
  deleteThread(thread: CommentThread): void;
}

export interface SuggestionRecord {
  readonly service: SuggestionRecords;
  readonly guid: string;
  locator: AnnotationLocator;
  readonly author: Author;
  readonly timestamp: Date;
  readonly type: SuggestionType;
  hasComments: boolean;
  readonly data?: unknown;
  attributes: Record<string, unknown>;
  delete(): void;
}

/** All tracked changes of a document. */
export interface SuggestionRecords {
  readonly author: Author;
  readonly suggestions: readonly SuggestionRecord[];
  createSuggestion(
    guid: string,
    locator: AnnotationLocator,
    type: SuggestionType,
    options?: {
      readonly hasComments?: boolean;
      readonly data?: unknown;
      readonly attributes?: Record<string, unknown>;
      /** Default: the current user. */
      readonly author?: Author;
    },
  ): SuggestionRecord;
  deleteSuggestion(suggestion: SuggestionRecord): void;
}
