/** What stands on the cards beside a text: one for each comment thread, one for each change. A replacement is one change. */
import { createCache, getValue } from '@glimmer/tracking/primitives/cache';
import type { Editor, ModelRange } from 'ckeditor5';
import { onceForEach } from '../../common/once-for-each.ts';
import {
  CommentThreadAnnotation,
  SuggestionAnnotation,
  type Annotation,
  type AnnotationPosition,
  type AnnotationsManager,
} from './annotations.ts';

export interface AnnotationNote {
  /** The id of its first annotation. */
  readonly id: string;
  readonly editor: Editor;
  readonly comment?: CommentThreadAnnotation;
  /** A deletion, an insertion, or both in this order. */
  readonly changes: readonly SuggestionAnnotation[];
}

/** A text keeps its notes while others come and go: each that is new is drawn. */
const notesOf = onceForEach((manager: AnnotationsManager) => createCache(() => readNotes(manager)));

export function annotationNotes(managers: readonly AnnotationsManager[]): readonly AnnotationNote[] {
  const notes = new Map<string, AnnotationNote>(); // a comment can stand in two texts
  for (const note of managers.flatMap((manager) => getValue(notesOf(manager))!)) if (!notes.has(note.id)) notes.set(note.id, note);
  return [...notes.values()];
}

function readNotes({ annotations, newThreadId }: AnnotationsManager): readonly AnnotationNote[] {
  const notes = new Map<string, AnnotationNote>();
  let last: SuggestionAnnotation | undefined;
  for (const annotation of annotations) {
    const { threadId: id, editor } = annotation;
    if (annotation instanceof SuggestionAnnotation) {
      const first = last && isReplacement(last, annotation) ? last : undefined;
      if (first)
        notes.set(first.threadId, {
          id: first.threadId,
          editor,
          changes: first.type === 'deletion' ? [first, annotation] : [annotation, first],
        });
      else notes.set(id, { id, editor, changes: [annotation] });
      last = first ? undefined : annotation;
    } else if (annotation instanceof CommentThreadAnnotation && !notes.has(id)) {
      const { thread } = annotation;
      if (thread ? !thread.resolvedAt : id === newThreadId) notes.set(id, { id, editor, comment: annotation, changes: [] });
    }
  }
  return [...notes.values()];
}

export const annotationsOf = ({ comment, changes }: AnnotationNote): readonly Annotation[] => (comment ? [comment] : changes);

/** In one undo step. */
export function settleNote({ changes, editor }: AnnotationNote, how: 'accept' | 'reject'): void {
  editor.model.change(() => {
    for (const change of changes) change[how]();
  });
  editor.editing.view.focus();
}

/** From card to card; the words of one can hold others, or begin with them. */
export function nextAnnotation(managers: readonly AnnotationsManager[], from: AnnotationPosition, way: 1 | -1): Annotation | undefined {
  const stops = annotationNotes(managers).map((note) => annotationsOf(note)[0]!);
  if (way < 0) stops.reverse();
  const isHere = ({ editor }: Annotation) => editor === from.focusedEditor?.editor;
  const visited = stops.findLastIndex((annotation) => isHere(annotation) && annotation.isVisited);
  if (visited >= 0) return stops[visited + 1];
  const lies = way > 0 ? 'isAfter' : 'isBefore';
  return stops.find((annotation) => !(isHere(annotation) && annotation.isSelected) && annotation[lies](from));
}

function isReplacement(a: SuggestionAnnotation, b: SuggestionAnnotation): boolean {
  return a.type !== b.type && a.authorId === b.authorId && !!a.range && !!b.range && a.range.end.isEqual(b.range.start);
}

const LONGEST = 300;

/** The changed text on one line. What has no letters is named. */
export function describeRange({ model: { schema } }: Editor, range: ModelRange): string {
  let text = '';
  for (const { item, type } of range.getWalker()) {
    if (text.length > LONGEST) return `${text.slice(0, LONGEST)}…`;
    if (item.is('$textProxy')) text += item.data;
    else if (type === 'elementEnd' && item.is('element', 'tableCell')) text += ' | ';
    else if (type === 'elementEnd' && schema.isBlock(item) && schema.checkChild(item, '$text')) text += ' ¶ ';
    else if (type === 'elementStart' && item.is('element') && schema.isObject(item)) text += ` [${nameOf(item.name)}] `;
  }
  const line = text.replace(/\s+/g, ' ').replaceAll('¶ |', '|'); // a cell ends with its paragraph
  return line.replace(/[| ]+$/, '').trim() || (text && '[space]');
}

const names: Readonly<Record<string, string>> = {
  imageBlock: 'picture',
  imageInline: 'picture',
  mathml: 'formula',
  label: 'label',
  table: 'table',
};
const nameOf = (element: string) => names[element] ?? 'object';
