/** Scrolls everything around an editor that scrolls, from the inside out, until its selection can be seen. The body stays. */
import type { Editor } from 'ckeditor5';

export function scrollSelectionIntoView(editor: Editor): void {
  const { domConverter, document: viewDocument } = editor.editing.view;
  const viewRange = viewDocument.selection.getFirstRange();
  const range = viewRange && domConverter.viewRangeToDom(viewRange);
  if (!range) return;
  const { commonAncestorContainer: start } = range;
  let box = start instanceof Element ? start : start.parentElement;
  for (; box && box !== document.body; box = box.parentElement) scrollInside(box, rectangleOf(range));
}

/** A caret in an empty line has no rectangle of its own. */
function rectangleOf(range: Range): DOMRect {
  const rectangle = range.getBoundingClientRect();
  const { startContainer: node } = range;
  const isMissing = !rectangle.width && !rectangle.height;
  return isMissing ? (node instanceof Element ? node : node.parentElement!).getBoundingClientRect() : rectangle;
}

/** Leaves half a box of room on the side from which the selection came. */
function scrollInside(box: Element, { top, bottom, left, right }: DOMRect): void {
  const outer = box.getBoundingClientRect();
  const boxTop = outer.top + box.clientTop;
  const boxLeft = outer.left + box.clientLeft;
  const by = (start: number, end: number, boxStart: number, size: number) =>
    start < boxStart ? start - boxStart - size / 2 : end > boxStart + size ? end - boxStart - size + size / 2 : 0;
  box.scrollTop += by(top, bottom, boxTop, box.clientHeight);
  box.scrollLeft += by(left, right, boxLeft, box.clientWidth);
}
