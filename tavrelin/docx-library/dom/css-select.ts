/** How lists search: by the page's own selectors, below the topmost of their nodes, so that nothing is found twice. */
import { isElementNode } from './dom-nodes.ts';

export interface QueryConfig {
  readonly document: Document;
  /** A root itself is never a match. */
  cssSelectAll(roots: readonly Node[], selector: string): Element[];
  cssSelectOne(roots: readonly Node[], selector: string): Element | null;
  cssIs(node: Node, selector: string): boolean;
}

export type CssOperations = Omit<QueryConfig, 'document'>;

export const cssOperations: CssOperations = {
  cssSelectAll: (roots, selector) => findTopmostRoots(roots).flatMap((root) => [...root.querySelectorAll(selector)]),
  cssSelectOne(roots, selector) {
    for (const root of findTopmostRoots(roots)) {
      const found = root.querySelector(selector);
      if (found) return found;
    }
    return null;
  },
  cssIs: (node, selector) => isElementNode(node) && node.matches(selector),
};

export const pageConfig: QueryConfig = {
  ...cssOperations,
  get document() {
    return document;
  },
};

export function findTopmostRoots(roots: readonly Node[]): Element[] {
  const elements = new Set(roots.filter(isElementNode));
  if (elements.size < 2) return [...elements];
  return [...elements].filter((element) => {
    for (let parent = element.parentElement; parent; parent = parent.parentElement) if (elements.has(parent)) return false;
    return true;
  });
}
