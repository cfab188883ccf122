/** Marks where an office action points into cited documents and where it names them, and collects what it points to. */
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import type { PassageAnnotation } from '../../../lib/service-interfaces/citations.ts';
import { textNodes } from '../../common/text/text-nodes.ts';
import { DOMArray } from '../../docx-library/dom/dom-array.ts';
import { claimsAttribute } from '../../document-services/prosecution/issue-statement.ts';
import { toRoot, type OfficeActionHtml } from './office-action-html.ts';
import { officeActionAttributes as attributes, officeActionClasses as classes } from './office-action-markers.ts';
import { LAST_LINE_OF_COLUMN } from './passage-patterns.ts';
import { columnLine, isLineData, isParagraphData, type CollectedPinCites, type LineSpan } from './pin-cites.ts';
import { readPinCiteData } from './read-marks.ts';
import { PassageReader, type Mention, type NamedArt, type Passage } from './read-passages.ts';
import { wrapText } from './wrap-text.ts';

export function decoratePinCites(officeAction: OfficeActionHtml, citedArt: readonly NamedArt[]): DOMArray {
  const root = toRoot(officeAction);
  if (citedArt.length) {
    removePassageMarks(root);
    const reader = new PassageReader(citedArt);
    for (const paragraph of root.querySelectorAll('p')) markPassages(paragraph, reader);
  }
  return DOMArray.from([root]);
}

export function removePassageMarks(root: Element): void {
  for (const mark of root.querySelectorAll(`.${classes.pinCite}`)) mark.replaceWith(...mark.childNodes);
}

/** Paragraphs must come in their order. */
export function markPassages(paragraph: Element, reader: PassageReader): void {
  const issue = paragraph.querySelector(`.${classes.issueStart}`);
  const claims = paragraph.querySelector(`.${classes.issueStart}[${attributes.claims}]`)?.getAttribute(attributes.claims);
  const { mentions, passages } = reader.read(paragraph.textContent, issue ? expandNumberRanges(claims ?? '') : undefined);
  const marked = mentions.length ? placesOf(paragraph, classes.shortReference) : [];
  const added = mentions.filter(({ start }) => !marked.some((place) => place.start <= start && start < place.end));
  for (const mark of [...added, ...passages].sort((a, b) => b.start - a.start))
    wrapText(paragraph, mark, makeMark(mark, paragraph.ownerDocument));
}

function makeMark(mark: Mention | Passage, document: Document): Element {
  const span = document.createElement('span');
  if ('place' in mark) {
    span.className = classes.pinCite;
    span.setAttribute(attributes.citation, mark.citation);
    span.setAttribute(attributes[mark.kind], mark.place);
    span.setAttribute(attributes.claims, claimsAttribute(new Set(mark.claims)));
  } else {
    span.className = classes.shortReference;
    span.setAttribute(attributes.citedArtId, mark.citation);
  }
  return span;
}

function placesOf(root: Element, className: string) {
  let end = 0;
  return textNodes(root).flatMap((node) => {
    const place = { start: end, end: (end += node.length) };
    return node.parentElement!.closest(`.${className}`) ? [place] : [];
  });
}

/** What points to the same place counts once, with the claims of all. */
export function collectPinCites(officeAction: OfficeActionHtml): CollectedPinCites {
  const found = Array.from(toRoot(officeAction).querySelectorAll(`.${classes.pinCite}`), readPinCiteData).filter(
    (data) => data !== undefined,
  );
  const byCitation = Map.groupBy(found, ({ citation }) => citation);
  return Object.fromEntries(
    Array.from(byCitation, ([citation, cites]) => {
      const paragraph = annotate('paragraph', cites.filter(isParagraphData), ({ paragraphs }) => paragraphs);
      const line = annotate('line', cites.filter(isLineData), ({ lines }) => linesOf(lines));
      return [citation, { ...(paragraph.length && { paragraph }), ...(line.length && { line }) }];
    }),
  );
}

function annotate<Cite extends { readonly claims: readonly number[] }>(
  type: PassageAnnotation['type'],
  cites: readonly Cite[],
  pinsOf: (cite: Cite) => readonly number[],
): PassageAnnotation[] {
  const claimsByPin = new Map<number, Set<number>>();
  for (const cite of cites) {
    for (const pin of pinsOf(cite)) claimsByPin.set(pin, new Set([...(claimsByPin.get(pin) ?? []), ...cite.claims]));
  }
  const annotations = Array.from(claimsByPin, ([pin, claims]) => ({ type, pin, claims: [...claims].sort((a, b) => a - b) }));
  return annotations.sort((a, b) => a.pin - b.pin);
}

/** Every line, over the ends of columns. */
function linesOf({ start, end }: LineSpan): number[] {
  const [first, last] = [start, end].map((place) => Math.round(place * 100));
  const lines: number[] = [];
  for (let line = first!; line <= last!; line++) {
    const inColumn = line % 100;
    if (inColumn > 0 && inColumn <= LAST_LINE_OF_COLUMN) lines.push(columnLine(Math.floor(line / 100), inColumn));
  }
  return lines;
}
