/** Walks pasted content before it becomes part of the model, and takes things out of it. */
import type { ViewDocumentFragment, ViewElement, ViewNode, ViewText, ViewUpcastWriter } from 'ckeditor5';

export type ViewParent = ViewElement | ViewDocumentFragment;

/** In document order. The list stands still while the tree is changed. */
export function nodesIn(root: ViewParent): ViewNode[] {
  const nodes: ViewNode[] = [];
  const rest: ViewNode[] = [...root.getChildren()].reverse();
  for (let node = rest.pop(); node; node = rest.pop()) {
    nodes.push(node);
    if (node.is('element')) for (let index = node.childCount - 1; index >= 0; index--) rest.push(node.getChild(index)!);
  }
  return nodes;
}

export function elementsIn(root: ViewParent, ...names: readonly string[]): ViewElement[] {
  return nodesIn(root).filter((node): node is ViewElement => node.is('element') && (!names.length || names.includes(node.name)));
}

export const textsIn = (root: ViewParent): ViewText[] => nodesIn(root).filter((node): node is ViewText => node.is('$text'));

/** Takes each element out together with the wrappers that hold nothing else. An empty cell stays: without it the others would move. */
export function removeElements(writer: ViewUpcastWriter, root: ViewParent, elements: readonly ViewElement[]): void {
  for (const element of elements) {
    if (element.root !== root) continue;
    let outermost = element;
    for (let around = element.parent!; around !== root && around.childCount === 1 && !isCell(around); around = around.parent!)
      outermost = around as ViewElement;
    writer.remove(outermost);
  }
}

const isCell = (parent: ViewElement | ViewDocumentFragment): boolean => parent.is('element', 'td') || parent.is('element', 'th');

export function setText(writer: ViewUpcastWriter, text: ViewText, data: string): void {
  if (data === text.data) return;
  const { parent, index } = text;
  writer.remove(text);
  writer.insertChild(index!, writer.createText(data), parent!);
}

/**
 * Makes one text of lines that follow each other: the engine adds texts one by one, and goes through the whole paragraph each time.
 * Breaks before all text stay: not everywhere they become a blank.
 */
export function joinLines(writer: ViewUpcastWriter, root: ViewParent): void {
  for (const parent of [root, ...elementsIn(root)]) {
    const children = [...parent.getChildren()];
    for (let end = children.length, at = end - 1; end > 0; end = at--) {
      let start = end;
      for (; at >= 0 && isLine(children[at]!); at--) if (children[at]!.is('$text')) start = at;
      if (end - start < 2) continue;
      const lines = children.slice(start, end).map((node) => (node.is('$text') ? node.data : ' '));
      writer.removeChildren(start, lines.length, parent);
      writer.insertChild(start, writer.createText(lines.join('')), parent);
    }
  }
}

const isLine = (node: ViewNode): boolean => node.is('$text') || node.is('element', 'br');
