/** The text of an element as its reader sees it: deleted text, which stays in the element, does not count. */
import { textNodes } from '../common/text/text-nodes.ts';

const isDeleted = (node: Text): boolean => !!node.parentElement!.closest('del');

export const visibleText = (element: Element): string =>
  textNodes(element)
    .filter((node) => !isDeleted(node))
    .map(({ data }) => data)
    .join('');

/** The offset in the whole text, deleted text included, of a visible character. */
export function placeInText(element: Element, visibleOffset: number): number {
  let place = 0;
  let left = visibleOffset;
  for (const node of textNodes(element)) {
    if (!isDeleted(node)) {
      if (left < node.length) return place + left;
      left -= node.length;
    }
    place += node.length;
  }
  return place;
}

/**
 * Takes out all that stands from the offset on. Inline elements that it cuts through are copied around it.
 * Without a range: every change of a document goes through all ranges ever made in it.
 */
export function cutTextFrom(element: Element, offset: number): DocumentFragment {
  const rest = element.ownerDocument.createDocumentFragment();
  const start = textNodeAt(element, offset);
  if (!start) return rest;
  let parent = start.parentNode!;
  let taken = withFollowing(start);
  while (parent !== element) {
    const copy = parent.cloneNode() as Element;
    copy.append(...taken);
    taken = [copy, ...withFollowing(parent.nextSibling)];
    parent = parent.parentNode!;
  }
  rest.append(...taken);
  dropEmptyEdge(element, 'lastChild');
  dropEmptyEdge(rest, 'firstChild');
  return rest;
}

/** The text node that begins at the offset. */
function textNodeAt(element: Element, offset: number): Text | undefined {
  let left = offset;
  for (const node of textNodes(element)) {
    if (left < node.length) return left ? node.splitText(left) : node;
    left -= node.length;
  }
  return undefined;
}

function withFollowing(first: ChildNode | null): ChildNode[] {
  const nodes: ChildNode[] = [];
  for (let node = first; node; node = node.nextSibling) nodes.push(node);
  return nodes;
}

/** Cutting leaves an empty copy of an element where it began or ended. */
function dropEmptyEdge(parent: ParentNode, edge: 'firstChild' | 'lastChild'): void {
  let node: Node = parent;
  while (node[edge]) node = node[edge];
  while (node !== parent && !node.hasChildNodes() && !node.textContent && !/^(?:IMG|BR)$/.test(node.nodeName)) {
    const { parentNode } = node;
    (node as ChildNode).remove();
    node = parentNode!;
  }
}
