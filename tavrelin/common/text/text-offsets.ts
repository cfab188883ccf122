/**
 * Finds, splits and replaces the text of an element by character offset.
 * Offsets pass over the line breaks and indentation at both ends of each text node, which imported markup carries.
 */
import { textNodes } from './text-nodes.ts';

export type ListTextNodes = (element: Element) => Text[];

export interface InsertAtOptions {
  /** Asked before an ancestor is split; answers the node to go on with, or nothing to have it split. */
  readonly callback?: (ancestor: Element, node: Node) => Node | null | undefined | void;
  readonly getTextNodes?: ListTextNodes;
}

export interface InsertedNode {
  readonly el: Element;
  readonly tag: Node;
  readonly insertedOffset: number;
  readonly requestedOffset: number;
}

export function getTrimmedText(node: Node, { trimWhitespace = true }: { trimWhitespace?: boolean } = {}): string {
  const text = node.textContent ?? '';
  if (!trimWhitespace) return text;
  const trimmed = text.slice(indentationLength(text));
  const end = trimmed.indexOf('\n', trimmed.trimEnd().length);
  return end < 0 ? trimmed : trimmed.slice(0, end);
}

interface TextPlace {
  readonly node: Text;
  readonly index: number;
}

/** An offset between two nodes belongs to the second. */
function findOffset(nodes: readonly Text[], offset: number): TextPlace | null {
  let rest = offset;
  for (const [position, node] of nodes.entries()) {
    const { length } = getTrimmedText(node);
    if (length < rest || (length === rest && position < nodes.length - 1)) rest -= length;
    else return { node, index: rest && indentationLength(node.data) + rest };
  }
  return null;
}

const splitAt = ({ node, index }: TextPlace): Text => (index ? node.splitText(index) : node);

/** The text node that starts at the offset; one that only holds it is split. */
export function getNodeAtTextOffset(element: Element, offset: number, getTextNodes: ListTextNodes = textNodes): Text | null {
  const place = findOffset(getTextNodes(element), offset);
  return place && splitAt(place);
}

/** Inserts the node as a direct child of the element. */
export function insertAtTextOffset(element: Element, tag: Node, offset: number, options: InsertAtOptions = {}): InsertedNode {
  const { getTextNodes = textNodes, callback } = options;
  const length = textLength(getTextNodes(element));
  const target = offset < length ? getNodeAtTextOffset(element, offset, getTextNodes) : null;
  if (!target) {
    element.append(tag);
    return { el: element, tag, insertedOffset: length, requestedOffset: offset };
  }
  const lifted = lift(target, element, callback);
  const before = getTextNodes(element).filter((node) => lifted.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_PRECEDING);
  element.insertBefore(tag, lifted);
  if (isEmpty(lifted)) element.removeChild(lifted);
  return { el: element, tag, insertedOffset: textLength(before), requestedOffset: offset };
}

export function replaceTextRange(element: Element, start: number, length: number, ...replacement: Node[]): Element {
  const nodes = textNodes(element);
  const places = [start + length, start].map((offset) => findOffset(nodes, offset)); // before a split makes indentation of a line break
  const [end = null, first = null] = places.map((place) => place && lift(splitAt(place), element));
  let child = first;
  while (child && child !== end) {
    const next: Node | null = child.nextSibling;
    element.removeChild(child);
    child = next;
  }
  for (const node of replacement) element.insertBefore(node, end);
  if (end && isEmpty(end)) element.removeChild(end);
  return element;
}

/** Splits the ancestors below the element so that the node, or what now holds it, becomes a direct child. */
function lift(node: Node, element: Element, callback?: InsertAtOptions['callback']): Node {
  let lifted = node;
  while (lifted.parentNode && lifted.parentNode !== element) {
    const ancestor = lifted.parentNode as Element;
    lifted = callback?.(ancestor, lifted) ?? splitBefore(ancestor, lifted);
  }
  return lifted;
}

function splitBefore(ancestor: Element, node: Node): Element {
  if (node === ancestor.firstChild) return ancestor;
  const rest = ancestor.cloneNode() as Element;
  ancestor.after(rest);
  for (let next: Node | null = node; next;) {
    const moved: Node = next;
    next = moved.nextSibling;
    rest.append(moved);
  }
  return rest;
}

const textLength = (nodes: readonly Text[]): number => nodes.reduce((sum, node) => sum + getTrimmedText(node).length, 0);

/** No-break spaces are text. */
const indentationLength = (text: string): number => /^\n[^\S\u00a0]*/.exec(text)?.[0].length ?? 0;

const isEmpty = (node: Node): boolean => !getTrimmedText(node) && !(node as Element).querySelector?.('*');
