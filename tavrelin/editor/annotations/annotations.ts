/** The comment threads and suggestions of the editors on screen, one annotation per marker. */
import { tracked } from '@glimmer/tracking';
import { DomEmitterMixin, type Editor, type Marker, type ModelRange } from 'ckeditor5';
import type { ThreadData, ThreadKey } from './comment-threads.ts';
import type { RichTextEditor } from '../create-editor.ts';
import type { EditorSurface } from '../editor-surface.ts';
import { markersAt } from '../markers/markers-at.ts';
import { markerGroup, markerGroups, markerThreadId, type SuggestionType } from '../marker-names.ts';
import { tagDataOf } from '../tagging/tag.ts';

export interface AnnotationPosition {
  readonly focusedEditor: EditorSurface | null;
  /** Counts while no editor is focused. */
  readonly domRange?: Range | null;
}

/** Fired on the marked words when a command has led to them, with the thread's id. */
export const ANNOTATION_SHOWN = 'annotationshown';

export abstract class Annotation {
  readonly editor: Editor;
  /** The id of the comment thread or suggestion. A thread marked in two places has two annotations. */
  readonly threadId: string;
  protected readonly markerName: string;

  /** Takes the name of the thread's first marker. */
  constructor(editor: Editor, markerName: string) {
    this.editor = editor;
    this.markerName = markerName;
    this.threadId = markerThreadId(markerName);
  }

  get marker(): Marker | undefined {
    return this.editor.model.markers.get(this.markerName) ?? undefined;
  }
  get range(): ModelRange | undefined {
    return this.marker?.getRange();
  }
  get markerElement(): HTMLElement | undefined {
    const { marker, editor } = this;
    const [element] = (marker && editor.editing.mapper.markerNameToElements(marker.name)) ?? [];
    return element && (editor.editing.view.domConverter.mapViewToDom(element) as HTMLElement | undefined);
  }
  get isSelected(): boolean {
    const { range, editor } = this;
    return !!range && [...editor.model.document.selection.getRanges()].some((selected) => range.isIntersecting(selected));
  }

  /** Are these words selected and no others? So they are after `focus`. */
  get isVisited(): boolean {
    return !!this.range?.isEqual(this.editor.model.document.selection.getFirstRange()!);
  }

  /** Selects the marked text and scrolls to it. */
  focus(): void {
    const { range, editor } = this;
    if (!range) return;
    editor.editing.view.focus();
    editor.model.change((writer) => writer.setSelection(range));
    this.markerElement?.scrollIntoView({ block: 'center' });
    this.markerElement?.dispatchEvent(new CustomEvent(ANNOTATION_SHOWN, { bubbles: true, detail: this.threadId }));
  }

  isBefore(position: AnnotationPosition): boolean {
    return this.compareWith(position) < 0;
  }
  isAfter(position: AnnotationPosition): boolean {
    return this.compareWith(position) > 0;
  }

  /** Zero also for what cannot be compared. */
  private compareWith({ focusedEditor, domRange }: AnnotationPosition): number {
    const { range, markerElement, editor } = this;
    if (!range || !markerElement) return 0;
    if (focusedEditor?.editor === editor) {
      const order = range.start.compareWith(editor.model.document.selection.focus!);
      return order === 'before' ? -1 : order === 'after' ? 1 : 0;
    }
    const other = (focusedEditor?.editor.sourceElement ?? domRange)?.getBoundingClientRect();
    const own = markerElement.getBoundingClientRect();
    return other ? own.top - other.top || own.left - other.left : 0;
  }
}

export class CommentThreadAnnotation extends Annotation {
  get key(): ThreadKey {
    return { channelId: this.editor.config.get('collaboration')?.channelId ?? '', threadId: this.threadId };
  }
  get thread(): ThreadData | null {
    const { threadId, channelId } = this.key;
    return this.editor.plugins.get('CommentsRepository').getCommentThread(threadId, channelId);
  }

  remove(): void {
    this.editor.plugins.get('CommentsRepository').removeCommentThread(this.key);
  }
}

export class SuggestionAnnotation extends Annotation {
  get type(): SuggestionType {
    return this.markerName.split(':')[1] as SuggestionType;
  }
  get authorId(): string {
    return this.markerName.split(':').at(-1)!;
  }

  accept(): void {
    this.editor.execute('acceptSuggestion', this.threadId);
  }
  reject(): void {
    this.editor.execute('discardSuggestion', this.threadId);
  }
}

const groups = [
  [markerGroups.comment, CommentThreadAnnotation],
  [markerGroups.suggestion, SuggestionAnnotation],
] as const;
const isAnnotation = (markerName: string) => groups.some(([group]) => group === markerGroup(markerName));

/** The annotations of one displayed editor, in text order. Templates that read the lists render again when they change. */
export class AnnotationsManager {
  readonly editor: RichTextEditor;
  /** The comment thread just begun, which is stored with its first comment. */
  @tracked newThreadId: string | undefined;
  /** Selected alone, though its words may hold others. */
  @tracked visitedThreadId: string | undefined;
  /** Also a change that only begins or ends at the caret: no caret stands within a comma. */
  @tracked isAtSuggestion = false;
  /** Renewed with what menus ask of the selection, so that they are built anew: whether it is empty, and which tags it touches. */
  @tracked private selectionKind = {};
  private selectionLooks = '';
  private readonly all = new AnnotationList();
  private readonly selected = new AnnotationList();
  private readonly listener = new (DomEmitterMixin())();

  constructor(editor: RichTextEditor) {
    this.editor = editor;
    const { document } = editor.model;
    this.listener.listenTo(document.selection, 'change:range', () => {
      this.updateSelected();
      this.updateSelectionKind();
    });
    // once per change, however many markers it touches: a long text loads with thousands
    this.listener.listenTo(document, 'change', () => {
      if (document.differ.getChangedMarkers().some(({ name }) => isAnnotation(name))) this.update();
    });
    const addThread = editor.commands.get('addCommentThread');
    if (addThread)
      this.listener.listenTo(addThread, 'execute', ({ return: id }) => void (this.newThreadId = id as string), { priority: 'low' });
    this.update();
  }

  get sourceElement(): HTMLElement {
    return this.editor.sourceElement;
  }
  get selectionRange(): ModelRange | null {
    void this.selectionKind;
    return this.editor.model.document.selection.getFirstRange();
  }
  get annotations(): readonly Annotation[] {
    return this.all.items;
  }
  get commentThreads(): readonly CommentThreadAnnotation[] {
    return this.annotations.filter((annotation) => annotation instanceof CommentThreadAnnotation);
  }
  get suggestions(): readonly SuggestionAnnotation[] {
    return this.annotations.filter((annotation) => annotation instanceof SuggestionAnnotation);
  }
  get selectedAnnotations(): readonly Annotation[] {
    return this.selected.items;
  }
  get selectedCommentThreads(): readonly CommentThreadAnnotation[] {
    return this.selectedAnnotations.filter((annotation) => annotation instanceof CommentThreadAnnotation);
  }
  get selectedSuggestions(): readonly SuggestionAnnotation[] {
    return this.selectedAnnotations.filter((annotation) => annotation instanceof SuggestionAnnotation);
  }

  destroy(): void {
    this.listener.stopListening();
  }

  private update(): void {
    const { editor } = this;
    const found = groups.flatMap(([group, Kind]) => {
      const first = new Map<string, string>();
      return Array.from(editor.model.markers.getMarkersGroup(group), (marker) => {
        const id = markerThreadId(marker.name);
        if (!first.has(id)) first.set(id, marker.name);
        return { annotation: new Kind(editor, first.get(id)!), start: marker.getStart() };
      });
    });
    // deleted text keeps its markers, for undo
    const shown = found.filter(({ start }) => start.root.rootName !== '$graveyard');
    shown.sort((a, b) => (a.start.isBefore(b.start) ? -1 : a.start.isAfter(b.start) ? 1 : 0));
    this.all.replace(shown.map(({ annotation }) => annotation));
    this.updateSelected();
  }

  private updateSelectionKind(): void {
    const range = this.editor.model.document.selection.getFirstRange()!;
    const { start, end, isCollapsed } = range;
    const ends = [start.textNode ?? start.nodeAfter, end.textNode ?? end.nodeBefore];
    const looks = [isCollapsed, hasWords(range), start.parent === end.parent, ...ends.map((node) => tagDataOf(node)?.value)].join();
    if (looks === this.selectionLooks) return;
    this.selectionLooks = looks;
    this.selectionKind = {};
  }

  private updateSelected(): void {
    const { model } = this.editor;
    const ranges = [...model.document.selection.getRanges()];
    const markers = new Set(groups.flatMap(([group]) => ranges.flatMap((range) => markersAt(model, range, group))));
    const near = this.all.peek().filter((annotation) => markers.has(annotation.marker!));
    this.selected.replace(near.filter((annotation) => annotation.isSelected));
    const touches = ({ start, end }: ModelRange) => ranges.some((range) => !start.isAfter(range.end) && !end.isBefore(range.start));
    const isAtSuggestion = near.some((annotation) => annotation instanceof SuggestionAnnotation && touches(annotation.range!));
    if (isAtSuggestion !== this.isAtSuggestion) this.isAtSuggestion = isAtSuggestion;
    const visited = this.selected.peek().find((annotation) => annotation.isVisited)?.threadId;
    if (visited !== this.visitedThreadId) this.visitedThreadId = visited;
  }
}

function hasWords(range: ModelRange): boolean {
  for (const item of range.getItems()) if (item.is('$textProxy') && item.data.trim()) return true;
  return false;
}

/** Counts as changed only when it names other threads. */
class AnnotationList {
  @tracked private revision = {};
  private current: readonly Annotation[] = [];

  get items(): readonly Annotation[] {
    void this.revision;
    return this.current;
  }

  peek(): readonly Annotation[] {
    return this.current;
  }

  replace(items: readonly Annotation[]): void {
    const { current } = this;
    this.current = items;
    if (items.length !== current.length || items.some(({ threadId }, index) => threadId !== current[index]!.threadId)) this.revision = {};
  }
}
