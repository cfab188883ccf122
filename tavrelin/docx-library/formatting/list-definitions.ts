/** Lists of a Word document: a paragraph names a `w:num`, which names a `w:abstractNum`, which holds the levels. */
import { findChildByTag, findDescendantByTags, getOoxAttr } from '../ooxml-functions.ts';
import { findInPart } from './part-index.ts';
import { getStyleChain } from './style-chain.ts';

export interface ListParts {
  readonly styles: Document;
  readonly numbering: Document;
}

export const findNum = (numbering: Document, numId: string): Element | null => findInPart(numbering, 'w:num', 'w:numId', numId);

/** Some lists only link to a numbering style, whose list then counts. */
export function findAbstractNum({ styles, numbering }: ListParts, numId: string): Element | null {
  const tried = new Set<string>();
  for (let id: string | null | undefined = numId; id && !tried.has(id);) {
    tried.add(id);
    const abstractId = getOoxAttr(findChildByTag(findNum(numbering, id), 'w:abstractNumId'), 'w:val');
    const abstractNum = abstractId === null ? null : findInPart(numbering, 'w:abstractNum', 'w:abstractNumId', abstractId);
    const link = findChildByTag(abstractNum, 'w:numStyleLink');
    if (!link) return abstractNum;
    id = getStyleChain(styles, getOoxAttr(link, 'w:val'))
      .map((style) => getOoxAttr(findDescendantByTags(style, 'w:pPr', 'w:numPr', 'w:numId'), 'w:val'))
      .find((value) => value);
  }
  return null;
}

export function findLevel(parent: Element | null, index: number): Element | null {
  for (let child = parent?.firstElementChild; child; child = child.nextElementSibling) {
    if (child.tagName === 'w:lvl' && Number(child.getAttribute('w:ilvl')) === index) return child;
  }
  return null;
}

/** The level that one `w:num` has in place of the shared one. */
export function findOverridingLevel(num: Element | null, index: number): Element | null {
  for (let child = num?.firstElementChild; child; child = child.nextElementSibling) {
    if (child.tagName === 'w:lvlOverride' && Number(child.getAttribute('w:ilvl')) === index) return findLevel(child, index);
  }
  return null;
}
