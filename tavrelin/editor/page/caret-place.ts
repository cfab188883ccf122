/** Where the caret stands in a text, and on the screen. */
import type { RichTextEditor } from '../create-editor.ts';

/** Backwards or forwards. */
export type Way = -1 | 1;

/** The editor adds the element that stands for a selected table or picture. */
const LAST_BLOCK = '.ck-content > :nth-last-child(1 of :not(.ck-fake-selection-container))';

/** The selection reaches the very start or end of the text. */
export function isAtEdge({ model }: RichTextEditor, way: Way): boolean {
  const range = model.document.selection.getFirstRange()!;
  const root = model.document.getRoot()!;
  return way < 0 ? range.start.isTouching(model.createPositionAt(root, 0)) : range.end.isTouching(model.createPositionAt(root, 'end'));
}

export function isOnEdgeLine({ sourceElement }: RichTextEditor, way: Way): boolean {
  const caret = caretBox();
  return (way < 0 ? caret.top - sourceElement.getBoundingClientRect().top : bottomOf(sourceElement) - caret.bottom) < caret.height;
}

/**
 * Where a line was broken for want of room, its end and the start of the next are one place, and only the browser knows at which of them
 * the caret stands.
 */
export function isAtSoftBreak(): boolean {
  const { focusNode, focusOffset } = getSelection()!;
  if (!(focusNode instanceof Text) || !focusOffset) return false;
  const range = document.createRange();
  range.setStart(focusNode, focusOffset - 1);
  range.setEnd(focusNode, focusOffset);
  return range.getBoundingClientRect().bottom <= caretBox().top + 1;
}

/** By a line, as its key does. False when there is none. */
export function moveByLine(way: Way): boolean {
  const selection = getSelection()!;
  const { focusNode, focusOffset } = selection;
  selection.modify('move', way < 0 ? 'backward' : 'forward', 'line');
  return selection.focusNode !== focusNode || selection.focusOffset !== focusOffset;
}

/** Where its words end: a title page is as high as the sheet. */
export function bottomOf(text: Element): number {
  return (text.querySelector(LAST_BLOCK) ?? text).getBoundingClientRect().bottom;
}

/** An empty paragraph has no place of its own for the caret. */
export function caretBox(): DOMRect {
  const { focusNode, focusOffset } = getSelection()!;
  const range = document.createRange();
  const next = focusNode!.childNodes[focusOffset];
  if (next instanceof Text)
    range.setStart(next, 0); // behind a label that is no text
  else range.setStart(focusNode!, focusOffset);
  const element = focusNode instanceof Element ? (focusNode.childNodes[focusOffset] ?? focusNode) : focusNode!.parentElement!;
  return [...range.getClientRects()].at(-1) ?? (element instanceof Element ? element : focusNode!.parentElement!).getBoundingClientRect();
}
