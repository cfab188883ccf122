/** `comments.json` and `suggestions.json`: the records that the markers in the text point to by `guid`. */
import type { SuggestionType } from '../../editor/marker-names.ts';
import type { Author } from '../../common/author.ts';
import type { AnnotationLocator } from '../../editor/annotations/annotation-records.ts';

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

/** Older comments without `content`. */
export interface LegacyComment {
  readonly text?: string;
}

/** Older locators: the position moves to the thread's attributes as `location`. */
export interface LegacyLocator {
  readonly x?: number;
  readonly y?: number;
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
