/** Word's indents and leading tabs as margins of an HTML paragraph. */
import { STARTBODY } from './patent/claim-tags.ts';
import type { Docx } from './docx.ts';
import { textNodesOf } from './dom/dom-nodes.ts';
import { findChildByTag, twipsToInches } from './ooxml-functions.ts';

const STARTS = `span.${STARTBODY}`;
const toPixels = (inches: number) => `${Math.round(inches * 72)}px`;

export function indentParagraph(html: HTMLElement, docx: Docx, paragraph: Element): void {
  if (!html.textContent) return;
  const style = docx.stylex.inspectParagraphStyle(paragraph);
  const left = style.getAttr('marginLeft') ?? 0;
  const leadingTabs = html.textContent.includes('\t') ? takeOutTabs(html) : 0;
  const firstLine = twipsToInches(findFirstLine(docx, paragraph, left) ?? style.getAttr('firstLine') ?? 0) + leadingTabs / 2;

  const rules: string[] = [];
  if (twipsToInches(left) > 0.05) rules.push(`margin-left:${toPixels(twipsToInches(left))};`);
  if (leadingTabs || Math.abs(firstLine) > 0.05) rules.push(`text-indent:${toPixels(firstLine)};`);
  if (rules.length) html.setAttribute('style', rules.join(' '));
}

/** Where the list number stands left of the page, nobody sees it: the text begins at the level's tab stop. */
function findFirstLine(docx: Docx, paragraph: Element, left: number): number | undefined {
  if (!docx.isNumbered(paragraph)) return undefined;
  const level = docx.numberx.findWlvl(paragraph);
  if (!level || !docx.numberx.numberIsOffPage(paragraph, docx.getPageMargins(paragraph).left, level)) return undefined;
  const stop = findChildByTag(findChildByTag(level, 'w:pPr'), 'w:tabs')?.firstElementChild?.getAttribute('w:pos');
  if (!stop) return 0;
  const position = Number(stop);
  return position > left ? position - left : -Math.min(left - position, left);
}

/** Gives the number of tabs before the text. Others become a space. */
function takeOutTabs(html: HTMLElement): number {
  let leading = 0;
  let hasText = false;
  for (const node of [...textNodesOf(html)]) {
    if (!node.data) continue;
    const start = /^[ \t]*\t/.exec(node.data)?.[0];
    const bodyStart = node.previousSibling instanceof Element && node.previousSibling.matches(STARTS) ? node.previousSibling : null;
    if (start && !hasText) {
      leading += start.replaceAll(' ', '').length;
      node.data = node.data.slice(start.length);
    } else if (start && bodyStart) {
      bodyStart.before(' ');
      node.data = node.data.slice(start.length);
    }
    node.data = node.data.replace(/(?<! ) *\t+/g, ' ');
    if (node.data) hasText = true;
  }
  return leading;
}
