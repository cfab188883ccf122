/**
 * The comment threads of all editors of one context.
 * It keeps no copies: threads live in the adapter (the document's comments service) and outlast every editor.
 */
import { ContextPlugin, uid } from 'ckeditor5';
import { Users } from './users.ts';

export interface CommentData {
  commentId: string;
  authorId: string;
  createdAt: Date;
  content: string;
  attributes: Record<string, unknown>;
}
export interface ThreadData {
  threadId: string;
  comments: CommentData[];
  attributes: Record<string, unknown>;
  resolvedAt?: Date | null;
  resolvedBy?: string | null;
}
interface ThreadKey {
  channelId: string;
  threadId: string;
}
interface CommentKey extends ThreadKey {
  commentId: string;
}
type CommentText = { content: string; attributes: Record<string, unknown> };

/** Implemented by `CommentsAdapter` of `addComment` creates a thread that does not exist yet. */
export interface CommentsStore {
  addCommentThread(
    data: ThreadKey & { comments: Partial<CommentData>[]; context?: unknown; attributes?: Record<string, unknown> },
  ): unknown;
  getCommentThread(key: ThreadKey): ThreadData | null | undefined;
  updateCommentThread(data: ThreadKey & { context?: unknown; attributes: Record<string, unknown> }): unknown;
  removeCommentThread(key: ThreadKey): unknown;
  resolveCommentThread(key: ThreadKey): unknown;
  reopenCommentThread(key: ThreadKey): unknown;
  addComment(data: CommentKey & CommentText): unknown;
  updateComment(data: CommentKey & CommentText): unknown;
  removeComment(key: CommentKey): unknown;
}

/** Fires `change` with {channelId, threadId, isRemoved} after every change. */
export class CommentsRepository extends ContextPlugin {
  static get pluginName() {
    return 'CommentsRepository' as const;
  }
  static get requires() {
    return [Users] as const;
  }
  adapter: CommentsStore | null = null;

  getCommentThread(threadId: string, channelId: string): ThreadData | null {
    return this.adapter?.getCommentThread({ channelId, threadId }) ?? null;
  }
  addCommentThread(
    thread: ThreadKey & { comments: Partial<CommentData>[]; context?: unknown; attributes?: Record<string, unknown> },
  ): void {
    this.adapter?.addCommentThread(thread);
    this.announce(thread);
  }
  removeCommentThread(key: ThreadKey): void {
    this.adapter?.removeCommentThread(key);
    this.announce(key);
  }
  setResolved(key: ThreadKey, resolved: boolean): void {
    if (resolved) this.adapter?.resolveCommentThread(key);
    else this.adapter?.reopenCommentThread(key);
    this.announce(key);
  }
  addComment(comment: ThreadKey & { content: string }): string {
    const commentId = uid();
    this.adapter?.addComment({ attributes: {}, ...comment, commentId });
    this.announce(comment);
    return commentId;
  }
  /** Hands over the whole record: the adapter reads a missing value as empty. */
  updateComment(key: CommentKey, change: Partial<CommentText>): void {
    const old = this.getCommentThread(key.threadId, key.channelId)?.comments.find(({ commentId }) => commentId === key.commentId);
    if (!old) return;
    this.adapter?.updateComment({ ...key, content: old.content, attributes: old.attributes, ...change });
    this.announce(key);
  }
  /** Removing the last comment removes the thread. */
  removeComment(key: CommentKey): void {
    this.adapter?.removeComment(key);
    this.announce(key);
  }
  private announce({ channelId, threadId }: ThreadKey): void {
    this.fire('change', { channelId, threadId, isRemoved: !this.getCommentThread(threadId, channelId) });
  }
}
