/** Finds styles and lists by their ids without searching the part each time. */
import { TreeVersion } from './tree-version.ts';

interface PartIndex {
  readonly version: TreeVersion;
  seen: number;
  readonly tables: Map<string, Map<string, Element>>;
}
const indexes = new WeakMap<Document, PartIndex>();

/** Among the children of the part's root; the first one counts. */
export function findInPart(part: Document, tagName: string, idAttribute: string, id: string): Element | null {
  let index = indexes.get(part);
  if (!index) indexes.set(part, (index = { version: new TreeVersion(part), seen: 0, tables: new Map() }));
  const version = index.version.current;
  if (version !== index.seen) index.tables.clear();
  index.seen = version;

  let table = index.tables.get(tagName);
  if (!table) {
    index.tables.set(tagName, (table = new Map()));
    for (const child of part.documentElement.children) {
      const key = child.tagName === tagName ? child.getAttribute(idAttribute) : null;
      if (key !== null && !table.has(key)) table.set(key, child);
    }
  }
  return table.get(id) ?? null;
}
