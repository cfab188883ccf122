/**
 * Cleans what is pasted from Word, other office programs and browsers, in every editor.
 * The order matters: Office comments go before the engine's own Office filters, all else after them and after pictures were taken over.
 */
import {
  ClipboardPipeline,
  ModelLiveRange,
  Plugin,
  priorities,
  ViewUpcastWriter,
  type ClipboardContentInsertionEvent,
  type ClipboardInputTransformationEvent,
  type ViewDocumentFragment,
  type ViewElement,
} from 'ckeditor5';
import { fixCellStyles } from './fix-table-styles.ts';
import { ensureProperSpacing } from './paste-spacing.ts';
import { mapSymbolCharacter, symbolFontTables } from './symbol-fonts.ts';
import { uniformSideValue } from './uniform-side-value.ts';
import { PARAGRAPH_END } from './whole-paragraphs.ts';
import { elementsIn, joinLines, nodesIn, removeElements, setText, textsIn } from './view-tree.ts';

const LIST_STYLE_NAMES: Readonly<Record<string, string>> = { 'upper-alpha': 'upper-latin', 'lower-alpha': 'lower-latin' };
/** Their text is no text of the copied passage. */
const NO_TEXT = ['script', 'style', 'template', 'title', 'noscript', 'iframe', 'svg', 'button', 'select', 'textarea'];
/** Word's tabs. */
const FOUR_BLANKS = /\u00a0{4}/g;

export class PasteCleanup extends Plugin {
  static get pluginName() {
    return 'PasteCleanup' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  private readonly writer = new ViewUpcastWriter(this.editor.editing.view.document);

  init(): void {
    const pipeline = this.editor.plugins.get(ClipboardPipeline);
    this.listenTo<ClipboardInputTransformationEvent>(
      pipeline,
      'inputTransformation',
      (_event, { content }) => this.removeOfficeComments(content),
      { priority: 'highest' },
    );
    this.listenTo<ClipboardInputTransformationEvent>(pipeline, 'inputTransformation', (_event, { content }) => {
      this.removeHiddenText(content);
      this.deListifyParagraphs(content);
      this.removeRemoteImages(content);
      this.removeMathAnnotations(content);
      this.removeTableAlignment(content);
      this.fixTableStyles(content);
      this.freeSheetColumns(content);
      this.convertListStyleNames(content);
      this.convertSymbolCharacters(content);
      this.modifyTabs(content);
      joinLines(this.writer, content);
    });
    // what was dragged from this editor is taken out of its old place in between
    let inserted: ModelLiveRange | undefined;
    const hold: ContentInsertionListener = (_event, { resultRange }) => {
      inserted = resultRange && ModelLiveRange.fromRange(resultRange);
    };
    const space: ContentInsertionListener = (_event, data) => {
      if (!inserted) return;
      if (inserted.root.rootName !== '$graveyard') {
        ensureProperSpacing(this.editor, inserted);
        data.resultRange = inserted.toRange();
      }
      inserted.detach();
    };
    this.listenTo<ClipboardContentInsertionEvent>(pipeline, 'contentInsertion', hold, { priority: priorities.lowest + 1 });
    this.listenTo<ClipboardContentInsertionEvent>(pipeline, 'contentInsertion', space, { priority: 'lowest' });
  }

  removeOfficeComments(content: ViewDocumentFragment): void {
    const isComment = (element: ViewElement) =>
      element.hasClass('MsoCommentReference') || element.getStyle('mso-element') === 'comment-list';
    // Word writes a tracked deletion with its date
    this.remove(content, (element) => isComment(element) || (element.name === 'del' && element.hasAttribute('datetime')));
  }

  removeHiddenText(content: ViewDocumentFragment): void {
    const isHidden = (element: ViewElement) =>
      element.getStyle('display') === 'none' || NO_TEXT.includes(element.name) || element.hasClass(PARAGRAPH_END);
    this.remove(content, isHidden);
  }

  /** Paragraphs of our own exports come back as lists. */
  deListifyParagraphs(content: ViewDocumentFragment): void {
    for (const list of elementsIn(content, 'ol', 'ul')) {
      const item = list.getChild(0);
      const first = item?.is('element', 'li') && item.getChild(0);
      if (!first || !first.is('element') || !first.hasClass('QVSParagraph')) continue;
      const paragraphs = [...list.getChildren()].map((child) =>
        child.is('element') ? this.writer.createElement('p', child.getAttributes(), [...child.getChildren()]) : child,
      );
      const { parent, index } = list;
      this.writer.remove(list);
      this.writer.insertChild(index!, paragraphs, parent!);
    }
  }

  /** And those without an address, unless they are being taken over. */
  removeRemoteImages(content: ViewDocumentFragment): void {
    for (const image of elementsIn(content, 'img')) this.writer.removeAttribute('srcset', image);
    this.remove(
      content,
      (element) => element.name === 'img' && !element.hasAttribute('uploadId') && !element.getAttribute('src')?.startsWith('data:'),
    );
  }

  removeMathAnnotations(content: ViewDocumentFragment): void {
    this.remove(content, ({ name, parent }) => name.includes('annotation') && !!parent?.is('element', 'semantics'));
    for (const semantics of elementsIn(content, 'semantics').reverse()) this.writer.unwrapElement(semantics);
  }

  /** The engine also reads it from a wrapper and from styles. */
  removeTableAlignment(content: ViewDocumentFragment): void {
    for (const table of elementsIn(content, 'table')) {
      this.writer.removeStyle(['float', 'margin-left', 'margin-right'], table);
      for (const element of [table, table.parent]) if (element?.is('element')) this.writer.removeAttribute('align', element);
    }
  }

  fixTableStyles(content: ViewDocumentFragment): void {
    for (const table of elementsIn(content, 'table')) {
      for (const attribute of ['border', 'cellpadding']) this.writer.removeAttribute(attribute, table);
      if (uniformSideValue(table.getNormalizedStyle('border-style')) === 'none') this.writer.removeStyle('border', table);
    }
    for (const cell of elementsIn(content, 'td', 'th')) if (cell.findAncestor('table')) fixCellStyles(this.writer, cell);
  }

  /** A spreadsheet measures its columns for smaller letters; here they would cut words in two. Its cells have no paragraphs. */
  freeSheetColumns(content: ViewDocumentFragment): void {
    for (const table of elementsIn(content, 'table')) {
      if (table.findAncestor('figure') || elementsIn(table, 'p').length) continue;
      for (const columns of elementsIn(table, 'colgroup')) this.writer.remove(columns);
      for (const element of [table, ...elementsIn(table, 'td', 'th')]) {
        this.writer.removeAttribute('width', element);
        this.writer.removeStyle('width', element);
      }
    }
  }

  convertListStyleNames(content: ViewDocumentFragment): void {
    for (const list of elementsIn(content, 'ol', 'ul')) {
      const name = LIST_STYLE_NAMES[list.getStyle('list-style-type') ?? ''];
      if (name) this.writer.setStyle('list-style-type', name, list);
    }
  }

  convertSymbolCharacters(content: ViewDocumentFragment): void {
    const converted = new Set<unknown>();
    for (const node of nodesIn(content)) {
      const table = node.is('element') && symbolFontTables[node.getStyle('font-family')?.replaceAll('"', '') ?? ''];
      if (!table || node.getAncestors().some((ancestor) => converted.has(ancestor))) continue;
      converted.add(node);
      for (const text of textsIn(node)) {
        setText(this.writer, text, Array.from(text.data, (character) => mapSymbolCharacter(character, table)).join(''));
      }
    }
  }

  modifyTabs(content: ViewDocumentFragment): void {
    for (const text of textsIn(content)) setText(this.writer, text, text.data.replace(FOUR_BLANKS, '\u00a0\u00a0\u00a0 '));
  }

  private remove(content: ViewDocumentFragment, isUnwanted: (element: ViewElement) => boolean): void {
    removeElements(this.writer, content, elementsIn(content).filter(isUnwanted));
  }
}

type ContentInsertionListener = (event: unknown, data: ClipboardContentInsertionEvent['args'][0]) => void;
