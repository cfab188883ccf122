/** Turns text or HTML into claims: finds the claim paragraphs and marks label, status, body and reference in each. */
import { textNodes } from '../../common/text/text-nodes.ts';
import { claimLabelPattern, claimRangePattern, numbersBetween } from './claim-labels.ts';
import { decorateClaimParagraphs, type ClaimDecoration } from './claim-paragraphs.ts';
import { findClaimReference } from './claim-references.ts';
import { CLAIM_CLASS, claimSpanClasses, HtmlClaimset } from './html-claimset.ts';
import { cutTextFrom, placeInText, visibleText } from '../visible-text.ts';

/** Neither text nor picture. */
export const isEmptyBlock = (node: Node): boolean =>
  !(node instanceof Element && (/\S/.test(node.textContent) || node.querySelector('img')));

export interface ImportClaimsOptions {
  readonly isEmpty?: (block: HTMLElement) => boolean;
}

/** The text may come from anywhere: it is parsed where nothing in it runs or loads. */
export function importClaims(text: string, { isEmpty }: ImportClaimsOptions = {}): HtmlClaimset {
  // A closing tag anywhere makes the text count as HTML. Otherwise each line becomes a paragraph,
  // after a number on its own line has been joined to the next: "1." and "A lid" become "1. A
  // lid".
  const html = /<\/\w/.test(text) ? text : text.replace(numberOnItsOwnLine, '$1 ').split('\n').map(toParagraph).join('\n');
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // Must come before the claim set is made, because its constructor looks for the marks set here.
  markClaimParagraphs([...body.querySelectorAll<HTMLElement>('p, figure')], isEmpty);
  return new HtmlClaimset(body);
}

/** As some PDF files give it. */
const numberOnItsOwnLine = /^([^\S\n]*\d{1,3}[^\S\n]*[.)])[^\S\n]*\n\s*(?=[A-Z])/gm;

/**
 * Lines of a single character or without any word character vanish. Escaping "<" keeps "a < b"
 * from being read as a tag.
 */
const toParagraph = (line: string): string =>
  /\w/.test(line) && line.trim().length > 1 ? `<p>${line.trimStart().replaceAll('<', '&lt;')}</p>` : '';

/** Gives the elements from the claims heading on; all of them, unchanged, when they were marked before. */
export function markClaimParagraphs(
  elements: readonly HTMLElement[],
  isEmpty: (block: HTMLElement) => boolean = isEmptyBlock,
): readonly HTMLElement[] {
  // Marking a second time would wrap the body spans in further spans.
  if (elements.some(({ classList }) => classList.contains(CLAIM_CLASS))) return elements;
  return decorateClaimParagraphs(elements, { getText: visibleText, isEmpty }, markParagraph);
}

/**
 * The visible text is read once, before the paragraph is changed, and markLabel still counts its
 * positions from it. The reference is wrapped first, so its span moves into the body along with
 * the rest.
 */
function markParagraph(element: HTMLElement, decoration: ClaimDecoration): void {
  const text = visibleText(element);
  wrapClaimReference(element, findClaimReference(text.replace(claimLabelPattern(), '')).claimReference);

  const [, start, end] = claimRangePattern.exec(decoration.label) ?? [];
  const numbers = start ? numbersBetween(Number(start), Number(end)) : [decoration.label.replace(/\D/g, '')];
  element.classList.add(CLAIM_CLASS, ...numbers.map((number) => `${CLAIM_CLASS}-${number}`));
  // The children of a figure get the class themselves instead of a span around them, and a figure
  // never gets a label.
  if (element.localName === 'figure') {
    for (const child of element.children) child.classList.add(claimSpanClasses.body);
    return;
  }
  const body = span(element, 'body', ...element.childNodes);
  element.replaceChildren(body);
  if (decoration.elementIndex === 0) markLabel(element, body, text, decoration);
}

function markLabel(element: HTMLElement, body: HTMLElement, text: string, { label, status = '' }: ClaimDecoration): void {
  // With label "1." and status "(Original)" in "1. (Original) A lid", the status starts at 3 and
  // is 10 long, so the label ends at 13 and the body keeps " A lid". Line breaks are swapped one
  // for one, which leaves positions as they are.
  const last = status || label;
  const labelEnd = text.replaceAll('\n', ' ').indexOf(last) + last.length;
  body.replaceChildren(cutTextFrom(body, placeInText(body, labelEnd - 1) + 1));
  const [first] = textNodes(body);
  if (first) first.data = first.data.replace(/^[-;:.\s]+/, '');
  // Stays empty without a status, but the span is made all the same, so that setClaimStatusElement
  // finds one to fill.
  const statusText = status && `(${status.replace(/[()]/g, '')})`;
  element.prepend(span(element, 'label', label.trimEnd()), ' ', span(element, 'status', statusText), ' ');
}

function span(element: HTMLElement, kind: keyof typeof claimSpanClasses, ...content: (Node | string)[]): HTMLElement {
  const wrapper = element.ownerDocument.createElement('span');
  wrapper.className = claimSpanClasses[kind];
  wrapper.append(...content);
  return wrapper;
}

/** Formatting and deletions inside the reference stay. Does nothing when the text isn't there. */
export function wrapClaimReference(paragraph: HTMLElement, reference: string): void {
  const text = visibleText(paragraph);
  let start = text.indexOf(reference);
  // Passes over a hit that goes on with a digit: "claim 1" must not be found in "claim 12".
  while (start >= 0 && /\d/.test(text[start + reference.length] ?? '')) start = text.indexOf(reference, start + 1);
  if (!reference || start < 0) return;
  const from = placeInText(paragraph, start);
  const to = placeInText(paragraph, start + reference.length - 1) + 1;
  // The end is cut off before the reference, so that the place in `from` still holds for the
  // second cut.
  const after = cutTextFrom(paragraph, to);
  paragraph.append(span(paragraph, 'reference', cutTextFrom(paragraph, from)), after);
}
