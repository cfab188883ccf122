/** Puts text of an element into another one, by offsets. */
import type { TextRange } from '../../document-services/prosecution/office-action-sentences.ts';

/** One for all: every change of a document goes through all ranges that were made in it. */
let range: Range | undefined;

/**
 * Elements that the text fills only in part are cut in two. Whoever wraps several texts begins with the last one: then the offsets
 * before it stay right, and its place is found at once.
 */
export function wrapText(root: Element, { start, end }: TextRange, wrapper: Element): void {
  range ??= new Range();
  const texts = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let at = 0;
  while (at < end && texts.nextNode()) {
    const node = texts.currentNode as Text;
    const next = at + node.length;
    if (start >= at && start < next) range.setStart(node, start - at);
    if (end <= next) range.setEnd(node, end - at);
    at = next;
  }
  wrapper.append(range.extractContents());
  range.insertNode(wrapper);
}
