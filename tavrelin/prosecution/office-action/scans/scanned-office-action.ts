/** A scanned office action as clean paragraphs, marked like any other. */
import { inSteps } from '../../../common/in-steps.ts';
import { DOMArray } from '../../../docx-library/dom/dom-array.ts';
import { findSentences } from '../../../document-services/prosecution/office-action-sentences.ts';
import { normalizeClaimPhrases } from '../claim-phrases.ts';
import { decorateOfficeActionHtml, type DecorateOptions } from '../decorate-office-action.ts';
import { officeActionClasses } from '../office-action-markers.ts';
import { repairOcrText } from '../repair-ocr-text.ts';
import { oneLine } from '../sentences.ts';
import { joinParagraphs } from './join-scanned-paragraphs.ts';
import { countFormPages } from './scanned-bibliographic-data.ts';
import { textOfLine, textOfParagraph, type ScannedPage, type ScannedParagraph } from './scanned-pages.ts';

interface ScanOptions extends DecorateOptions {
  /** The first page with text; it is found when absent. */
  readonly startPageIndex?: number;
}

const readParagraphs = (pages: readonly ScannedPage[], startPageIndex?: number): Promise<readonly ScannedParagraph[]> =>
  joinParagraphs(pages.slice(startPageIndex ?? Math.min(countFormPages(pages), Math.max(0, pages.length - 1))));

/** The text alone, in which the numbers of cited documents are looked for. */
export const getOaText = async (pages: readonly ScannedPage[]): Promise<string> =>
  (await readParagraphs(pages)).map(textOfParagraph).join('\n');

export async function xmlDocToHtml(
  pages: readonly ScannedPage[],
  { startPageIndex, citationHints, ...options }: ScanOptions = {},
): Promise<DOMArray> {
  const { body } = document.implementation.createHTMLDocument('');
  const paragraphs = await readParagraphs(pages, startPageIndex);
  const heights = paragraphs.flatMap(({ lines }) => lines.map(({ top, bottom }) => bottom - top)).sort((one, other) => one - other);
  const usual = heights[Math.floor(heights.length * 0.75)] ?? 0;
  await inSteps(paragraphs, (paragraph) => {
    if (paragraph.isCentered && paragraph.lines.every((line) => isHeading(textOfLine(line))))
      for (const line of paragraph.lines)
        body.append(Object.assign(document.createElement('h1'), { textContent: textOfLine(line).trim() }));
    else if (textOfParagraph(paragraph).trim()) body.append(makeParagraph(paragraph, usual, citationHints));
  });
  return decorateOfficeActionHtml(DOMArray.from([body]), { ...options, citationHints });
}

const isHeading = (line: string): boolean =>
  findSentences(line).length <= 1 && !/[./]\s*$/.test(line) && !/\b(?:Examiner|rejected|objected|unpatentable)\b/.test(line);

/** Half a point, in inches: a smaller difference is none. */
const SMALLER = 0.5 / 72;

/** The lines of the page are no lines of the text. A word that was cut at the end of one is whole again. */
function makeParagraph(paragraph: ScannedParagraph, usualHeight: number, hints: DecorateOptions['citationHints'] = []): HTMLElement {
  const { lines } = paragraph;
  const spaced = hints.reduce(
    (text, { firstInventor }) => text.replaceAll(`${firstInventor}et al`, `${firstInventor} et al`),
    textOfParagraph(paragraph),
  );
  const whole = spaced.replace(/¬\n\s*/g, '').replace(/(?<=\S)-\n\s*/g, '-');
  const text = normalizeClaimPhrases(whole.split('\n').map(repairOcrText).join('\n')); // "Claims l-9" names claims again
  const element = Object.assign(document.createElement('p'), { textContent: oneLine(text).trim() });
  const [first, second] = lines;
  if (second ? lines.every(({ left }) => left > 1.25) : first!.left > 1.75) element.classList.add(officeActionClasses.leftIndent);
  if (second ? first!.left - second.left > 0.25 : Math.abs(first!.left - 1.5) <= 0.25)
    element.classList.add(officeActionClasses.firstLineIndent);
  const height = lines.reduce((sum, { top, bottom }) => sum + bottom - top, 0) / lines.length;
  if (height < usualHeight - SMALLER) element.style.fontSize = `${Math.round((height / usualHeight) * 100)}%`;
  return element;
}
