/** Comment threads as editors see them. They live in the document's comments service; editors hold the markers. */

export type { CommentsEditing } from '../collab/comments-editing.ts';
export type { CommentsRepository } from '../collab/comments-repository.ts';

export interface ThreadKey {
  /** Path of the field that holds the marker. */
  readonly channelId: string;
  readonly threadId: string;
}

export interface CommentKey extends ThreadKey {
  readonly commentId: string;
}

export interface CommentData {
  readonly commentId: string;
  readonly authorId: string;
  readonly createdAt: Date;
  /** HTML. */
  readonly content: string;
  readonly attributes: Record<string, unknown>;
}

export interface ThreadData {
  readonly threadId: string;
  readonly comments: readonly CommentData[];
  readonly attributes: Record<string, unknown>;
  readonly resolvedAt?: Date | null;
  readonly resolvedBy?: string | null;
}

export interface NewThread extends ThreadKey {
  /** Stored as written by the current user, now. */
  readonly comments: readonly Partial<CommentData>[];
  readonly context?: unknown;
  readonly attributes?: Record<string, unknown>;
}

export interface CommentText {
  readonly content: string;
  readonly attributes: Record<string, unknown>;
}

/** Missing values are stored as empty, so always hand over whole records. */
export interface CommentsStore {
  addCommentThread(thread: NewThread): unknown;
  getCommentThread(key: ThreadKey): ThreadData | null | undefined;
  updateCommentThread(thread: ThreadKey & { readonly context?: unknown; readonly attributes: Record<string, unknown> }): unknown;
  removeCommentThread(key: ThreadKey): unknown;
  resolveCommentThread(key: ThreadKey): unknown;
  reopenCommentThread(key: ThreadKey): unknown;
  /** Creates a thread that does not exist yet. */
  addComment(comment: CommentKey & CommentText): unknown;
  updateComment(comment: CommentKey & CommentText): unknown;
  removeComment(key: CommentKey): unknown;
}
