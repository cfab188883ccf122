/**
 * The comment threads of all editors of one context.
 * It keeps no copies: threads live in the adapter (the document's comments service) and outlast every editor.
 */
import { ContextPlugin, uid } from 'ckeditor5';
import type { CommentKey, CommentsStore, CommentText, NewThread, ThreadData, ThreadKey } from '../annotations/comment-threads.ts';
import { Users } from './users.ts';

/** Fires `change` with {channelId, threadId, isRemoved} after every change. */
export class CommentsRepository extends ContextPlugin {
  static get pluginName() {
    return 'CommentsRepository' as const;
  }
  static get requires() {
    return [Users] as const;
  }
  adapter: CommentsStore | null = null;
  /** Comments begun in a field, by thread. */
  readonly drafts = new Map<string, string>();
  /** The channels of all editors that were ever here. */
  readonly channels = new Set<string>();

  getCommentThread(threadId: string, channelId: string): ThreadData | null {
    return this.adapter?.getCommentThread({ channelId, threadId }) ?? null;
  }
  /** For a thread whose field is not known, such as that of copied text. */
  findCommentThread(threadId: string, likelyChannel: string): ThreadData | null {
    for (const channelId of [likelyChannel, ...this.channels]) {
      const thread = this.getCommentThread(threadId, channelId);
      if (thread) return thread;
    }
    return null;
  }
  addCommentThread(thread: NewThread): void {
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
