/**
 * Holds many hidden fields in one editor, each in a `container` element under the root.
 * Nothing here can be undone: the fields belong to objects of the document, not to a text.
 */
import {
  AttributeOperation,
  InsertOperation,
  MarkerOperation,
  MoveOperation,
  Paragraph,
  Plugin,
  priorities,
  type Editor,
  type Model,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelPosition,
  type ModelRange,
  type ModelWriter,
  type Operation,
  type ViewDowncastWriter,
  type ViewEditableElement,
} from 'ckeditor5';
import { addTrackedCommand } from '../function-command.ts';
import type { TaggableSet } from '../taggable.ts';
import { CONTAINER, readHtml, writeHtml } from './container-html.ts';

/** The engine keeps all operations and all removed text, for an undo: 4 MB each time that a long section wakes and sleeps again. */
const KEPT_OPERATIONS = 1000;

/** Looking for names in more of them at once would keep the page waiting. */
const LETTERS_PER_STEP = 15_000;

export type ContainerChange = 'content' | 'tags';

/**
 * Fires "change:containers" on the editor with the ids of the fields that changed.
 * Each field hears of itself by "container:<id>": with thousands of them, one event for all would ask all at every change.
 */
export class TagProcessing extends Plugin {
  static get pluginName() {
    return 'TagProcessing' as const;
  }
  static get requires() {
    return [Paragraph] as const;
  }

  private readonly changed = new Set<string>();

  init(): void {
    const { editor } = this;
    const { model, conversion } = editor;
    model.schema.register(CONTAINER, { allowWhere: 'paragraph', allowContentOf: '$root', allowAttributes: 'id', isBlock: true });
    conversion.for('upcast').elementToElement({
      view: CONTAINER,
      model: (view, { writer }) => writer.createElement(CONTAINER, { id: view.getAttribute('id') }),
    });
    conversion.for('downcast').elementToElement({
      model: CONTAINER,
      view: (container, { writer }) => writer.createContainerElement(CONTAINER, { id: container.getAttribute('id') }),
    });

    addTrackedCommand(editor, 'updateContainer', (_editor, id: string, content: string | ModelDocumentFragment | null) => {
      // for a field that is made and changed in one change, the engine only tells that it was made
      if (findContainer(editor, id)) this.changed.add(id);
      updateContainer(editor, id, content);
    });
    addTrackedCommand(editor, 'getContainer', findContainer);
    addTrackedCommand(editor, 'getContainerHtml', (_editor, id: string) => {
      const container = findContainer(editor, id);
      return container ? writeHtml(editor, container) : null;
    });
    addTrackedCommand(editor, 'findAndTagInContainer', (_editor, container: ModelElement, taggables: TaggableSet) =>
      model.enqueueChange({ isUndoable: false }, () => {
        editor.execute('findAndTag', model.createRangeIn(container), allowedIn(editor, container, taggables));
      }),
    );
    addTrackedCommand(editor, 'findAndTagInAllContainers', (_editor, taggables: TaggableSet, blocks?: ModelElement[]) =>
      model.enqueueChange({ isUndoable: false }, () => {
        const rest = blocks ?? listContainerBlocks(model);
        let letters = blocks ? LETTERS_PER_STEP : Infinity;
        while (rest.length && letters > 0) {
          const first = rest.pop()!;
          let last = first;
          for (letters -= first.maxOffset; letters > 0 && rest.at(-1)?.parent === first.parent; letters -= last.maxOffset)
            last = rest.pop()!;
          const container = first.parent as ModelElement | null;
          if (!container || container !== last.parent || container.root.rootName === '$graveyard') continue; // gone since
          const range = model.createRange(model.createPositionBefore(first), model.createPositionAfter(last));
          editor.execute('findAndTag', range, allowedIn(editor, container, taggables));
        }
      }),
    );

    this.listenTo(model.markers, 'update', (_event, marker, oldRange: ModelRange | null, newRange: ModelRange | null) => {
      if (oldRange === newRange) return; // it is only drawn again
      const id = marker.affectsData && containerIdAt((newRange ?? oldRange)?.start);
      if (id) this.changed.add(id);
    });
    this.listenTo(model.document, 'change:data', () => {
      for (const change of model.document.differ.getChanges()) {
        const places = change.type === 'attribute' ? [change.range.start, change.range.end] : 'position' in change ? [change.position] : [];
        for (const id of places.map(containerIdAt)) if (id) this.changed.add(id);
      }
      if (!this.changed.size) return;
      const ids = [...this.changed];
      this.changed.clear();
      editor.fire('change:containers', ids);
      const announce = () => ids.forEach((id) => editor.fire(`container:${id}`, 'content' satisfies ContainerChange));
      if (ids.length > 1)
        fillTogether(editor, announce); // what follows from many changes is one change too
      else announce();
    });
    editor.editing.view.change(makeNothingEditable);
    this.listenTo(model, '_afterChanges', () => forgetHistory(model), { priority: 'lowest' });
    editor.data.once('init', () => askCommandsLate(editor), { priority: 'highest' });
    // Looking for a place for the caret would take as long as all the rest
    editor.once('ready', () => {
      model.enqueueChange({ isUndoable: false }, (writer) => writer.setSelection(model.document.selection.getFirstRange()));
      // Nor is there a selection to see, and the engine would tell every table cell of it at each change
      for (const step of ['cleanSelection', 'selection'] as const)
        editor.editing.downcastDispatcher.on(step, (event) => event.stop(), { priority: 'highest' });
    });
  }

  afterInit(): void {
    const { editor } = this;
    // Formats, new markers and changes of copies move nothing, but the engine asks every marker each time: with a thousand of them, for seconds
    this.listenTo(
      editor.model,
      'applyOperation',
      (event, [operation]) => {
        const isHarmless = !operation.isDocumentOperation || operation instanceof AttributeOperation;
        if (isHarmless || (operation instanceof MarkerOperation && operation.newRange)) event.stop();
      },
      { priority: 'low' },
    );
    if (!editor.plugins.has('TaggingEditing')) return;
    this.listenTo(editor.plugins.get('TaggingEditing'), 'change:tags', (_event, operation: Operation) => {
      for (const id of new Set(placesOf(operation).map(containerIdAt)))
        if (id) editor.fire(`container:${id}`, 'tags' satisfies ContainerChange);
    });
  }
}

/**
 * Cells of tables and captions are elements like any other here. Editable ones follow the selection for as long as the editor
 * lives, and the engine (49.2) never lets go of them, nor of the text around them.
 */
function makeNothingEditable(writer: ViewDowncastWriter): void {
  writer.createEditableElement = (name, attributes) => writer.createContainerElement(name, attributes) as unknown as ViewEditableElement;
}

/** Markers in removed text would lose their places with it. */
function forgetHistory({ document, markers }: Model): void {
  const { history, graveyard, version } = document;
  if (history.getOperations().length < KEPT_OPERATIONS) return;
  history.reset();
  history.version = version;
  const isMarked = [...markers].some((marker) => marker.getStart().root === graveyard);
  if (!isMarked) graveyard._removeChildren(0, graveyard.childCount);
}

/** No button shows whether a command may run here. Asking all of them at every change would take a fifth of the time in which a window opens. */
function askCommandsLate({ commands, model }: Editor): void {
  for (const command of commands.commands()) {
    command.stopListening(model.document, 'change');
    command.on('execute', () => command.refresh(), { priority: BEFORE_ALL });
  }
}
const BEFORE_ALL = priorities.get('highest') + 1;

function placesOf(operation: Operation): ModelPosition[] {
  if (operation instanceof AttributeOperation) return [operation.range.start];
  if (operation instanceof InsertOperation) return [operation.position];
  return operation instanceof MoveOperation ? [operation.sourcePosition, operation.getMovedRangeStart()] : [];
}

const containerAt = (position: ModelPosition | undefined) =>
  position?.getAncestors().findLast((ancestor) => ancestor.is('element', CONTAINER)) as ModelElement | undefined;
const containerIdAt = (position: ModelPosition | undefined) => containerAt(position)?.getAttribute('id') as string | undefined;

interface KnownContainers {
  readonly byId: Map<unknown, ModelElement>;
  /** Elements of fields that are gone. They keep their places: else the engine would draw every comment and change behind them anew. */
  readonly free: ModelElement[];
  /** Children of the root. Another number means that they came or went in another way than here. */
  count: number;
}

const knownContainers = new WeakMap<Model, KnownContainers>();

/** Looking through thousands of fields for each of them would take seconds. */
function containersOf(model: Model): KnownContainers {
  const root = model.document.getRoot()!;
  let known = knownContainers.get(model);
  if (known?.count === root.childCount) return known;
  const containers = Array.from(root.getChildren()).filter((child) => child.is('element', CONTAINER));
  const used = containers.filter((container) => container.hasAttribute('id'));
  known = {
    byId: new Map(used.map((container) => [container.getAttribute('id'), container])),
    free: containers.filter((container) => !container.hasAttribute('id')),
    count: root.childCount,
  };
  knownContainers.set(model, known);
  return known;
}

const findContainer = ({ model }: Editor, id: string): ModelElement | undefined => containersOf(model).byId.get(id);

interface FilledText {
  readonly markers: readonly (readonly [name: string, range: ModelRange])[];
  /** Its words had no paragraph of their own. */
  readonly isWrapped: boolean;
}

/**
 * The texts that are being filled together, by their containers. Their markers come last: with hundreds of tracked changes, the
 * engine would ask each of them about every text behind it.
 */
const filling = new WeakMap<Model, Map<ModelElement, FilledText>>();

/** The field whose HTML is being read. One that is made with it has no container yet. */
const reading = new WeakMap<Model, ModelElement | undefined>();

/** Texts that have an editor each may have markers of one name. Here the second would take the marker away from the first. */
export function isMarkerOfOtherField(model: Model, name: string): boolean {
  const own = reading.get(model);
  const holder = containerAt(model.markers.get(name)?.getStart());
  if (holder) return holder !== own;
  const waiting = [...(filling.get(model) ?? [])];
  return waiting.some(([container, { markers }]) => container !== own && markers.some(([other]) => other === name));
}

/** What is made or filled in `run` is one change: 350 texts take 0.2 s so, and 2 s one by one. Without an editor there are no texts. */
export function fillTogether(editor: Editor | undefined, run: () => void): void {
  if (!editor || filling.has(editor.model)) return run();
  editor.model.enqueueChange({ isUndoable: false }, (writer) => fillWith(writer, run));
}

/** The same for texts that are wanted now: another change that is under way would put it off. */
export function fillAtOnce(editor: Editor, run: () => void): void {
  let isDone = false;
  const runOnce = () => {
    if (isDone) return;
    isDone = true;
    run();
  };
  fillTogether(editor, runOnce);
  if (!isDone) editor.model.change((writer) => fillWith(writer, runOnce));
}

function fillWith(writer: ModelWriter, run: () => void): void {
  const { model } = writer;
  const filled = new Map<ModelElement, FilledText>();
  filling.set(model, filled);
  try {
    run();
  } finally {
    filling.delete(model);
    for (const [container, text] of filled) addMarkers(writer, container, text);
  }
}

function addMarkers(writer: ModelWriter, container: ModelElement, { markers, isWrapped }: FilledText): void {
  const before = [...container.getPath(), ...(isWrapped ? [0] : [])];
  const place = ({ path }: ModelPosition) => writer.createPositionFromPath(container.root as ModelElement, [...before, ...path]);
  for (const [name, { start, end }] of markers) {
    const options = { range: writer.createRange(place(start), place(end)), usingOperation: true, affectsData: true };
    if (writer.model.markers.has(name)) writer.updateMarker(name, options);
    else writer.addMarker(name, options);
  }
}

function changeAlone(model: Model, run: (writer: ModelWriter) => void): void {
  if (filling.has(model)) model.change(run);
  else model.enqueueChange({ isUndoable: false }, run);
}

function updateContainer(editor: Editor, id: string, content: string | ModelDocumentFragment | null): void {
  const { model } = editor;
  const existing = findContainer(editor, id);
  if (content === null) {
    if (existing)
      changeAlone(model, (writer) => {
        const known = containersOf(model);
        const content = writer.createRangeIn(existing);
        for (const { name } of [...model.markers.getMarkersIntersectingRange(content)]) writer.removeMarker(name);
        writer.removeAttribute('id', existing);
        writer.remove(content);
        filling.get(model)?.delete(existing);
        known.byId.delete(id);
        known.free.push(existing);
      });
    return;
  }
  reading.set(model, existing);
  const fragment = typeof content === 'string' ? readHtml(editor, content) : content;
  reading.delete(model);
  const filled = filling.get(model);
  const markers = filled ? [...fragment.markers] : [];
  if (filled) fragment.markers.clear();
  const find = (writer: ModelWriter) => findContainer(editor, id) ?? addContainer(writer, id);
  changeAlone(model, (writer) => {
    const container = find(writer);
    writer.remove(writer.createRangeIn(container));
    writer.insert(fragment, container, 0);
    const first = container.getChild(0);
    const isWrapped = !!first && model.schema.checkChild('paragraph', first);
    if (isWrapped) writer.wrap(writer.createRangeIn(container), 'paragraph');
    filled?.set(container, { markers, isWrapped });
  });
  if (!existing) model.change(find); // within another change the content comes at its end
}

function addContainer(writer: ModelWriter, id: string): ModelElement {
  const { model } = writer;
  const known = containersOf(model);
  let container = known.free.pop();
  if (container) writer.setAttribute('id', id, container);
  else {
    container = writer.createElement(CONTAINER, { id });
    writer.append(container, model.document.getRoot()!);
    known.count++;
  }
  known.byId.set(id, container);
  return container;
}

/** Those of all fields, the first one last. */
export const listContainerBlocks = ({ document }: Model): ModelElement[] =>
  Array.from(document.getRoot()!.getChildren(), (child) => (child.is('element', CONTAINER) ? [...child.getChildren()] : []))
    .flat()
    .filter((block) => block.is('element'))
    .reverse();

function allowedIn(editor: Editor, container: ModelElement, taggables: TaggableSet): TaggableSet {
  const canTag = editor.config.get('tagProcessing')?.canTag;
  const id = container.getAttribute('id') as string;
  return canTag ? taggables.filter((taggable) => canTag(id, taggable)) : taggables;
}
