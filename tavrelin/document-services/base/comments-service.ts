/** The document's comment threads, stored in comments.json. Editors hold markers with the thread's `guid`. */
import { tracked } from '@glimmer/tracking';
import type { Author } from '../../common/author.ts';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { AnnotationLocator, Comment, CommentThread, CommentThreads } from '../../editor/annotations/annotation-records.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { DocumentService, DocumentServiceEvents } from './document-service.ts';
import { hasEntry, readCommentThreads, type StoredComment, type StoredComments, type StoredCommentThread } from './stored-annotations.ts';

export class CommentsService extends EventEmitter<DocumentServiceEvents> implements DocumentService, CommentThreads {
  readonly author: Author;
  @tracked threads: readonly DocumentCommentThread[] = [];

  constructor(author: Author) {
    super();
    this.author = author;
  }

  createThread(guid: string, locator: AnnotationLocator, context?: unknown, attributes?: Record<string, unknown>): DocumentCommentThread {
    // A new thread takes the same form as a stored one, so one constructor serves both. It starts
    // without comments; `addComment` brings the first.
    const thread = new DocumentCommentThread(this, { guid, locator, context, ...(attributes && { attributes }), comments: [] });
    this.threads = [...this.threads, thread];
    this.setDirty();
    return thread;
  }

  deleteThread(thread: CommentThread): void {
    const threads = this.threads.filter((other) => other !== thread);
    // Threads are compared by identity. One that is not in the list, such as one deleted before,
    // leaves the length as it was, and the document is not marked dirty for nothing.
    if (threads.length === this.threads.length) return;
    this.threads = threads;
    this.setDirty();
  }

  setDirty(): void {
    this.fire('dirty');
  }

  /**
   * All three ways in share one reader, so the load, reload and merge methods below get the same
   * kind of data.
   */
  readonly prepareLoadFromFilesystem = readCommentThreads;
  readonly prepareReloadFromFilesystem = readCommentThreads;
  readonly prepareMergeFromFilesystem = readCommentThreads;

  /**
   * Fires no 'dirty': what was just read from the files needs no writing.
   */
  loadFromFilesystem(threads: readonly StoredCommentThread[]): void {
    this.threads = this.restore(threads);
  }
  reloadFromFilesystem(threads: readonly StoredCommentThread[]): void {
    this.threads = this.restore(threads);
  }
  mergeFromFilesystem(threads: readonly StoredCommentThread[]): void {
    this.threads = [...this.threads, ...this.restore(threads)];
    // Unlike loading, merging leaves the service with threads that its own file does not hold yet,
    // so they need writing.
    this.setDirty();
  }

  /** After the texts: threads of deleted texts are left out. */
  writeToFilesystem(filesystem: Filesystem): void {
    // A thread that is left out here stays in `threads`, so a later write includes it again if its
    // text is back by then.
    const threads = this.threads.filter(({ locator }) => hasEntry(filesystem, locator)).map((thread) => thread.toJSON());
    filesystem.createFile(entryPaths.comments).setJson({ threads } satisfies StoredComments);
  }

  private restore(threads: readonly StoredCommentThread[]): DocumentCommentThread[] {
    return threads.map((thread) => new DocumentCommentThread(this, thread));
  }
}

class DocumentCommentThread implements CommentThread {
  readonly service: CommentsService;
  readonly guid: string;
  /**
   * Locator, context and attributes are plain fields: assigning one neither redraws anything nor
   * marks the document dirty.
   */
  locator: AnnotationLocator;
  context: unknown;
  attributes: Record<string, unknown> | undefined;
  @tracked resolvedData: CommentThread['resolvedData'];
  @tracked comments: readonly DocumentComment[];

  constructor(service: CommentsService, { guid, locator, context, attributes, resolvedData, comments }: StoredCommentThread) {
    this.service = service;
    this.guid = guid;
    this.locator = locator;
    this.context = context;
    this.attributes = attributes;
    // Stored dates are text and become `Date` objects here; `toJSON` turns them back. Undefined
    // stays undefined and means that the thread is open.
    this.resolvedData = resolvedData && { at: new Date(resolvedData.at), by: resolvedData.by };
    this.comments = comments.map((comment) => new DocumentComment(this, comment));
  }

  get isResolved(): boolean {
    return !!this.resolvedData;
  }

  addComment(guid: string, content: string, attributes: Record<string, unknown> = {}, author = this.service.author): DocumentComment {
    // The time goes through its stored text form, since the constructor of a comment expects that
    // and parses it.
    const comment = new DocumentComment(this, { guid, author, timestamp: new Date().toISOString(), content, attributes });
    this.comments = [...this.comments, comment];
    this.service.setDirty();
    return comment;
  }

  deleteComment(comment: Comment): void {
    this.comments = this.comments.filter((other) => other !== comment);
    this.service.setDirty();
    // A thread does not outlive its last comment. With one comment, the list becomes empty,
    // 'dirty' fires, then the service drops the thread and 'dirty' fires a second time.
    if (!this.comments.length) this.delete();
  }

  resolve(): void {
    // Resolving a thread that is already resolved replaces the date and the person.
    this.resolvedData = { at: new Date(), by: this.service.author };
    this.service.setDirty();
  }
  reopen(): void {
    this.resolvedData = undefined;
    this.service.setDirty();
  }
  delete(): void {
    this.service.deleteThread(this);
  }

  toJSON(): StoredCommentThread {
    const { guid, locator, context, attributes, resolvedData, comments } = this;
    // Absent attributes and resolution are left out as keys, not written as undefined.
    return {
      guid,
      locator,
      context,
      ...(attributes && { attributes }),
      ...(resolvedData && { resolvedData: { at: resolvedData.at.toISOString(), by: resolvedData.by } }),
      comments: comments.map((comment) => comment.toJSON()),
    };
  }
}

class DocumentComment implements Comment {
  readonly thread: DocumentCommentThread;
  readonly guid: string;
  readonly author: Author;
  readonly timestamp: Date;
  attributes: Record<string, unknown>;
  /**
   * Private, so that changes from outside pass through the `content` setter, which marks the
   * document dirty. The constructor assigns this field directly, so loading comments fires
   * nothing.
   */
  @tracked private html: string;

  constructor(thread: DocumentCommentThread, { guid, author, timestamp, content, attributes = {} }: StoredComment) {
    this.thread = thread;
    this.guid = guid;
    this.author = author;
    // The text must be one that `Date` can parse: `toISOString` throws on an invalid date when the
    // comment is written.
    this.timestamp = new Date(timestamp);
    this.html = content;
    this.attributes = attributes;
  }

  get content(): string {
    return this.html;
  }
  set content(content: string) {
    this.html = content;
    this.thread.service.setDirty();
  }

  delete(): void {
    this.thread.deleteComment(this);
  }

  toJSON(): StoredComment {
    const { guid, author, timestamp, content, attributes } = this;
    return { guid, author, timestamp: timestamp.toISOString(), content, attributes };
  }
}
