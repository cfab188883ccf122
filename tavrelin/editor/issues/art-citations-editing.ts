/** Keeps the spans that mark citations of documents, with all they say. */
import { Plugin, type EnterCommand, type ModelElement, type ModelWriter } from 'ckeditor5';

const elements = { citation: 'js-cited-art', shortCitation: 'citation-short-ref', pinCitation: 'js-pin-cite' } as const;
const attributes = ['class', 'data-art-id', 'data-citation', 'data-claims', 'data-lines', 'data-paragraphs'] as const;

export class ArtCitationsEditing extends Plugin {
  static get pluginName() {
    return 'ArtCitationsEditing' as const;
  }

  init(): void {
    const { conversion, data, model } = this.editor;
    // what is written, not what is read: else the blanks beside citations would be saved as no-break spaces
    data.htmlProcessor.domConverter.registerInlineObjectMatcher((element) =>
      element.is('editableElement') && element.name === 'span' ? { name: true } : null,
    );
    for (const [name, className] of Object.entries(elements)) {
      model.schema.register(name, { allowWhere: '$text', allowChildren: '$text', isInline: true, allowAttributes: [...attributes] });
      conversion.for('upcast').elementToElement({
        view: { name: 'span', classes: className },
        model: (span, { writer }) =>
          writer.createElement(
            name,
            Object.fromEntries(attributes.filter((key) => span.hasAttribute(key)).map((key) => [key, span.getAttribute(key)])),
          ),
      });
      conversion.for('downcast').elementToElement({
        model: { name, attributes: [...attributes] },
        view: (citation, { writer }) => {
          const known = attributes.map((key) => [key, citation.getAttribute(key)]).filter(([, value]) => typeof value === 'string');
          return writer.createEditableElement('span', Object.fromEntries(known));
        },
      });
    }
  }

  afterInit(): void {
    const enter = this.editor.commands.get('enter') as EnterCommand;
    const enterBlock = enter.enterBlock.bind(enter);
    enter.enterBlock = (writer) => {
      this.leaveCitation(writer);
      return enterBlock(writer);
    };
  }

  /** Enter splits what holds the caret: that must be the paragraph. */
  private leaveCitation(writer: ModelWriter): void {
    const { anchor, isCollapsed } = this.editor.model.document.selection;
    const citation = anchor!.parent;
    if (!isCollapsed || !(citation.name! in elements)) return;
    if (!anchor!.isAtStart && !anchor!.isAtEnd) writer.split(anchor!);
    writer.setSelection(citation as ModelElement, anchor!.isAtStart ? 'before' : 'after');
  }
}
