/** Headings, code, header and footer lines and captions: the styles that the setting `paragraphStyles` names. */
import { Command, Paragraph, Plugin, priorities, type Editor, type ModelElement, type ModelWriter } from 'ckeditor5';
import type { ParagraphStyleOption } from '../editor-config.ts';

export class ParagraphLevelStylesEditing extends Plugin {
  static get pluginName() {
    return 'ParagraphLevelStylesEditing' as const;
  }
  static get requires() {
    return [Paragraph] as const;
  }

  init(): void {
    const { editor } = this;
    const { commands, conversion, model } = editor;
    const options = editor.config.get('paragraphStyles')?.options ?? [];
    for (const { model: name, view, disallowAlignment } of options) {
      model.schema.register(name, { inheritAllFrom: '$block', ...(disallowAlignment && { disallowAttributes: 'alignment' }) });
      // a paragraph with classes must win over the plain one
      conversion.elementToElement({ model: name, view, converterPriority: typeof view === 'string' ? 'normal' : 'high' });
    }
    if (options.some(({ model }) => model === 'heading1'))
      conversion.for('upcast').elementToElement({ model: 'heading1', view: 'h1', converterPriority: priorities.low + 1 });
    commands.add('styleParagraphs', new StyleParagraphsCommand(editor, options));
  }

  /** Enter at the end of a heading goes on with plain text. */
  afterInit(): void {
    const { commands, config, model } = this.editor;
    const options = config.get('paragraphStyles')?.options ?? [];
    const passing = new Set(options.filter(({ nextLineIsUnstyled }) => nextLineIsUnstyled).map((option) => option.model));
    this.listenTo(commands.get('enter')!, 'afterExecute', (_event, { writer }: { writer: ModelWriter }) => {
      const block = model.document.selection.getFirstPosition()!.parent;
      if (block.is('element') && block.isEmpty && passing.has(block.name)) writer.rename(block, 'paragraph');
    });
  }
}

/** Its value is the style of the first selected block, or false. */
class StyleParagraphsCommand extends Command {
  private readonly options: readonly ParagraphStyleOption[];

  constructor(editor: Editor, options: readonly ParagraphStyleOption[]) {
    super(editor);
    this.options = options;
  }

  override refresh(): void {
    const [first] = this.editor.model.document.selection.getSelectedBlocks();
    this.value = !!first && this.options.some(({ model }) => model === first.name) && first.name;
    this.isEnabled = !!first && this.options.some(({ model }) => this.canTake(first, model));
  }

  /** Plain text is always offered, though no setting names it. */
  override execute(style: string): void {
    if (style !== 'paragraph' && !this.options.some(({ model }) => model === style)) return;
    const { model } = this.editor;
    model.change((writer) => {
      for (const block of [...model.document.selection.getSelectedBlocks()]) {
        if (!this.canTake(block, style) || block.name === style) continue;
        writer.rename(block, style);
        if (!model.schema.checkAttribute(block, 'alignment')) writer.removeAttribute('alignment', block);
      }
    });
  }

  private canTake(block: ModelElement, style: string): boolean {
    const { schema } = this.editor.model;
    return schema.checkChild(block.parent as ModelElement, style) && !schema.isObject(block);
  }
}
