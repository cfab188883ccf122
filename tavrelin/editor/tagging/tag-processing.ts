/**
 * Holds many hidden fields in one editor, each in a `container` element under the root.
 * Nothing here can be undone: the fields belong to objects of the document, not to a text.
 */
import {
  AttributeOperation,
  InsertOperation,
  MoveOperation,
  Paragraph,
  Plugin,
  type Editor,
  type Model,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelPosition,
  type ModelRange,
  type ModelWriter,
  type Operation,
} from 'ckeditor5';
import { addTrackedCommand } from '../function-command.ts';
import type { TaggableSet } from '../taggable.ts';

const CONTAINER = 'container';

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

    addTrackedCommand(editor, 'updateContainer', updateContainer);
    addTrackedCommand(editor, 'getContainer', findContainer);
    addTrackedCommand(editor, 'getContainerHtml', (_editor, id: string) => {
      const container = findContainer(editor, id);
      return container ? editor.data.processor.toData(editor.data.toView(container, { skipListItemIds: true })) : null;
    });
    addTrackedCommand(editor, 'findAndTagInContainer', (_editor, container: ModelElement, taggables: TaggableSet) =>
      model.enqueueChange({ isUndoable: false }, () => findAndTagInContainer(editor, container, taggables)),
    );
    addTrackedCommand(editor, 'findAndTagInAllContainers', (editor, taggables: TaggableSet) =>
      model.enqueueChange({ isUndoable: false }, () => {
        for (const child of [...model.document.getRoot()!.getChildren()])
          if (child.is('element', CONTAINER)) findAndTagInContainer(editor, child, taggables);
      }),
    );

    this.listenTo(model.markers, 'update', (_event, marker, oldRange: ModelRange | null, newRange: ModelRange | null) => {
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
      for (const id of ids) editor.fire(`container:${id}`, 'content' satisfies ContainerChange);
    });
    // Nobody sees these fields: drawing them would take as long as all the rest, and so would looking for a place for the caret
    editor.once('ready', () => {
      editor.editing.view.detachDomRoot('main');
      model.enqueueChange({ isUndoable: false }, (writer) => writer.setSelection(model.document.selection.getFirstRange()));
    });
  }

  afterInit(): void {
    const { editor } = this;
    if (!editor.plugins.has('TaggingEditing')) return;
    this.listenTo(editor.plugins.get('TaggingEditing'), 'change:tags', (_event, operation: Operation) => {
      for (const id of new Set(placesOf(operation).map(containerIdAt)))
        if (id) editor.fire(`container:${id}`, 'tags' satisfies ContainerChange);
    });
  }
}

function placesOf(operation: Operation): ModelPosition[] {
  if (operation instanceof AttributeOperation) return [operation.range.start];
  if (operation instanceof InsertOperation) return [operation.position];
  return operation instanceof MoveOperation ? [operation.sourcePosition, operation.getMovedRangeStart()] : [];
}

function containerIdAt(position: ModelPosition | undefined): string | undefined {
  const container = position?.getAncestors().findLast((ancestor) => ancestor.is('element', CONTAINER));
  return (container as ModelElement | undefined)?.getAttribute('id') as string | undefined;
}

function findContainer({ model }: Editor, id: string): ModelElement | undefined {
  for (const child of model.document.getRoot()!.getChildren())
    if (child.is('element', CONTAINER) && child.getAttribute('id') === id) return child;
  return undefined;
}

const filling = new WeakSet<Model>();

/** What is made or filled in `run` is one change: 350 texts take 0.2 s so, and 2 s one by one. */
export function fillTogether({ model }: Editor, run: () => void): void {
  model.enqueueChange({ isUndoable: false }, () => {
    filling.add(model);
    try {
      run();
    } finally {
      filling.delete(model);
    }
  });
}

function changeAlone(model: Model, run: (writer: ModelWriter) => void): void {
  if (filling.has(model)) model.change(run);
  else model.enqueueChange({ isUndoable: false }, run);
}

function updateContainer(editor: Editor, id: string, content: string | ModelDocumentFragment | null): void {
  const { data, model } = editor;
  const existing = findContainer(editor, id);
  if (content === null) {
    if (existing) changeAlone(model, (writer) => writer.remove(existing));
    return;
  }
  const fragment = typeof content === 'string' ? data.toModel(data.processor.toView(content), CONTAINER) : content;
  changeAlone(model, (writer) => {
    const container = existing ?? writer.createElement(CONTAINER, { id });
    if (!existing) writer.append(container, model.document.getRoot()!);
    writer.remove(writer.createRangeIn(container));
    writer.insert(fragment, container, 0);
    const first = container.getChild(0);
    if (first && model.schema.checkChild('paragraph', first)) writer.wrap(writer.createRangeIn(container), 'paragraph');
  });
}

function findAndTagInContainer(editor: Editor, container: ModelElement, taggables: TaggableSet): void {
  const canTag = editor.config.get('tagProcessing')?.canTag;
  const id = container.getAttribute('id') as string;
  const allowed = canTag ? taggables.filter((taggable) => canTag(id, taggable)) : taggables;
  editor.execute('findAndTag', editor.model.createRangeIn(container), allowed);
}
