/** Builds WordprocessingML from templates, and splits what stands around an element. */
import { isDOMArray, isDomNode } from './dom/dom-nodes.ts';
import { docx$ } from './dom/docx-query.ts';
import { makeIdIterator } from './id-iterator.ts';
import { cloneWithOnlyProps, findDescendantByTags, isProperties, ooxmlEl, setOoxAttr } from './ooxml-functions.ts';
import { qv } from './dom/selector-makers.ts';

/**
 * Tagged template: one new element; its lines may be indented. Nodes are moved in.
 * Plain values are inserted as MARKUP, so give foreign text as text nodes.
 */
export function wDom(template: TemplateStringsArray, ...values: unknown[]): Element {
  const moved = new Map<number, readonly Node[]>();
  const markup = template
    .map((part, index) => {
      const value = values[index];
      if (value === null || value === undefined) return part;
      if (isDOMArray(value) || isDomNode(value)) {
        moved.set(index, isDOMArray(value) ? value.toArray() : [value]);
        return `${part}<qv:placeholder id="${index}"/>`;
      }
      if (typeof (value as object).toString !== 'function') throw new Error('unknown value type');
      return part + String(value);
    })
    .join('');

  const [root] = docx$(ooxmlEl('p'))
    .newFromXml(markup.replace(/>\r?\n\s+</g, '><'))
    .toElements();
  for (const [index, nodes] of moved) {
    const placeholder = root?.querySelector(qv`placeholder[id="${index}"]`);
    if (!placeholder) throw new Error('no placeholder found');
    placeholder.replaceWith(...nodes);
  }
  return root!;
}

/**
 * Splits the element's ancestors, so that a child of the container begins (with `after`: ends) with it.
 * Nothing is split where the element stands at the edge already.
 */
export function deepSplit(container: Element, element: Element, { after = false }: { readonly after?: boolean } = {}): Element {
  const ancestors: Element[] = [];
  for (let parent = element.parentElement; parent && parent !== container; parent = parent.parentElement) ancestors.push(parent);
  const path = [element, ...ancestors];
  const isAtEdge = path.slice(0, -1).every((child, index) => contentOf(path[index + 1]!).at(after ? -1 : 0) === child);
  if (isAtEdge) return path.at(-1)!;

  return ancestors.reduce((child, ancestor) => {
    const content = contentOf(ancestor);
    const at = content.indexOf(child);
    const copy = cloneWithOnlyProps(ancestor);
    renewId(copy);
    if (after) {
      ancestor.before(copy);
      copy.append(...content.slice(0, at + 1));
    } else {
      ancestor.after(copy);
      copy.append(...content.slice(at));
    }
    return copy;
  }, element);
}

/** Tracked changes and content controls must not share their ids. */
function renewId(copy: Element): void {
  const id = String(ids.next().value);
  if (copy.hasAttribute('w:id')) setOoxAttr(copy, 'id', id);
  const control = findDescendantByTags(copy, 'w:sdtPr', 'w:id');
  if (control) setOoxAttr(control, 'val', id);
}
const ids = makeIdIterator();

const contentOf = (element: Element): Element[] => [...element.children].filter((child) => !isProperties(child));
