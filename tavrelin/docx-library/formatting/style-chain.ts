/** Styles of a Word document and the styles that they are based on. */
import { findChildByTag, getOoxAttr } from '../ooxml-functions.ts';
import { findInPart } from './part-index.ts';

export const findStyle = (styles: Document, styleId: string | null | undefined): Element | null =>
  styleId ? findInPart(styles, 'w:style', 'w:styleId', styleId) : null;

export const findParentStyle = (styles: Document, style: Element): Element | null =>
  findStyle(styles, getOoxAttr(findChildByTag(style, 'w:basedOn'), 'w:val'));

/** The style first. Ends when a style comes back to itself. */
export function getStyleChain(styles: Document, styleId: string | null | undefined): Element[] {
  const chain = new Set<Element>();
  for (let style = findStyle(styles, styleId); style && !chain.has(style); style = findParentStyle(styles, style)) chain.add(style);
  return [...chain];
}
