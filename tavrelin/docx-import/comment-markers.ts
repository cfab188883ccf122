/** Comment threads of a stored document, with their marks in its HTML. */
import type { Author } from '../common/author.ts';
import type { StoredComment, StoredCommentThread } from '../document-services/base/stored-annotations.ts';
import { getValidationAuthor } from '../claim-language/validation-authors.ts';
import type { QvZip } from './qv-zip.ts';
import { makeMarkerElement, MarkerManager, type MarkerPair, type MarkerPlace } from './zip-markers.ts';

export interface NewComment {
  readonly author: Author;
  /** ISO 8601. */
  readonly timestamp: string;
  /** HTML. */
  readonly content: string;
  /** Word does not say by whom. */
  readonly isResolved?: boolean;
}

/** Threads are records of the document, which this changes in place. */
type Changeable<Thread> = { -readonly [Field in keyof Thread]: Thread[Field] };

export class CommentThreadMarkerManager extends MarkerManager {
  readonly threads: StoredCommentThread[];
  protected readonly forms = [
    { start: 'comment-start', end: 'comment-end', withId: (id: string) => `[name=${id}]` },
    { start: 'comment', end: 'comment', withId: (id: string) => `[id=${id}]` },
  ];

  constructor(zip: QvZip, threads: StoredCommentThread[]) {
    super(zip);
    this.threads = threads;
  }
  static async new(zip: QvZip): Promise<CommentThreadMarkerManager> {
    return new CommentThreadMarkerManager(zip, await zip.getCommentThreads());
  }

  protected makeMarker(name: string, end: 'start' | 'end'): Element {
    return makeMarkerElement(`comment-${end}`, { name });
  }
  getId(marker: Element): string {
    return marker.getAttribute('name')?.split(':')[0] ?? marker.id;
  }

  eachThread(): Iterable<StoredCommentThread> {
    return this.threads;
  }
  findThread(guid: string): StoredCommentThread | undefined {
    return this.threads.find((thread) => thread.guid === guid);
  }
  /** One that ends inside a tag ends behind it. */
  async newThread({ locator, ...comment }: NewComment & { readonly locator: MarkerPlace }): Promise<{
    readonly thread: StoredCommentThread;
    readonly markers: MarkerPair;
  }> {
    const guid = this.makeGUID();
    const markers = await this.insertMarker({ ...locator, guid });
    const { tag, avoidedTag } = markers.end;
    if (avoidedTag && locator.text) avoidedTag.after(tag);
    const context = { type: 'text', value: this.getMarkedText(markers.start.tag, tag) };
    const resolvedData = comment.isResolved ? { resolvedData: { at: comment.timestamp, by: comment.author } } : {};
    const thread = { guid, locator: { path: locator.path }, context, ...resolvedData, comments: [this.makeComment(comment)] };
    this.threads.push(thread);
    return { thread, markers };
  }
  /** Marks another place where it may end. */
  insertEnd(block: Element, { guid }: Pick<StoredCommentThread, 'guid'>, offset: number): Element {
    return this.splitsert(block, this.makeMarker(guid, 'end'), offset).tag;
  }
  /** Up to this end, unless it has come into another text. */
  extendThread(thread: StoredCommentThread, end: Element): void {
    const { ownerDocument: text } = end;
    const [start, ...ends] = text.querySelectorAll(this.makeSelector({ id: thread.guid }));
    if (!start || !this.isStartMarker(start)) return end.remove();
    for (const other of ends) if (other !== end) other.remove();
    const range = text.createRange();
    range.setStartAfter(start);
    range.setEndBefore(end);
    const value = Array.from(range.cloneContents().childNodes, ({ textContent }) => textContent).join('\n');
    (thread as Changeable<StoredCommentThread>).context = { type: 'text', value };
  }
  makeComment({ author, timestamp, content }: NewComment): StoredComment {
    return { guid: this.makeGUID(), author, timestamp, content };
  }
  /** Gives the comment's guid. */
  addCommentToThread(thread: StoredCommentThread, comment: StoredComment): string {
    (thread.comments as StoredComment[]).push(comment);
    return comment.guid;
  }

  async updateThreadContext(thread: StoredCommentThread, markers?: { readonly start: Element; readonly end: Element }): Promise<void> {
    const { start, end } = markers ?? (await this.getMarkersForThread(thread)) ?? {};
    if (!start) return;
    (thread as Changeable<StoredCommentThread>).context = { type: 'text', value: this.getMarkedText(start, end) };
  }
  updateThreadPath(guid: string, path: string): StoredCommentThread | null {
    const thread = this.findThread(guid);
    if (thread) thread.locator.path = path;
    return thread ?? null;
  }

  getCommentThreadsByAuthor({ uuid }: Pick<Author, 'uuid'>): StoredCommentThread[] {
    return this.threads.filter(({ comments }) => comments[0]?.author.uuid === uuid);
  }
  getThreadsByAuthorKeys(...keys: readonly string[]): StoredCommentThread[] {
    return [...new Set(keys.flatMap((key) => getValidationAuthor(key) ?? []))].flatMap((author) => this.getCommentThreadsByAuthor(author));
  }
  /** Those around exactly this text of the block. */
  findThreadsAtLocator(block: Element, { offset, text }: { readonly offset: number; readonly text: string }): StoredCommentThread[] {
    const range = block.ownerDocument.createRange();
    const isAt = (marker: Element, place: number) => {
      range.setStart(block, 0);
      range.setEndBefore(marker);
      return range.toString().length === place;
    };
    const idsAt = (start: boolean, place: number) =>
      [...block.querySelectorAll(this.makeSelector({ start }))].filter((marker) => isAt(marker, place)).map((marker) => this.getId(marker));
    const ending = new Set(idsAt(false, offset + text.length));
    return idsAt(true, offset).flatMap((id) => (ending.has(id) ? (this.findThread(id) ?? []) : []));
  }
  async getMarkersForThread({ guid, locator }: StoredCommentThread): Promise<{ readonly start: Element; readonly end: Element } | null> {
    if (!locator.path) return null;
    const { body } = await this.qvZip.loadHtml(locator.path);
    const start = body.querySelector(this.makeSelector({ id: guid, start: true }));
    const end = [...body.querySelectorAll(this.makeSelector({ id: guid, start: false }))].at(-1);
    return start && end ? { start, end } : null;
  }
}
