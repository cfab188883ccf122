/** The editors on screen, which one has the focus, and the comments and suggestions of all of them. */
import Service from '@ember/service';
import { tracked } from '@glimmer/tracking';
import type { Editor, ModelDocumentSelection, ModelRange } from 'ckeditor5';
import { timeout } from 'ember-concurrency';
import { environment } from '../common/environment.ts';
import { EventEmitter } from '../common/event-emitter.ts';
import { captureException } from '../common/report.ts';
import type { AnnotationsManager } from '../editor/annotations/annotations.ts';
import type { EditorService as EditorServiceContract, EditorServiceEvents } from '../editor/editor-service.ts';
import type { EditorCommandViews, EditorSurface, FocusOptions } from '../editor/editor-surface.ts';
import { isSameLocator, type Locator } from '../editor/locator.ts';

const noCommands: EditorCommandViews = {};
/** Some twenty texts get their editors after each scroll, and a click waits for its own. */
const SHOW_MS = 100;

export default class EditorService extends Service implements EditorServiceContract {
  readonly changeDebounceTime = environment.changeDebounceTime;

  private readonly surfaces = new Set<EditorSurface>();
  private readonly managers = new Set<AnnotationsManager>();
  /** A new object when templates are to read the lists again. */
  @tracked private lists = {};
  private isShowing = false;
  private readonly sortSurfaces = documentOrder(({ editor }: EditorSurface) => editor.sourceElement);
  private readonly sortManagers = documentOrder(({ sourceElement }: AnnotationsManager) => sourceElement);
  @tracked private focused: EditorSurface | null = null;
  @tracked private active: AnnotationsManager | null = null;
  /** The same two for code that runs while the page is drawn, which must not read what it writes. */
  peekFocusedEditor: EditorSurface | null = null;
  private peekActive: AnnotationsManager | null = null;
  private focusedSelection: ModelDocumentSelection | undefined;
  private focusOnRegister: { readonly locator: Locator; readonly options: FocusOptions | undefined } | undefined;

  private readonly events = new EventEmitter<EditorServiceEvents>();
  readonly on: EventEmitter<EditorServiceEvents>['on'] = (name, handler) => this.events.on(name, handler);
  readonly off: EventEmitter<EditorServiceEvents>['off'] = (name, handler) => this.events.off(name, handler);
  readonly fire: EventEmitter<EditorServiceEvents>['fire'] = (name, ...args) => this.events.fire(name, ...args);

  get focusedEditor(): EditorSurface | null {
    return this.focused;
  }
  get commands(): EditorCommandViews {
    return this.focused?.commands ?? noCommands;
  }
  get selectionRange(): ModelRange | null {
    return this.focused?.selectionRange ?? null;
  }

  get editors(): readonly EditorSurface[] {
    void this.lists;
    return this.sortSurfaces(this.surfaces);
  }
  get annotationsManagers(): readonly AnnotationsManager[] {
    void this.lists;
    return this.sortManagers(this.managers);
  }
  get annotations() {
    return this.annotationsManagers.flatMap(({ annotations }) => annotations);
  }
  get commentThreads() {
    return this.annotationsManagers.flatMap(({ commentThreads }) => commentThreads);
  }
  get suggestions() {
    return this.annotationsManagers.flatMap(({ suggestions }) => suggestions);
  }
  get activeAnnotations(): AnnotationsManager | null {
    return this.active;
  }
  get selectedCommentThreads() {
    return this.active?.selectedCommentThreads ?? [];
  }
  get selectedSuggestions() {
    return this.active?.selectedSuggestions ?? [];
  }

  flushChanges(): void {
    this.fire('flushChanges');
  }

  focusEditor(locator: Locator, options?: FocusOptions): void {
    const surface = this.getEditor(locator);
    if (surface) surface.takeFocus(options).catch(captureException);
    else this.focusOnRegister = { locator, options };
  }

  getEditor(locator: Locator): EditorSurface | undefined {
    return [...this.surfaces].find((surface) => isSameLocator(surface.locator, locator));
  }

  getEditorContaining(node: Node): EditorSurface | undefined {
    return [...this.surfaces].find(({ editor }) => editor?.sourceElement.contains(node));
  }

  /** Once for all that come in this time. Not as a task, whose states would have the page drawn again. */
  private async showNew(): Promise<void> {
    if (this.isShowing) return;
    this.isShowing = true;
    await timeout(SHOW_MS);
    this.isShowing = false;
    if (!this.isDestroying) this.lists = {};
  }

  registerEditor(surface: EditorSurface): void {
    this.surfaces.add(surface);
    void this.showNew();
    const { focusOnRegister: request } = this;
    if (request && isSameLocator(surface.locator, request.locator)) {
      this.focusOnRegister = undefined;
      surface.takeFocus(request.options).catch(captureException);
    }
    this.fire('didCreateEditor', surface.editor);
  }

  unregisterEditor(surface: EditorSurface, editor: Editor): void {
    this.fire('willDestroyEditor', editor);
    if (!this.surfaces.delete(surface)) captureException('Editor not registered');
    this.lists = {};
    if (surface === this.peekFocusedEditor) this.setFocusedEditor(null);
  }

  registerAnnotations(manager: AnnotationsManager): void {
    this.managers.add(manager);
    void this.showNew();
  }

  unregisterAnnotations(manager: AnnotationsManager): void {
    if (!this.managers.delete(manager)) captureException('Annotations manager not registered');
    this.lists = {};
    this.onDeactivateAnnotations(manager);
  }

  onChange(): void {
    this.fire('editorChanged');
  }

  onFocus(surface: EditorSurface): void {
    this.setFocusedEditor(surface);
    this.fire('editorFocused', surface);
  }

  onBlur(surface: EditorSurface): void {
    if (surface !== this.peekFocusedEditor) return;
    this.setFocusedEditor(null);
    this.fire('editorBlurred', surface);
  }

  onActivateAnnotations(manager: AnnotationsManager): void {
    this.active = this.peekActive = manager;
  }

  onDeactivateAnnotations(manager: AnnotationsManager): void {
    if (manager === this.peekActive) this.active = this.peekActive = null;
  }

  private setFocusedEditor(surface: EditorSurface | null): void {
    const events = ['change:range', 'change:attribute'] as const;
    for (const name of events) this.focusedSelection?.off(name, this.onSelectionChanged);
    this.focusedSelection = surface?.editor.model.document.selection;
    for (const name of events) this.focusedSelection?.on(name, this.onSelectionChanged);
    this.focused = this.peekFocusedEditor = surface;
    this.onSelectionChanged();
  }

  private readonly onSelectionChanged = (): void => this.fire('onSelectionChanged');
}

/** Asked for at each key. What was in order is soon in order again, so it begins with the order of the last time. */
function documentOrder<Item>(elementOf: (item: Item) => Node): (items: ReadonlySet<Item>) => readonly Item[] {
  let before: readonly Item[] = [];
  return (items) => {
    before = [...new Set([...before.filter((item) => items.has(item)), ...items])].sort((a, b) => {
      const position = elementOf(a).compareDocumentPosition(elementOf(b));
      if (position & Node.DOCUMENT_POSITION_FOLLOWING) return -1;
      return position & Node.DOCUMENT_POSITION_PRECEDING ? 1 : 0;
    });
    return before;
  };
}
