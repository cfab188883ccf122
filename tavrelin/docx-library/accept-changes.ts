/** Accepts or rejects the tracked changes below an element. Tracked moves stay as they are. */
import { findChildByTag, findDescendantByTags, ooxmlEl } from './ooxml-functions.ts';
import { insertInOrder } from './schema-order.ts';
import { w } from './selector-makers.ts';

const PROPERTY_CHANGES = w`rPrChange, pPrChange`;

export function acceptChanges(root: Element): void {
  removeRows(root, 'del');
  for (const mark of root.querySelectorAll(w`p > pPr > rPr > del`)) {
    const paragraph = mark.closest(w`p`);
    if (paragraph?.isConnected) joinWithNext(paragraph);
  }
  for (const change of root.querySelectorAll(`${w`del`}, ${PROPERTY_CHANGES}`)) change.remove();
  for (const insertion of root.querySelectorAll(w`ins`)) insertion.replaceWith(...insertion.childNodes);
}

export function rejectChanges(root: Element): void {
  removeRows(root, 'ins');
  for (const change of root.querySelectorAll(`${w`ins`}, ${PROPERTY_CHANGES}`)) change.remove();
  for (const deletion of root.querySelectorAll(w`del`)) {
    for (const text of deletion.querySelectorAll(w`delText`)) text.replaceWith(renameText(text, 't'));
    for (const text of deletion.querySelectorAll(w`delInstrText`)) text.replaceWith(renameText(text, 'instrText'));
    deletion.replaceWith(...deletion.childNodes);
  }
}

/** A `w:t` in place of a `w:delText`, or the other way round. */
export function renameText(text: Element, name: 't' | 'delText' | 'instrText'): Element {
  const renamed = ooxmlEl(name);
  for (const attribute of text.attributes) renamed.setAttributeNode(attribute.cloneNode() as Attr);
  renamed.append(...text.childNodes);
  return renamed;
}

/** A table row carries its change in its properties. A table without rows left goes with them. */
function removeRows(root: Element, change: 'ins' | 'del'): void {
  for (const row of root.querySelectorAll(w`tr:has(> trPr > ${change})`)) {
    const table = row.closest(w`tbl`);
    row.remove();
    if (!table?.querySelector(w`tr`)) table?.remove();
  }
}

/**
 * A paragraph whose mark is deleted runs on into the next one. When nothing of it is left, it goes and the next one stays as it was.
 * Before a table only the deletion of the mark goes.
 */
function joinWithNext(paragraph: Element): void {
  let mark = findDescendantByTags(paragraph, 'w:pPr', 'w:rPr', 'w:del');
  while (mark) {
    const next = paragraph.nextElementSibling;
    if (next?.localName !== 'p') return;
    // text in links and moves counts here, or it would be lost
    if (!paragraph.querySelector(w`r:not(del r)`)) {
      paragraph.remove();
      return;
    }
    mark.remove();
    findDescendantByTags(paragraph, 'w:pPr', 'w:sectPr')?.remove();
    const section = findDescendantByTags(next, 'w:pPr', 'w:sectPr');
    if (section) insertInOrder(findChildByTag(paragraph, 'w:pPr')!, section);
    mark = findDescendantByTags(next, 'w:pPr', 'w:rPr', 'w:del');
    paragraph.append(...[...next.childNodes].filter((child) => (child as Element).localName !== 'pPr'));
    next.remove();
  }
}
