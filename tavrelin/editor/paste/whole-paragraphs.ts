/**
 * Whole paragraphs are cut and pasted as such, with their breaks: a clause that is moved leaves no empty one behind and does not run
 * into its new neighbour. They are marked on the clipboard as browsers mark them.
 */
import {
  ClipboardPipeline,
  Plugin,
  priorities,
  type ClipboardContentInsertionEvent,
  type ModelElement,
  type ViewDocumentClipboardOutputEvent,
  type ViewDocumentMouseDownEvent,
} from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';

/** How browsers say that the copied passage ended with its paragraph. */
export const PARAGRAPH_END = 'Apple-interchange-newline';

export class WholeParagraphs extends Plugin {
  static get pluginName() {
    return 'WholeParagraphs' as const;
  }
  static get requires() {
    return [ClipboardPipeline] as const;
  }

  /** The last paragraph of a text has no break behind it: only the clicks tell that it was meant as a whole. */
  private isTripleClick = false;

  init(): void {
    const { editing, plugins } = this.editor;
    const { document } = editing.view;
    this.listenTo<ViewDocumentMouseDownEvent>(document, 'mousedown', (_event, { domEvent }) => {
      this.isTripleClick = domEvent.detail > 2;
    });
    this.listenTo(document, 'arrowKey', () => {
      this.isTripleClick = false;
    });
    let blocks: readonly ModelElement[] = [];
    const find = () => {
      blocks = this.selectedParagraphs;
    };
    this.listenTo<ViewDocumentClipboardOutputEvent>(document, 'clipboardOutput', find, { priority: 'high' });
    // all of the engine has written to the clipboard by then, and the paragraphs are empty
    const finish = (_event: unknown, { dataTransfer, method }: ViewDocumentClipboardOutputEvent['args'][0]) => {
      if (!blocks.length || method === 'dragstart') return;
      dataTransfer.setData('text/html', `${dataTransfer.getData('text/html')}<br class="${PARAGRAPH_END}">`);
      if (method === 'cut') this.remove(blocks);
    };
    this.listenTo<ViewDocumentClipboardOutputEvent>(document, 'clipboardOutput', finish, { priority: priorities.lowest - 1 });
    const insert = (_event: unknown, { dataTransfer, method }: ClipboardContentInsertionEvent['args'][0]) => {
      if (method === 'paste' && dataTransfer.getData('text/html').includes(PARAGRAPH_END)) this.stepOutOfParagraph();
    };
    this.listenTo<ClipboardContentInsertionEvent>(plugins.get(ClipboardPipeline), 'contentInsertion', insert, { priority: 'high' });
  }

  private get selectedParagraphs(): readonly ModelElement[] {
    const { model } = this.editor;
    const { selection } = model.document;
    const [start, end] = [selection.getFirstPosition()!, selection.getLastPosition()!];
    const blocks = [...selection.getSelectedBlocks()];
    const endsWithBreak = end.isAtStart && end.parent !== blocks.at(-1);
    const isWhole = start.isAtStart && (endsWithBreak || (end.isAtEnd && (blocks.length > 1 || this.isTripleClick)));
    const isOfOneText = blocks.every((block) => isTextBlock(model, block) && block.parent === blocks[0]!.parent);
    return !selection.isCollapsed && isWhole && isOfOneText ? blocks : [];
  }

  /** What is left of them: one that is empty, or all with their text struck. */
  private remove(blocks: readonly ModelElement[]): void {
    const { model } = this.editor;
    const left = blocks.filter(({ root }) => root === model.document.getRoot());
    const [first, last] = [left[0], left.at(-1)];
    const next = last?.nextSibling;
    if (!first || !last || (!first.previousSibling && !next)) return;
    model.change((writer) => {
      const range = writer.createRange(writer.createPositionBefore(first), writer.createPositionAfter(last));
      model.deleteContent(writer.createSelection(range), { doNotAutoparagraph: true, doNotResetEntireContent: true });
      if (isTextBlock(model, next)) writer.setSelection(next, 0); // pasted here, they stand where they were
    });
  }

  private stepOutOfParagraph(): void {
    const { model } = this.editor;
    const { selection } = model.document;
    const { parent, isAtStart } = selection.anchor!;
    if (selection.isCollapsed && isAtStart && isTextBlock(model, parent) && !parent.isEmpty && parent.parent?.is('rootElement'))
      model.change((writer) => writer.setSelection(writer.createPositionBefore(parent)));
  }
}
