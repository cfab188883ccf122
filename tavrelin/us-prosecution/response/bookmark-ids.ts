/** Ids of new bookmarks, counted on from those of the part: Word drops a bookmark whose id is taken. */
const lastIds = new WeakMap<Document, number>();

export function takeBookmarkId(part: Document): string {
  const ids = () => Array.from(part.querySelectorAll('*|bookmarkStart'), (start) => Number(start.getAttribute('w:id')) || 0);
  const id = (lastIds.get(part) ?? ids().reduce((highest, each) => Math.max(highest, each), 0)) + 1;
  lastIds.set(part, id);
  return String(id);
}
