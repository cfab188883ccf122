/** Finds styles and lists by their ids without searching the part each time. */
import { TreeReading } from '../../common/text/tree-version.ts';

/** By tag name, then by id. */
type PartIndex = Map<string, Map<string, Element>>;
const indexes = new WeakMap<Document, TreeReading<PartIndex>>();

/** Among the children of the part's root; the first one counts. */
export function findInPart(part: Document, tagName: string, idAttribute: string, id: string): Element | null {
  let index = indexes.get(part);
  if (!index) indexes.set(part, (index = new TreeReading((): PartIndex => new Map(), part)));
  const tables = index.current;
  let table = tables.get(tagName);
  if (!table) {
    tables.set(tagName, (table = new Map()));
    for (const child of part.documentElement.children) {
      const key = child.tagName === tagName ? child.getAttribute(idAttribute) : null;
      if (key !== null && !table.has(key)) table.set(key, child);
    }
  }
  return table.get(id) ?? null;
}
