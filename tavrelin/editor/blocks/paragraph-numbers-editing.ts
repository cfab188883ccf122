/**
 * Numbered paragraphs of the specification: those with content at the top of the text, unless the user has excluded them.
 * Only whether a paragraph is numbered is kept here; the style sheet and the exports count.
 */
import {
  Command,
  Plugin,
  type ClipboardContentInsertionEvent,
  type InsertParagraphCommand,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelNode,
  type ModelWriter,
} from 'ckeditor5';
import { getAllDescendants } from '../fields/model-text.ts';

const attributes = { doNotNumber: 'data-do-not-number', isNumbered: 'data-is-numbered' } as const;

/** At the top of a text, which is a whole editor or a hidden field. */
const isNumberable = (node: ModelNode): node is ModelElement =>
  node.is('element', 'paragraph') && ['$root', 'container'].includes((node.parent as ModelElement | null)?.name ?? '');

type InsertParagraphOptions = Parameters<InsertParagraphCommand['execute']>[0];

export class ParagraphNumbersEditing extends Plugin {
  static get pluginName() {
    return 'ParagraphNumbersEditing' as const;
  }

  init(): void {
    const { commands, conversion, model } = this.editor;
    for (const [name, key] of Object.entries(attributes)) {
      conversion.for('upcast').attributeToAttribute({ view: key, model: { key: name, value: () => true } });
      conversion
        .for('downcast')
        .attributeToAttribute({ model: name, view: (value) => (value ? { key, value: 'true' } : null) as { key: string; value: string } });
    }
    commands.add('paragraphNumbered', new ParagraphNumberedCommand(this.editor));
    model.document.registerPostFixer((writer) => this.update(writer));
  }

  afterInit(): void {
    const { model, plugins } = this.editor;
    model.schema.extend('paragraph', { allowAttributes: Object.keys(attributes) });
    if (plugins.has('ClipboardPipeline'))
      this.listenTo<ClipboardContentInsertionEvent>(plugins.get('ClipboardPipeline'), 'contentInsertion', (_event, { content }) => {
        const { parent } = model.document.selection.getFirstPosition()!;
        if (parent.is('element') && parent.getAttribute('doNotNumber')) this.excludePasted(content);
      });
    // above or below a table or a picture
    this.listenTo(this.editor.commands.get('insertParagraph')!, 'execute', (_event, args) => this.numberLikeNeighbour(args), {
      priority: 'high',
    });
  }

  private numberLikeNeighbour(args: [InsertParagraphOptions]): void {
    const [{ position, attributes }] = args;
    const siblings = [...position.parent.getChildren()];
    const isParagraph = (node: ModelNode) => node.is('element', 'paragraph');
    const index = position.index;
    const neighbour = siblings.slice(0, index).findLast(isParagraph) ?? siblings.slice(index).find(isParagraph);
    if (neighbour?.getAttribute('doNotNumber')) args[0] = { position, attributes: { ...attributes, doNotNumber: true } };
  }

  /** As with Enter. Paragraphs of our own documents say for themselves whether they are numbered. */
  private excludePasted(content: ModelDocumentFragment): void {
    this.editor.model.change((writer) => {
      for (const block of content.getChildren())
        if (block.is('element', 'paragraph') && !block.getAttribute('isNumbered')) writer.setAttribute('doNotNumber', true, block);
    });
  }

  /** Looks only at what has changed. */
  private update(writer: ModelWriter): boolean {
    const { document } = this.editor.model;
    const nodes = new Set<ModelNode>();
    const addBlock = (node: unknown) => {
      if ((node as ModelNode).is('element') && !(node as ModelNode).is('rootElement')) nodes.add(node as ModelNode);
    };
    for (const change of document.differ.getChanges()) {
      if (change.type === 'attribute') {
        if (change.attributeKey in attributes) for (const item of change.range.getItems({ shallow: true })) addBlock(item);
      } else if ('position' in change) {
        addBlock(change.position.parent);
        if (change.type !== 'insert' || change.name === '$text') continue;
        const range = writer.createRange(change.position, change.position.getShiftedBy(change.length));
        for (const item of range.getItems({ shallow: true })) {
          addBlock(item);
          if (item.is('element')) for (const inner of getAllDescendants(item)) addBlock(inner);
        }
      }
    }
    let hasChanged = false;
    for (const node of nodes) {
      const isNumbered = isNumberable(node) && !node.getAttribute('doNotNumber') && this.hasContent(node);
      if (!!node.getAttribute('isNumbered') === isNumbered) continue;
      if (isNumbered) writer.setAttribute('isNumbered', true, node);
      else writer.removeAttribute('isNumbered', node);
      hasChanged = true;
    }
    return hasChanged;
  }

  private hasContent(paragraph: ModelElement): boolean {
    return this.editor.model.hasContent(paragraph, { ignoreWhitespaces: true, ignoreMarkers: true });
  }
}

/** True while every selected paragraph is numbered. */
class ParagraphNumberedCommand extends Command {
  private get paragraphs(): ModelElement[] {
    return [...this.editor.model.document.selection.getSelectedBlocks()].filter(isNumberable);
  }
  override refresh(): void {
    const { paragraphs } = this;
    this.isEnabled = paragraphs.length > 0;
    this.value = this.isEnabled && !paragraphs.some((paragraph) => paragraph.getAttribute('doNotNumber'));
  }
  override execute(): void {
    const { paragraphs, value } = this;
    this.editor.model.change((writer) => {
      for (const paragraph of paragraphs) {
        if (value) writer.setAttribute('doNotNumber', true, paragraph);
        else writer.removeAttribute('doNotNumber', paragraph);
      }
    });
  }
}
