/**
 * Stores the editors' comment threads as records of the document's comments service.
 * A channel is the path of a field: threads of two fields may have the same id.
 */
import type { CommentThreads } from './annotation-records.ts';
import type { Comment, CommentThread } from './annotation-records.ts';
import { captureException } from '../../common/report.ts';
import type { CommentData, CommentKey, CommentsStore, CommentText, NewThread, ThreadData, ThreadKey } from './comment-threads.ts';

export class CommentsAdapter implements CommentsStore {
  readonly #comments: CommentThreads;

  constructor(comments: CommentThreads) {
    this.#comments = comments;
  }

  /**
   * Backs a reply to an existing thread as well as the first comment of a new one. The returned id
   * and time are those of the stored record, not of the input.
   */
  addComment({
    channelId,
    threadId,
    commentId,
    content,
    attributes,
  }: CommentKey & CommentText): Pick<CommentData, 'commentId' | 'createdAt'> {
    // A thread missing from this channel is created without context or attributes. The same id
    // under another path does not count as found.
    const thread = this.#thread({ channelId, threadId }) ?? this.#comments.createThread(threadId, { path: channelId });
    return created(thread.addComment(commentId, content, attributes));
  }

  /**
   * Any author or time in the given comments is ignored; only id, content and attributes reach the
   * record. Comments are added in the order given.
   */
  addCommentThread({ channelId, threadId, context, comments, resolvedAt, resolvedBy, attributes }: NewThread & Partial<ThreadData>) {
    // An empty context or an attributes object without keys is stored as undefined.
    const thread = this.#comments.createThread(threadId, { path: channelId }, context || undefined, orAbsent(attributes));
    for (const { commentId = crypto.randomUUID(), content = '', attributes } of comments) thread.addComment(commentId, content, attributes);
    // The thread is created open whatever was passed; a resolved state is only reported.
    if (resolvedAt || resolvedBy) captureException('creating resolved comment thread', { resolvedAt, resolvedBy });
    // Read back from the record after the loop, so the generated ids are included.
    return { threadId, comments: thread.comments.map(created) };
  }

  /**
   * Translates a record into the editor's shape. Absent attributes come back as an empty object,
   * the reverse of `orAbsent`, and an unresolved thread has both resolved fields undefined.
   */
  getCommentThread(key: ThreadKey): ThreadData | undefined {
    const thread = this.#thread(key);
    return (
      thread && {
        threadId: thread.guid,
        attributes: thread.attributes ?? {},
        resolvedAt: thread.resolvedData?.at,
        resolvedBy: thread.resolvedData?.by.uuid,
        comments: thread.comments.map((comment) => ({
          ...created(comment),
          authorId: comment.author.uuid,
          content: comment.content,
          attributes: comment.attributes ?? {},
        })),
      }
    );
  }

  /**
   * Overwrites both values: a call without `context` clears the stored one. An unknown thread is
   * ignored.
   */
  updateCommentThread({ context, attributes, ...key }: Parameters<CommentsStore['updateCommentThread']>[0]): void {
    const thread = this.#thread(key);
    if (!thread) return;
    thread.context = context || undefined;
    thread.attributes = orAbsent(attributes);
  }

  removeCommentThread(key: ThreadKey): void {
    this.#thread(key)?.delete();
  }

  /**
   * Unlike update, remove and reopen, this throws for an unknown thread, because its result needs
   * a record to describe.
   */
  resolveCommentThread(key: ThreadKey): Pick<ThreadData, 'threadId' | 'resolvedAt' | 'resolvedBy'> {
    const thread = this.#thread(key);
    if (!thread) throw new Error('Thread not found');
    thread.resolve();
    // Read after `resolve()`, so time and person are those the record now holds.
    return { threadId: thread.guid, resolvedAt: thread.resolvedData?.at, resolvedBy: thread.resolvedData?.by.uuid };
  }

  reopenCommentThread(key: ThreadKey): void {
    this.#thread(key)?.reopen();
  }

  /**
   * Replaces content and attributes together; a missing content becomes an empty string. Does
   * nothing when the thread or the comment is not found.
   */
  updateComment({ content = '', attributes, ...key }: CommentKey & CommentText): void {
    const comment = this.#comment(key);
    if (!comment) return;
    comment.content = content;
    comment.attributes = attributes;
  }

  /** Removing the last comment removes the thread. */
  removeComment(key: CommentKey): void {
    this.#comment(key)?.delete();
  }

  /**
   * Both id and path must match. With "t1" in fields "a" and "b", the key { channelId: "b",
   * threadId: "t1" } finds only the second.
   */
  #thread({ channelId, threadId }: ThreadKey): CommentThread | undefined {
    return this.#comments.threads.find(({ guid, locator }) => guid === threadId && locator.path === channelId);
  }

  #comment({ commentId, ...key }: CommentKey): Comment | undefined {
    return this.#thread(key)?.comments.find(({ guid }) => guid === commentId);
  }
}

const created = ({ guid, timestamp }: Comment) => ({ commentId: guid, createdAt: timestamp });

function orAbsent(attributes: Record<string, unknown> | undefined): Record<string, unknown> | undefined {
  return attributes && Object.keys(attributes).length ? attributes : undefined;
}
