/** Tells headings from body text by their look: what most headings of a document have, and its other paragraphs have not. */
import { SectionHeadingIdentifier, SectionTag } from '../../claim-language/section-tag.ts';
import type { DecoratedDocx } from './decorated-docx.ts';

const runFeatures = ['bold', 'italic', 'underlined', 'allCaps', 'fontSize', 'fontName'] as const;
const paragraphFeatures = ['marginLeft', 'firstLine', 'spaceAbove', 'spaceLine', 'spaceBelow'] as const;

/** One value per feature; null where nothing sets it. */
function readFeatures(document: DecoratedDocx, paragraph: Element): unknown[] {
  const runs = document.getVisibleRuns(paragraph);
  const run = runs.find((candidate) => document.docx.getRunTexts(candidate)[0]?.text.trim()) ?? runs[0];
  const runStyle = document.stylex.inspectRunStyle(run);
  const paragraphStyle = document.stylex.inspectParagraphStyle(paragraph);
  return [
    ...runFeatures.map((key) => runStyle.getAttr(key)),
    ...paragraphFeatures.map((key) => paragraphStyle.getAttr(key)),
    paragraphStyle.findInspector('justification').isCentered,
  ];
}

/** How often each value of each feature occurs. */
class FeatureCounts {
  #total = 0;
  readonly #counts: Map<unknown, number>[] = [];

  add(features: readonly unknown[]): void {
    this.#total++;
    features.forEach((value, index) => {
      const counts = (this.#counts[index] ??= new Map());
      counts.set(value, (counts.get(value) ?? 0) + 1);
    });
  }
  getShare(index: number, value: unknown): number {
    return (this.#counts[index]?.get(value) ?? 0) / this.#total;
  }
}

export const isInTable = (paragraph: Element): boolean => paragraph.closest('*|tbl') !== null;

/** Between -1 and 1: positive when the paragraph looks like the document's headings. Not a number without both kinds. */
export function getStyleTester(
  document: DecoratedDocx,
  texts: ReadonlyMap<Element, string> = new Map(document.getVisibleParagraphs().map((each) => [each, document.getVisibleText(each)])),
): (paragraph: Element) => number {
  const identifier = new SectionHeadingIdentifier();
  const headings = new FeatureCounts();
  const body = new FeatureCounts();
  for (const [paragraph, text] of texts) {
    if (isInTable(paragraph)) continue;
    const tag = identifier.identifyHeading(text);
    if (!tag || hasBodyTextNumbering(document, paragraph)) {
      body.add(readFeatures(document, paragraph));
      continue;
    }
    if (tag !== SectionTag.unknownSection) headings.add(readFeatures(document, paragraph));
    if (tag === SectionTag.claimsSection) break;
  }
  return (paragraph) => {
    const differences = readFeatures(document, paragraph).map(
      (value, index) => headings.getShare(index, value) - body.getShare(index, value),
    );
    return differences.reduce((sum, difference) => sum + difference, 0) / differences.length;
  };
}

/** Numbers such as "[0012]" stand before body text. Such a paragraph is never a heading. */
export const hasBodyTextNumbering = (document: DecoratedDocx, paragraph: Element): boolean =>
  /^\W*\d{3,5}\W*$/.test(document.getNumberText(paragraph));
