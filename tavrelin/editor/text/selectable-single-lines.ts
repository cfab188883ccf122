/**
 * An editor of plain lines, each of which can be selected, by its command or by a "!" in front.
 * The first text of a line decides; the rest of it, up to a comment, follows.
 */
import { ClipboardPipeline, Command, Plugin, type Editor, type ModelElement, type ModelWriter, type ViewDocumentFragment } from 'ckeditor5';
import type { SingleLinesConfig } from '../editor-config.ts';
import { SingleLinesDataProcessor } from './single-lines-data-processor.ts';

const defaults: Required<SingleLinesConfig> = {
  selectedAttr: 'isSelected',
  setSelectedCommandName: 'setSelected',
  entryClass: 'entry',
  selectedClass: 'entry--is-selected',
  allowComments: false,
};

export class SelectableSingleLines extends Plugin {
  static get pluginName() {
    return 'SelectableSingleLines' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  private readonly settings = { ...defaults, ...this.editor.config.get('singleLines') };

  init(): void {
    const { editor, settings } = this;
    const { commands, conversion, data, editing, model, plugins } = editor;
    const { selectedAttr, entryClass, selectedClass } = settings;
    if (plugins.has('PasteFromOffice')) throw new Error('SelectableSingleLines cannot be used together with PasteFromOffice');

    model.schema.extend('$text', { allowAttributes: selectedAttr });
    conversion.for('downcast').attributeToElement({
      model: selectedAttr,
      view: (isSelected: boolean | null, { writer }, { item }) =>
        isSelected === null || item.is('selection')
          ? null
          : writer.createAttributeElement('span', { class: isSelected ? `${entryClass} ${selectedClass}` : entryClass }),
    });
    conversion.for('upcast').elementToAttribute({
      view: { name: 'span', classes: entryClass },
      model: { key: selectedAttr, value: (span: { hasClass(name: string): boolean }) => span.hasClass(selectedClass) },
    });
    data.processor = new SingleLinesDataProcessor(editing.view.document, settings);
    commands.add(settings.setSelectedCommandName, new SetSelectedCommand(editor, selectedAttr));

    const clipboard = plugins.get(ClipboardPipeline);
    this.listenTo(clipboard, 'inputTransformation', (_event, input: { content: ViewDocumentFragment; dataTransfer: DataTransfer }) => {
      const escaped = input.dataTransfer.getData('text/plain').replace(/[<&]/g, (sign) => (sign === '<' ? '&lt;' : '&amp;'));
      input.content = data.processor.toView(escaped);
    });
    this.listenTo(clipboard, 'contentInsertion', () => editing.view.scrollToTheSelection(), { priority: 'lowest' });
    model.document.registerPostFixer((writer) => {
      for (const line of this.changedLines()) if (!line.isEmpty) this.spread(writer, line);
      return false;
    });
  }

  private changedLines(): ModelElement[] {
    const { document } = this.editor.model;
    const root = document.getRoot()!;
    const lines = new Set<ModelElement>();
    for (const change of document.differ.getChanges()) {
      if (!('position' in change || 'range' in change)) continue;
      const start = change.type === 'attribute' ? change.range.start : change.position;
      const end = change.type === 'attribute' ? change.range.end.path[0]! : start.path[0]! + (start.parent === root ? change.length : 0);
      for (let index = start.path[0]!; index <= end; index++) {
        const line = root.getChild(index);
        if (line?.is('element')) lines.add(line);
      }
    }
    return [...lines];
  }

  private spread(writer: ModelWriter, line: ModelElement): void {
    const { selectedAttr, allowComments } = this.settings;
    const text = Array.from(line.getChildren(), (node) => (node.is('$text') ? node.data : ' ')).join('');
    const isMarked = text.startsWith('!');
    const commentStart = allowComments ? text.lastIndexOf('//') : -1;
    const end = writer.createPositionAt(line, commentStart < 0 ? 'end' : commentStart);
    const isSelected = isMarked || line.getChild(0)!.getAttribute(selectedAttr) === true;
    writer.setAttribute(selectedAttr, isSelected, writer.createRange(writer.createPositionAt(line, 0), end));
    writer.removeAttribute(selectedAttr, writer.createRange(end, writer.createPositionAt(line, 'end')));
    if (!isMarked) return;
    writer.remove(writer.createRange(writer.createPositionAt(line, 0), writer.createPositionAt(line, 1)));
    writer.setSelectionAttribute(selectedAttr, true);
  }
}

/** Toggles a line, counted from 0. An empty line stays as it is. */
class SetSelectedCommand extends Command {
  private readonly attribute: string;

  constructor(editor: Editor, attribute: string) {
    super(editor);
    this.attribute = attribute;
  }
  override refresh(): void {
    this.isEnabled = true;
  }
  override execute(line: number): void {
    const { model } = this.editor;
    const block = model.document.getRoot()!.getChild(line);
    const text = block?.is('element') ? block.getChild(0) : null;
    if (text) model.change((writer) => writer.setAttribute(this.attribute, !text.getAttribute(this.attribute), text));
  }
}
