/** Accepts or rejects the tracked changes below an element. What was moved goes from its old place, or from the new one. */
import { findChildByTag, findDescendantByTags, ooxmlEl } from '../ooxml-functions.ts';
import { insertInOrder } from '../dom/schema-order.ts';
import { w } from '../dom/selector-makers.ts';

export function acceptChanges(root: Element): void {
  settleChanges(root, ['del', 'moveFrom'], ['ins', 'moveTo']);
}

export function rejectChanges(root: Element): void {
  settleChanges(root, ['ins', 'moveTo'], ['del', 'moveFrom']);
  for (const text of root.querySelectorAll(w`delText`)) text.replaceWith(renameText(text, 't'));
  for (const text of root.querySelectorAll(w`delInstrText`)) text.replaceWith(renameText(text, 'instrText'));
}

/** A `w:t` in place of a `w:delText`, or the other way round. */
export function renameText(text: Element, name: 't' | 'delText' | 'instrText'): Element {
  const renamed = ooxmlEl(name);
  for (const attribute of text.attributes) renamed.setAttributeNode(attribute.cloneNode() as Attr);
  renamed.append(...text.childNodes);
  return renamed;
}

/** Names of elements around text, and in the properties of paragraph marks and rows. */
type Changes = readonly [change: string, move: string];

function settleChanges(root: Element, gone: Changes, kept: Changes): void {
  removeRows(root, gone);
  const [change, move] = gone;
  const marks = root.querySelectorAll(w`p > pPr > rPr > ${change}, p > pPr > rPr > ${move}`);
  const unmarked = new Set(Array.from(marks, (mark) => mark.closest(w`p`)!));
  for (const element of root.querySelectorAll(w`${change}, ${move}, rPrChange, pPrChange`)) element.remove();
  for (const element of root.querySelectorAll(w`${kept[0]}, ${kept[1]}`)) element.replaceWith(...element.childNodes);
  for (const edge of root.querySelectorAll(w`moveFromRangeStart, moveFromRangeEnd, moveToRangeStart, moveToRangeEnd`)) edge.remove();
  for (const paragraph of unmarked) if (paragraph.isConnected) joinWithNext(paragraph, unmarked);
}

/** A table row carries its change in its properties; a moved one in the marks of all its paragraphs. A table without rows left goes with them. */
function removeRows(root: Element, [change, move]: Changes): void {
  const rows = [...root.querySelectorAll(w`tr:has(> trPr > ${change})`)];
  const moved = new Set(Array.from(root.querySelectorAll(w`tr p > pPr > rPr > ${move}`), (mark) => mark.closest(w`tr`)!));
  const isMoved = (row: Element) => [...row.querySelectorAll(w`p`)].every((p) => findDescendantByTags(p, 'w:pPr', 'w:rPr', `w:${move}`));
  for (const row of [...rows, ...[...moved].filter(isMoved)]) {
    const table = row.closest(w`tbl`);
    row.remove();
    if (!table?.querySelector(w`tr`)) table?.remove();
  }
}

/**
 * A paragraph without its mark runs on into the next one. When nothing of it is left, it goes and the next one stays as it was.
 * Before a table it stays.
 */
function joinWithNext(paragraph: Element, unmarked: ReadonlySet<Element>): void {
  let runsOn = true;
  while (runsOn) {
    const next = paragraph.nextElementSibling;
    if (next?.localName !== 'p') return;
    if (!paragraph.querySelector(w`r`)) {
      paragraph.remove();
      return;
    }
    findDescendantByTags(paragraph, 'w:pPr', 'w:sectPr')?.remove();
    const section = findDescendantByTags(next, 'w:pPr', 'w:sectPr');
    if (section) insertInOrder(findChildByTag(paragraph, 'w:pPr')!, section);
    runsOn = unmarked.has(next);
    paragraph.append(...[...next.childNodes].filter((child) => (child as Element).localName !== 'pPr'));
    next.remove();
  }
}
