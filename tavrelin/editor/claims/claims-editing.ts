/**
 * Gives the text of a claim editor its shape: the first block is the preamble, and keys at the claim's ends ask the screen
 * for a new claim, for deleting this one or for its neighbours.
 */
import { ListEditing, Plugin, type ModelDocumentSelection, type ModelElement, type ModelWriter } from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE, CLAIM_PREAMBLE_ATTRIBUTE } from '../claim-editing.ts';
import { getRangeText, isElementEmpty } from '../fields/model-text.ts';
import { struckRanges } from '../tagging/struck-text.ts';
import { claimBlocks } from './claim-blocks.ts';
import { ClaimIndent } from './claim-indent.ts';

/** Before lists, tables and the engine's own handling. */
const first = { context: '$capture', priority: 'high' } as const;

interface KeyEvent {
  stop(): void;
}
interface KeyData {
  preventDefault(): void;
  readonly isSoft?: boolean;
  readonly direction?: 'forward' | 'backward';
  readonly domEvent: KeyboardEvent;
}

/** Fires "addClaim", "deleteClaim", "navToPrevClaim" and "navToNextClaim". */
export class ClaimsEditing extends Plugin {
  static get pluginName() {
    return 'ClaimsEditing' as const;
  }
  static get requires() {
    return [ClaimIndent, ListEditing] as const;
  }

  init(): void {
    const { editing, keystrokes, model } = this.editor;
    model.document.registerPostFixer((writer) => this.markPreamble(writer));
    const ask = (name: string, event: KeyEvent, data: KeyData) => {
      event.stop();
      data.preventDefault();
      this.fire(name);
    };
    const { document } = editing.view;
    keystrokes.set('Ctrl+Enter', (_data, cancel) => {
      cancel();
      this.fire('addClaim');
    });
    this.listenTo(
      document,
      'enter',
      (event, data: KeyData) => {
        if (data.isSoft || !this.isFinished(model.document.selection)) return;
        this.removeEmptyEnd();
        ask('addClaim', event, data);
      },
      first,
    );
    this.listenTo(
      document,
      'delete',
      (event, data: KeyData) => {
        if (this.isAtEnd('start') && isElementEmpty(this.editor, this.root)) ask('deleteClaim', event, data);
      },
      first,
    );
    this.listenTo(
      document,
      'arrowKey',
      (event, data: KeyData) => {
        const { key, altKey, ctrlKey, metaKey, shiftKey } = data.domEvent;
        if (altKey || ctrlKey || metaKey || shiftKey) return;
        const isBack = key === 'ArrowLeft' || key === 'ArrowUp';
        if (this.isAtEnd(isBack ? 'start' : 'end')) ask(isBack ? 'navToPrevClaim' : 'navToNextClaim', event, data);
      },
      first,
    );
  }

  private get root(): ModelElement {
    return this.editor.model.document.getRoot()!;
  }

  /** The caret stands at the very start or end of the claim. */
  private isAtEnd(end: 'start' | 'end'): boolean {
    const { model } = this.editor;
    const { selection } = model.document;
    const block = this.root.getChild(end === 'start' ? 0 : this.root.childCount - 1);
    return (
      selection.isCollapsed &&
      !!block?.is('element') &&
      selection.anchor!.isEqual(model.createPositionAt(block, end === 'start' ? 0 : 'end'))
    );
  }

  /** Only blanks behind the caret, and before it a full stop or an empty block. What is marked as deleted does not count. */
  private isFinished({ anchor, isCollapsed }: ModelDocumentSelection): boolean {
    const { model } = this.editor;
    if (!isCollapsed || anchor!.parent.parent !== this.root) return false;
    const struck = struckRanges(model);
    const read = (start: typeof anchor, end: typeof anchor) =>
      getRangeText(model, model.createRange(start!, end!), (text) => {
        const range = model.createRangeOn(text);
        return !struck.some((each) => each.containsRange(range, true));
      }).trim();
    if (read(anchor, model.createPositionAt(this.root, 'end'))) return false;
    const before = read(model.createPositionAt(anchor!.parent, 0), anchor);
    return !before || before.endsWith('.');
  }

  private removeEmptyEnd(): void {
    const { model } = this.editor;
    const blocks = [...this.root.getChildren()] as ModelElement[];
    const isBlank = (block: ModelElement) => !model.schema.isObject(block) && isElementEmpty(this.editor, block);
    let kept = blocks.length;
    while (kept > 1 && isBlank(blocks[kept - 1]!)) kept--;
    if (kept === blocks.length) return;
    const last = blocks[kept - 1]!;
    model.change((writer) => {
      const start = model.schema.isObject(last) ? writer.createPositionAfter(last) : writer.createPositionAt(last, 'end');
      const range = writer.createRange(start, writer.createPositionAt(this.root, 'end'));
      model.deleteContent(writer.createSelection(range), { doNotFixSelection: true, doNotAutoparagraph: true });
    });
  }

  private markPreamble(writer: ModelWriter): boolean {
    const [preamble, ...clauses] = claimBlocks(this.root);
    if (!preamble) return false;
    const wrong = clauses.filter((clause) => clause.hasAttribute(CLAIM_PREAMBLE_ATTRIBUTE));
    const isRight = preamble.hasAttribute(CLAIM_PREAMBLE_ATTRIBUTE) && !preamble.hasAttribute(CLAIM_LEVEL_ATTRIBUTE);
    if (!isRight) {
      writer.setAttribute(CLAIM_PREAMBLE_ATTRIBUTE, true, preamble);
      writer.removeAttribute(CLAIM_LEVEL_ATTRIBUTE, preamble);
    }
    for (const clause of wrong) writer.removeAttribute(CLAIM_PREAMBLE_ATTRIBUTE, clause);
    return !isRight || wrong.length > 0;
  }
}
