/** Pages of an office action as text recognition gives them: letters with their places. All lengths are in inches. */
import { inSteps } from '../../../common/in-steps.ts';

export interface ScannedLetter {
  readonly text: string;
  readonly left: number;
  readonly right: number;
  readonly top: number;
  /** 0 to 1. */
  readonly confidence: number;
  readonly isSuspicious: boolean;
}

export interface ScannedLine {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly baseline: number;
  readonly letters: readonly ScannedLetter[];
}

export interface ScannedParagraph {
  readonly isCentered: boolean;
  readonly lines: readonly ScannedLine[];
}

export interface ScannedPage {
  readonly width: number;
  readonly height: number;
  readonly paragraphs: readonly ScannedParagraph[];
}

/** Dots per inch, where the layout does not say. */
const USUAL_RESOLUTION = 300;

/** None for a text that is no layout. Page by page: each letter is an element, so hundreds of pages take seconds. */
export async function readScannedPages(xml: string): Promise<readonly ScannedPage[]> {
  const pages: ScannedPage[] = [];
  await inSteps(xml.matchAll(/<page\b(?:[^>]*\/>|[^]*?<\/page>)/g), ([page]) => void pages.push(readPage(page)));
  return pages;
}

function readPage(xml: string): ScannedPage {
  const page = new DOMParser().parseFromString(xml, 'text/xml').documentElement;
  const lengthIn = (element: Element, name: string) =>
    Number(element.getAttribute(name) ?? 0) / (Number(page.getAttribute('resolution')) || USUAL_RESOLUTION);
  const readLetter = (element: Element): ScannedLetter => ({
    text: element.hasAttribute('isTab') ? ' ' : element.textContent,
    left: lengthIn(element, 'l'),
    right: lengthIn(element, 'r'),
    top: lengthIn(element, 't'),
    confidence: element.textContent.trim() ? Number(element.getAttribute('charConfidence') ?? 100) / 100 : 1,
    isSuspicious: element.hasAttribute('suspicious'),
  });
  const readLine = (element: Element): ScannedLine => ({
    left: lengthIn(element, 'l'),
    top: lengthIn(element, 't'),
    right: lengthIn(element, 'r'),
    bottom: lengthIn(element, 'b'),
    baseline: lengthIn(element, 'baseline'),
    letters: Array.from(element.querySelectorAll('charParams'), readLetter),
  });
  const paragraphs = Array.from(page.querySelectorAll('par'), (paragraph) => ({
    isCentered: paragraph.getAttribute('align') === 'Center',
    lines: Array.from(paragraph.querySelectorAll('line'), readLine),
  }));
  return { width: lengthIn(page, 'width'), height: lengthIn(page, 'height'), paragraphs };
}

/** A bracket is often read as a 1: "[00211". So is the "l" of "Col", where the reader was in doubt. */
export function textOfLetters(letters: readonly ScannedLetter[]): string {
  const text = letters.map((letter) => letter.text).join('');
  const isDoubtful = letters.some(({ isSuspicious }) => isSuspicious);
  return text.replace(/([[(]\d{4})1\b/g, '$1]').replace(/\b[CG]o[l!1]\.?(?=\s*\d)/g, (column) => (isDoubtful ? 'Col ' : column));
}

export const textOfLine = ({ letters }: ScannedLine): string => textOfLetters(letters);
export const textOfParagraph = ({ lines }: ScannedParagraph): string => lines.map(textOfLine).join('\n');
export const textOfPage = ({ paragraphs }: ScannedPage): string => paragraphs.map(textOfParagraph).join('\n');
