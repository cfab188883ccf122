/** Section breaks of a template that stand in its passages: cover pages have headers of their own, such as a letterhead. */
import { wordNamespace } from '../../docx-library/dom/namespaces.ts';
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import type { Bookmark } from '../../docx-library/templates/word-bookmarks.ts';

export interface SectionBreak {
  readonly properties: Element;
  /** Names of the passages behind it. */
  readonly followers: readonly string[];
}

/** From the first passage to the last one. Others stay where they are. */
export function findSectionBreaks(part: Document, passages: readonly Bookmark[]): SectionBreak[] {
  const breaks = [...part.querySelectorAll('*|body > *|p > *|pPr > *|sectPr')];
  return breaks.flatMap((properties) => {
    const paragraph = properties.closest('*|p')!;
    const isBehind = (node: Node) => !!(paragraph.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_FOLLOWING);
    const followers = passages.filter(({ startNode }) => isBehind(startNode) && !paragraph.contains(startNode));
    const isInside = followers.length < passages.length && passages.some(({ endNode }) => isBehind(endNode));
    return isInside ? [{ properties, followers: followers.map((passage) => passage.getName()) }] : [];
  });
}

/** The last paragraph of a section holds its properties. */
export function endSection(last: Element, properties: Element): void {
  const make = (name: string) => last.ownerDocument.createElementNS(wordNamespace, `w:${name}`);
  let paragraph = last;
  if (last.localName !== 'p' || last.querySelector(':scope > *|pPr > *|sectPr')) last.after((paragraph = make('p')));
  let format = paragraph.querySelector(':scope > *|pPr');
  if (!format) paragraph.prepend((format = make('pPr')));
  insertInOrder(format, properties);
}
