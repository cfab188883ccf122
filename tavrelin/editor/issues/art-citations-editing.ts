/** Keeps the spans that mark citations of documents, with all they say. */
import {
  Plugin,
  type EnterCommand,
  type GetCallback,
  type ModelDocumentFragment,
  type ModelElement,
  type ModelNode,
  type ModelWriter,
  type ViewDocumentDeleteEvent,
} from 'ckeditor5';

/**
 * Model element names, each with the class that marks its span. isCitation tests names against
 * these keys, so a kind added here also gets the Enter and Delete handling.
 */
const elements = { citation: 'js-cited-art', shortCitation: 'citation-short-ref', pinCitation: 'js-pin-cite' } as const;
/**
 * The attributes of a span that survive loading; others are dropped. The class is kept whole, so a
 * further class on the span is saved again.
 */
const attributes = ['class', 'data-art-id', 'data-citation', 'data-claims', 'data-lines', 'data-paragraphs'] as const;

export class ArtCitationsEditing extends Plugin {
  static get pluginName() {
    return 'ArtCitationsEditing' as const;
  }

  init(): void {
    const { conversion, data, model } = this.editor;
    // what is written, not what is read: else the blanks beside citations would be saved as no-break spaces
    data.htmlProcessor.domConverter.registerInlineObjectMatcher((element) =>
      element.is('containerElement', 'span') ? { name: true } : null,
    );
    for (const [name, className] of Object.entries(elements)) {
      // Citations may nest: each takes $text, and allowWhere admits a citation wherever $text may
      // go.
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
          return writer.createContainerElement('span', Object.fromEntries(known));
        },
      });
    }
  }

  afterInit(): void {
    const { commands, editing, model } = this.editor;
    // The enter command comes from another plugin, and by afterInit the init of every plugin has
    // run.
    const enter = commands.get('enter') as EnterCommand;
    const enterBlock = enter.enterBlock.bind(enter);
    enter.enterBlock = (writer) => {
      this.leaveCitation(writer);
      return enterBlock(writer);
    };
    const onDelete: GetCallback<ViewDocumentDeleteEvent> = (_event, { direction }) => this.crossEdge(direction === 'forward');
    // High priority moves the caret before the default handler deletes from it.
    this.listenTo<ViewDocumentDeleteEvent>(editing.view.document, 'delete', onDelete, { priority: 'high' });
    model.document.registerPostFixer((writer) => this.removeEmptied(writer));
  }

  /** Enter splits what holds the caret: that must be the paragraph. */
  private leaveCitation(writer: ModelWriter): void {
    const { model } = this.editor;
    const { selection } = model.document;
    if (!selection.isCollapsed && [selection.anchor!, selection.focus!].some(({ parent }) => isCitation(parent)))
      model.deleteContent(selection);
    // Goes out one level per pass. With the caret in D^1 the inner citation is split and the caret
    // lands between its halves; then the outer one is split there, and the caret ends up in the
    // paragraph. At an edge nothing is split, so no empty half arises.
    for (let { anchor } = selection; selection.isCollapsed && isCitation(anchor!.parent); { anchor } = selection) {
      const citation = anchor!.parent;
      if (!anchor!.isAtStart && !anchor!.isAtEnd) writer.split(anchor!);
      writer.setSelection(citation, anchor!.isAtStart ? 'before' : 'after');
      // Post-fixers run only after the whole change, too late for the split of the paragraph that
      // follows.
      if (citation.isEmpty) writer.remove(citation);
    }
  }

  /** The engine takes the edge of a citation for a letter, and Delete would stop there. */
  private crossEdge(isForward: boolean): void {
    const { model } = this.editor;
    const { selection } = model.document;
    if (!selection.isCollapsed) return;
    let position = selection.focus!;
    // One key press may cross several edges: Backspace just after a nested citation goes to the
    // end of the outer one, then to the end of the inner one, and the engine then deletes the last
    // letter there. The neighbour is also null in the middle of a text, hence the textNode test.
    for (;;) {
      const next = isForward ? position.nodeAfter : position.nodeBefore;
      if (isCitation(next)) position = model.createPositionAt(next, isForward ? 0 : 'end');
      else if (!next && !position.textNode && isCitation(position.parent))
        position = model.createPositionAt(position.parent, isForward ? 'after' : 'before');
      else break;
    }
    if (!position.isEqual(selection.focus!)) model.change((writer) => writer.setSelection(position));
  }

  /**
   * Returning true makes the engine run the post-fixers again. So when an emptied inner citation
   * was all that its outer one held, the next round finds the outer one emptied too.
   */
  private removeEmptied(writer: ModelWriter): boolean {
    const emptied = new Set<ModelElement>();
    for (const change of this.editor.model.document.differ.getChanges()) {
      const parent = change.type === 'remove' && change.position.parent;
      if (parent && isCitation(parent) && parent.isEmpty) emptied.add(parent);
    }
    for (const citation of emptied) writer.remove(citation);
    return emptied.size > 0;
  }
}

function isCitation(node: ModelNode | ModelDocumentFragment | null): node is ModelElement {
  return !!node?.is('element') && node.name in elements;
}
