/** Texts that a page shows as pictures can be selected there. Here is what was selected, in the text itself. */
import type { ModelPosition, ModelRange, ViewElement, ViewNode } from 'ckeditor5';
import type { RichText } from './rich-text.ts';

/** `picture` holds what `drawText` gave, as it gave it. Undefined where the selection lies elsewhere, or is empty. */
export function rangeInPicture(text: RichText, picture: Element, selection: Selection | null): ModelRange | undefined {
  if (!selection?.rangeCount || selection.isCollapsed) return undefined;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  if (!picture.contains(startContainer)) return undefined;
  const start = positionInPicture(text, picture, startContainer, startOffset);
  const isWithin = picture.contains(endContainer);
  const end = isWithin ? positionInPicture(text, picture, endContainer, endOffset) : text.modelRange.end;
  return end.isAfter(start) ? text.model.createRange(start, end) : undefined;
}

/** The picture has one node for each node of the editor's view. */
function positionInPicture({ editor, modelRoot }: RichText, picture: Element, place: Node, offset: number): ModelPosition {
  const { view, mapper } = editor.editing;
  const path: number[] = [];
  for (let node: Node = place; node !== picture; node = node.parentNode!)
    path.unshift([...node.parentNode!.childNodes].indexOf(node as ChildNode));
  let found: ViewNode = mapper.toViewElement(modelRoot)!;
  for (const index of path) {
    const child = (found as ViewElement).getChild(index);
    // what the editor draws by itself is no text
    if (!child || child.is('uiElement') || child.is('rawElement')) return mapper.toModelPosition(view.createPositionAt(found, index));
    found = child;
  }
  const last = found.is('$text') ? found.data.length : (found as ViewElement).childCount;
  return mapper.toModelPosition(view.createPositionAt(found, Math.min(offset, last)));
}

/** Draws anew and selects the same letters again. */
export function redrawPicture(picture: Element, nodes: readonly ChildNode[]): void {
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  const isOurs = range && !range.collapsed && picture.contains(range.startContainer) && picture.contains(range.endContainer);
  const places = isOurs ? [lettersBefore(picture, range, 'start'), lettersBefore(picture, range, 'end')] : [];
  picture.replaceChildren(...nodes);
  const [start, end] = places.map((letters) => placeAfter(picture, letters));
  if (start && end) selection!.setBaseAndExtent(...start, ...end);
}

function lettersBefore(picture: Element, range: Range, side: 'start' | 'end'): number {
  const before = document.createRange();
  before.setStart(picture, 0);
  before.setEnd(range[`${side}Container`], range[`${side}Offset`]);
  return before.toString().length;
}

function placeAfter(picture: Element, letters: number): readonly [Text, number] | undefined {
  const walker = document.createTreeWalker(picture, NodeFilter.SHOW_TEXT);
  let rest = letters;
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    if (rest <= node.length) return [node, rest];
    rest -= node.length;
  }
  return undefined;
}
