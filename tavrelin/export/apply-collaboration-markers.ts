/** The last step of a Word file with annotations: markers become Word comments and tracked changes. */
import { pause } from '../common/in-steps.ts';
import { CommentsAnnotator } from '../docx-library/annotations/comments-annotator.ts';
import { TrackChangesAnnotator } from '../docx-library/annotations/track-changes-annotator.ts';
import type { Docx } from '../docx-library/docx.ts';
import { makeIdIterator } from '../docx-library/id-iterator.ts';
import { setOoxAttr } from '../docx-library/ooxml-functions.ts';
import { makeTextRun } from '../docx-library/run-text.ts';
import { EXPORT_AUTHOR_PREFIX } from '../docx-import/zip-authors.ts';
import type { CommentThread } from '../editor/annotations/annotation-records.ts';
import type { CollaborationData } from '../editor/create-editor.ts';
import { markerGroups } from '../editor/marker-names.ts';
import { KELVO_MARKER, readMarkerAttributes } from './kelvo-marker.ts';
import { TrackedChangesWriter } from './word/tracked-changes-writer.ts';

/** In body, header and footer, and in the given roots of other parts. */
export async function applyCollaborationMarkers(
  docx: Docx,
  { comments, suggestions }: Pick<CollaborationData, 'comments' | 'suggestions'>,
  others: readonly Element[] = [],
): Promise<void> {
  const idIterator = makeIdIterator();
  const roots = [docx.body, docx.wDefaultHeader, docx.wDefaultFooter, ...others].filter((root) => root.querySelector(KELVO_MARKER));
  const authorOf = (name: string) => ({ idIterator, author: EXPORT_AUTHOR_PREFIX + name });

  const threads = new Map(comments.threads.map((thread) => [thread.guid, thread]));
  const writer = new CommentWriter(docx, (name) => new CommentsAnnotator(docx, authorOf(name)));
  for (const marker of docx.body.querySelectorAll(KELVO_MARKER)) {
    const { type, guid } = readMarkerAttributes(marker);
    const thread = type === markerGroups.comment ? threads.get(guid) : undefined;
    if (thread) writer.write(thread, marker);
  }

  const authors = new Map(suggestions.suggestions.map(({ author }) => [author.uuid, author.name]));
  const annotators = new Map(Array.from(authors, ([id, name]) => [id, new TrackChangesAnnotator(docx, authorOf(name))]));
  const changes = new TrackedChangesWriter(new Map(suggestions.suggestions.map((each) => [each.guid, each])), annotators);
  for (const root of roots) {
    for (const paragraph of docx.getParagraphs(root)) {
      changes.trackChangesIn(paragraph);
      await pause();
    }
    for (const marker of root.querySelectorAll(KELVO_MARKER)) marker.remove();
  }
  changes.trackTableLines();
  docx.deleteCaches();
}

class CommentWriter {
  private readonly docx: Docx;
  private readonly newAnnotator: (author: string) => CommentsAnnotator;
  private readonly annotators = new Map<string, CommentsAnnotator>();
  /** Ids of the comments of each thread whose text has begun. */
  private readonly begun = new Map<CommentThread, readonly (number | string)[]>();

  constructor(docx: Docx, newAnnotator: (author: string) => CommentsAnnotator) {
    this.docx = docx;
    this.newAnnotator = newAnnotator;
  }

  write(thread: CommentThread, marker: Element): void {
    const [first] = thread.comments;
    if (!first) return;
    const annotator = this.annotatorOf(first.author.name);
    if (readMarkerAttributes(marker).startOrEnd === 'start') {
      if (this.begun.has(thread)) return;
      const ids = this.addComments(thread);
      this.begun.set(thread, ids);
      marker.replaceWith(...ids.map((id) => annotator.makeCommentStart(id)));
    } else {
      const ids = this.begun.get(thread) ?? [];
      this.begun.set(thread, []);
      marker.replaceWith(...ids.flatMap((id) => [...annotator.makeCommentEnd(id)]));
    }
  }

  /** All but the first are replies to it. */
  private addComments({ comments, isResolved }: CommentThread): (number | string)[] {
    const ids: (number | string)[] = [];
    for (const { author, content, timestamp } of comments) {
      const annotator = this.annotatorOf(author.name);
      ids.push(annotator.appendComment(commentRuns(content), annotator.newAnnotationAttrs(timestamp), ids[0]));
      if (isResolved) setOoxAttr(this.docx.wCommentsExtended.lastElementChild!, 'w15:done', 1);
    }
    return ids;
  }

  private annotatorOf(author: string): CommentsAnnotator {
    const known = this.annotators.get(author) ?? this.newAnnotator(author);
    this.annotators.set(author, known);
    return known;
  }
}

/** A comment is one paragraph in Word; its own paragraphs are lines there. */
function commentRuns(html: string): Element[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const paragraphs = Array.from(body.querySelectorAll('p, li'), ({ textContent }) => textContent);
  const lines = paragraphs.length ? paragraphs : body.textContent.split('\n');
  return lines.map((line, index) => makeTextRun(`${index ? '\r' : ''}${line}`));
}
