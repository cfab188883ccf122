/** Puts fonts that every machine has, or has a match for, in place of others and of theme fonts in the styles of a document that we write. */
import type { DocxDocuments } from '../docx.ts';
import { findChildByTag, ooxmlEl, setOoxAttr } from '../ooxml-functions.ts';
import { insertInOrder } from '../dom/schema-order.ts';
import { findFontOfTheme } from './special-inspectors.ts';
import { findStyle, getStyleChain } from './style-chain.ts';
import { StyleInspectors } from './style-inspectors.ts';

const FALLBACK = 'Times New Roman';
const supported = new Set(
  [
    FALLBACK,
    ...['Arial', 'Arial Narrow', 'Book Antiqua', 'Bookman Old Style', 'Calibri', 'Calibri Light', 'Cambria', 'Cambria Math', 'Candara'],
    ...['Century', 'Century Gothic', 'Century Schoolbook', 'Consolas', 'Constantia', 'Corbel', 'Courier', 'Courier New', 'Garamond'],
    ...['Georgia', 'Helvetica', 'Lucida Console', 'Palatino Linotype', 'Segoe UI', 'Symbol', 'Tahoma', 'Times', 'Trebuchet MS', 'Verdana'],
  ].map((name) => name.toLowerCase()),
);
const isSupported = (font: string | null): boolean => font !== null && supported.has(font.toLowerCase());

const slots = [
  ['ascii', 'asciiTheme'],
  ['hAnsi', 'hAnsiTheme'],
  ['eastAsia', 'eastAsiaTheme'],
  ['cs', 'cstheme'],
] as const;

export function fixFonts(documents: DocxDocuments): void {
  const { styles, theme } = documents;
  const baseId = findStyle(styles, 'KelvoNormal') ? 'KelvoNormal' : 'Normal';
  const fallback = findBaseFont(documents, baseId);

  const fix = (fonts: Element, fillGaps: boolean) => {
    for (const [explicit, themed] of slots) {
      const slot = fonts.getAttribute(`w:${themed}`);
      const font = fonts.getAttribute(`w:${explicit}`) ?? findFontOfTheme(theme, slot);
      fonts.removeAttribute(`w:${themed}`);
      if (isSupported(font) ? slot !== null : slot !== null || font !== null || fillGaps) {
        setOoxAttr(fonts, explicit, isSupported(font) ? font : fallback);
      }
    }
  };

  const defaults = ensureChild(styles.documentElement, 'w:docDefaults', true);
  fix(ensureChild(ensureChild(ensureChild(defaults, 'w:rPrDefault', true), 'w:rPr'), 'w:rFonts'), true);
  for (const style of styles.querySelectorAll('*|style')) {
    const fonts = style.querySelector('*|rFonts');
    if (fonts) fix(fonts, false);
  }
  const base = findStyle(styles, baseId);
  if (base) fix(base.querySelector('*|rFonts') ?? ensureChild(base.querySelector('*|rPr') ?? ensureChild(base, 'w:rPr'), 'w:rFonts'), true);
}

function findBaseFont(documents: DocxDocuments, baseId: string): string {
  try {
    const font = StyleInspectors.fromStyleChain(documents, getStyleChain(documents.styles, baseId)).getAttr('fontName', {
      withDefault: true,
    });
    return isSupported(font) ? font! : FALLBACK;
  } catch {
    return FALLBACK;
  }
}

function ensureChild(parent: Element, tagName: string, first = false): Element {
  const found = findChildByTag(parent, tagName);
  if (found) return found;
  const created = ooxmlEl(tagName);
  if (first) parent.prepend(created);
  else insertInOrder(parent, created);
  return created;
}
