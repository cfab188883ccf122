/**
 * Labels name an equation, an image or a table, so that the text can refer to it by number.
 * The number stands only on the page: whoever counts the labels of the document writes it there. Fires "updateLabels".
 */
import {
  ClipboardPipeline,
  ModelLiveRange,
  Plugin,
  toWidget,
  Widget,
  type Editor,
  type ModelElement,
  type ModelRange,
  type Operation,
  type ViewElement,
  type ViewUIElement,
} from 'ckeditor5';
import type { InsertedPart } from '../editor-config.ts';
import { FunctionCommand } from '../function-command.ts';
import { insertContentKeepingMarkers } from '../insert-content-keeping-markers.ts';
import { getLabels, touchesLabels } from './labels.ts';
import { NameBalloon } from './name-balloon.ts';
import { isInStruckText } from './struck-text.ts';

const NUMBER = 'data-label-number';

export class LabelEditing extends Plugin {
  static get pluginName() {
    return 'LabelEditing' as const;
  }
  static get requires() {
    return [ClipboardPipeline, Widget] as const;
  }

  private readonly balloon = new NameBalloon(this.editor);

  init(): void {
    const { commands, conversion, model } = this.editor;
    model.schema.register('label', {
      allowWhere: '$text',
      allowChildren: '$text',
      allowAttributes: ['labelValue', 'data-role'],
      isInline: true,
      isObject: true,
    });
    conversion.for('upcast').elementToElement({
      view: { name: 'span', attributes: { 'data-role': 'label' } },
      model: (span, { writer }) => writer.createElement('label', { labelValue: span.getAttribute('value') }),
    });
    const attributesOf = (label: ModelElement) => ({ 'data-role': 'label', value: label.getAttribute('labelValue') as string });
    conversion.for('dataDowncast').elementToElement({
      model: 'label',
      view: (label, { writer }) => writer.createContainerElement('span', attributesOf(label)),
    });
    conversion.for('editingDowncast').elementToElement({
      model: 'label',
      view: (label, { writer }) => toWidget(writer.createContainerElement('span', attributesOf(label)), writer),
    });
    commands.add('insertLabel', new FunctionCommand(this.editor, insertLabel));
    commands.add('updateLabelNumber', new FunctionCommand(this.editor, updateLabelNumber, { affectsData: false }));

    // before the operation: of removed text only then is known what it held
    const onOperation = (_event: unknown, [operation]: [Operation]) => {
      if (operation.isDocumentOperation && touchesLabels(operation)) this.fire('updateLabels');
    };
    this.listenTo(model, 'applyOperation', onOperation, { priority: 10 as never });
    this.listenTo(
      this.editor.plugins.get(ClipboardPipeline),
      'contentInsertion',
      (_event, { resultRange }: { resultRange?: ModelRange }) => resultRange && this.renewCopies(resultRange),
      { priority: 'lowest' },
    );
  }

  afterInit(): void {
    const { plugins } = this.editor;
    if (plugins.has('TrackChangesEditing'))
      for (const name of ['insertLabel', 'updateLabelNumber']) plugins.get('TrackChangesEditing').enableCommand(name);
  }

  override destroy(): void {
    this.balloon.close();
    super.destroy();
  }

  /** Two labels of one id would share their number. What was cut keeps its id: references to it hold. */
  private renewCopies(pasted: ModelRange): void {
    const { model } = this.editor;
    const copies = new Set<ModelElement>([...pasted.getItems()].filter((item) => item.is('element', 'label')));
    if (!copies.size) return;
    const others = getLabels(model.document.getRoot()!).filter(
      (label) => !copies.has(label) && !isInStruckText(model, model.createRangeOn(label)),
    );
    const taken = new Set(others.map((label) => label.getAttribute('labelValue')));
    const { isLabelTaken } = this.editor.config.get('insertions') ?? {};
    model.change((writer) => {
      for (const copy of copies) {
        const id = copy.getAttribute('labelValue') as string;
        if (taken.has(id) || isLabelTaken?.(id, this.editor)) writer.setAttribute('labelValue', crypto.randomUUID(), copy);
      }
    });
  }

  /** Lets the user name a label. */
  showLabelFormBalloon(view: ViewElement): void {
    const { editing, model } = this.editor;
    const label = editing.mapper.toModelElement(view);
    const target = editing.view.domConverter.mapViewToDom(view);
    if (!label || !target) return;
    this.balloon.open({
      target: target as HTMLElement,
      fieldLabel: 'Label',
      value: textOf(label),
      onSave: (name) =>
        model.change((writer) => {
          writer.remove(writer.createRangeIn(label));
          writer.insertText(name, label);
        }),
      onDelete: () => model.deleteContent(model.createSelection(label, 'on')),
    });
  }

  /** Lets the user name a part whose reference was just inserted. */
  showPartFormBalloon(range: ModelRange, part: InsertedPart, name = ''): void {
    const { editing, model } = this.editor;
    const reference = ModelLiveRange.fromRange(range);
    this.balloon.open({
      target: editing.view.domConverter.viewRangeToDom(editing.mapper.toViewRange(range)),
      fieldLabel: 'Part Name',
      value: name,
      prefix: part.number,
      allowsEmpty: true,
      onSave: (name) => (part.name = name),
      onDelete: () => {
        model.deleteContent(model.createSelection(reference.toRange()));
        part.delete();
      },
      onClose: () => reference.detach(),
    });
  }
}

function insertLabel(editor: Editor, { name, id }: { name: string; id: string }, range: ModelRange): ModelElement {
  return editor.model.change((writer) => {
    const label = writer.createElement('label', { labelValue: id });
    writer.insertText(name, label);
    return insertContentKeepingMarkers(editor, label, range).start.nodeAfter as ModelElement;
  });
}

function updateLabelNumber({ editing }: Editor, label: ModelElement, number: number): void {
  const view = editing.mapper.toViewElement(label);
  if (!view) return;
  editing.view.change((writer) => {
    for (const child of [...view.getChildren()])
      if (child.is('uiElement') && child.hasAttribute(NUMBER)) writer.remove(writer.createRangeOn(child));
    const shown = writer.createUIElement('span', { [NUMBER]: String(number) }, function (this: ViewUIElement, document: Document) {
      const element = this.toDomElement(document);
      element.textContent = ` ${number}`;
      return element;
    });
    writer.insert(writer.createPositionAt(view, 'end'), shown);
  });
}

function textOf(label: ModelElement): string {
  return Array.from(label.getChildren(), (node) => (node.is('$text') ? node.data : '')).join('');
}
