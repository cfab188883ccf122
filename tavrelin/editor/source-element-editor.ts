/** An editor with one root that edits a page element in place. It has no toolbar: the screens bring their own. */
import {
  Editor,
  EditorUI,
  EditorUIView,
  InlineEditableUIView,
  normalizeRootsConfig,
  secureSourceElement,
  SelectionObserver,
  verifyRootElements,
  type EditingView,
  type EditorConfig,
} from 'ckeditor5';
import { FOCUS_RETURN } from '../../tarnel/keep-focus.ts';

/** An element that is gone does not hold its editor. */
const editors = new WeakMap<Element, SourceElementEditor>();

export const getEditorForElement = (element: Element): SourceElementEditor | undefined => editors.get(element);

const noBorder = { borderStyle: 'none', borderWidth: '', borderColor: '' };

export class SourceElementEditor extends Editor {
  static override get editorName(): `${string}Editor` {
    return 'SourceElementEditor';
  }
  /** A list item holds one block. What stands between two items leaves their levels alone. */
  static override defaultConfig: EditorConfig = {
    licenseKey: 'GPL',
    list: { multiBlock: false, enableSkipLevelLists: true, enableListItemMarkerFormatting: false },
    table: { tableProperties: { defaultProperties: noBorder }, tableCellProperties: { defaultProperties: noBorder } },
  };

  readonly sourceElement: HTMLElement;
  override readonly ui: SourceElementUI;

  constructor(element: HTMLElement, config: EditorConfig = {}) {
    if (!element) throw new Error('Cannot create an editor without a source element');
    super({ ...config, initialData: config.initialData ?? '' });
    this.sourceElement = element;
    normalizeRootsConfig(element, this.config);
    secureSourceElement(this, element);
    editors.set(element, this);
    this.model.document.createRoot();
    this.ui = new SourceElementUI(this);
  }

  /** With `text`, it is made ahead for a text that is not known yet, and waits for its settings. */
  static override async create(
    element: HTMLElement,
    config: EditorConfig = {},
    text?: Promise<EditorConfig>,
  ): Promise<SourceElementEditor> {
    const editor = new this(element, config);
    try {
      await editor.initPlugins();
      verifyRootElements(editor);
      if (!editor.plugins.has('TagProcessing')) editor.ui.init(); // nobody sees hidden fields
      const { initialData = editor.config.get('roots')!.main!.initialData!, ...own } = (await text) ?? {};
      editor.config.set(own);
      await editor.data.init(initialData);
      editor.fire('ready');
    } catch (error) {
      editor.state = 'ready'; // else its end would wait for that
      await editor.destroy().catch(() => {}); // plugins that never began may fail to end
      throw error;
    }
    return editor;
  }

  /** Ids of list items last only as long as the editor: they are not saved. */
  override getData(options: Record<string, unknown> = {}): string {
    return super.getData({ skipListItemIds: true, ...options });
  }

  override async destroy(): Promise<void> {
    editors.delete(this.sourceElement);
    if (this.state === 'initializing') await new Promise((ready) => this.once('ready', ready));
    this.ui.destroy();
    await super.destroy();
  }
}

class SourceElementUIView extends EditorUIView {
  override readonly editable: InlineEditableUIView;

  constructor(editor: SourceElementEditor) {
    super(editor.locale);
    const { label } = editor.config.get('roots')!.main!;
    this.editable = new InlineEditableUIView(editor.locale, editor.editing.view, editor.sourceElement, { label });
  }

  override render(): void {
    super.render();
    this.registerChild(this.editable);
  }
}

class SourceElementUI extends EditorUI {
  override readonly view: SourceElementUIView;

  constructor(editor: SourceElementEditor) {
    super(editor);
    this.view = new SourceElementUIView(editor);
    leaveSignInPlace(this);
  }

  override get element(): HTMLElement | null {
    return this.view.editable.element;
  }

  init(): void {
    const { editable } = this.view;
    const editing = this.editor.editing.view;
    editable.name = editing.document.getRoot()!.rootName;
    this.view.render();
    this.setEditableElement(editable.name, editable.element!);
    editable.bind('isFocused').to(this.focusTracker);
    editing.attachDomRoot(editable.element!);
    hearOwnSelection(editing, editable.element!);
    readCaretAtKeys(editing);
    editable.element!.addEventListener(FOCUS_RETURN, (event) => {
      event.preventDefault();
      editing.focus();
    });
    this.fire('ready');
  }

  override destroy(): void {
    super.destroy();
    const editing = this.editor.editing.view;
    const { editable } = this.view;
    if (editing.getDomRoot(editable.name!)) editing.detachDomRoot(editable.name!);
    this.view.destroy();
  }
}

/**
 * The engine would put its sign below the text anew at every key, and lay out the page for it. The kit gives it a fixed place, and
 * it comes when the caret is there.
 */
function leaveSignInPlace({ editor, poweredBy }: EditorUI): void {
  const sign = poweredBy as unknown as { _showBalloon(): void; _showBalloonThrottled(): void };
  const show = sign._showBalloon.bind(sign);
  let delay = 0;
  sign._showBalloon = () => {
    clearTimeout(delay);
    delay = window.setTimeout(() => editor.state === 'ready' && show());
  };
  sign._showBalloonThrottled = Object.assign(() => {}, { cancel: () => clearTimeout(delay) });
}

interface EngineSelectionObserver {
  _handleSelectionChange(): void;
  _documentIsSelectingInactivityTimeoutDebounced(): void;
}
const selectionObserver = (view: EditingView) => view.getObserver(SelectionObserver) as unknown as EngineSelectionObserver;

const views = new WeakMap<Node, EditingView>();
let lastView: EditingView | undefined;

/** Each editor would read the page's selection whenever any caret moves: 12 ms a key on a page of 300. Only two need to know. */
function hearOwnSelection(view: EditingView, element: HTMLElement): void {
  view.getObserver(SelectionObserver)!.stopListening(document, 'selectionchange');
  views.set(element, view);
  document.addEventListener('selectionchange', tellSelection); // the same function is added once
}

function tellSelection(): void {
  let node = getSelection()?.anchorNode;
  while (node && !views.has(node)) node = node.parentNode;
  const view = node ? views.get(node) : undefined;
  for (const each of new Set([lastView, view])) {
    if (!each || each.document.isComposing) continue;
    selectionObserver(each)._handleSelectionChange();
    selectionObserver(each)._documentIsSelectingInactivityTimeoutDebounced();
  }
  lastView = view;
}

/** Browsers tell of a moved caret late: Enter right after End would split the line where the caret had been. */
function readCaretAtKeys(view: EditingView): void {
  const read = () => {
    if (!view.document.isComposing) selectionObserver(view)._handleSelectionChange();
  };
  view.document.on('keydown', read, { priority: 'highest' });
}
