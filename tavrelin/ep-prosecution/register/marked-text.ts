/** Text of a document as paragraphs with marks, built where nothing in the text can become markup, run or load. */
import { wrapText } from '../../prosecution/office-action/wrap-text.ts';

/** Marks of European texts; office actions also have those of `officeActionClasses`. */
export const epTextAttributes = {
  partGroup: 'data-part-group',
  sign: 'data-sign',
  claimNumbers: 'data-claim-numbers',
  authority: 'data-authority',
} as const;

/** Offsets in the text of the paragraph. */
export interface TextMark {
  readonly start: number;
  readonly end: number;
  readonly wrapper: HTMLElement;
}

/** "\n" ends a line, an empty line a paragraph. */
export const splitParagraphs = (text: string): string[] => text.split(/\n{2,}/).filter((paragraph) => paragraph.trim());

export const newPage = (): Document => new DOMParser().parseFromString('', 'text/html');

export function markElement(page: Document, attributes: Readonly<Record<string, string>>, ...content: (Node | string)[]): HTMLElement {
  const element = page.createElement('span');
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  element.append(...content);
  return element;
}

/** When two marks are at one place, the first in the list stays. */
export function wrapMarks(paragraph: Element, marks: readonly TextMark[]): void {
  const kept: TextMark[] = [];
  for (const mark of marks) if (kept.every(({ start, end }) => end <= mark.start || start >= mark.end)) kept.push(mark);
  for (const mark of kept.sort((one, other) => other.start - one.start)) wrapText(paragraph, mark, mark.wrapper);
}

/** The sign as a whole word: "10" is not in "110" or "10a". */
export const wholeWord = (sign: string): string =>
  `(?<![\\p{L}\\p{N}_])${sign.replace(/[\\^$.*+?()[\]{}|/-]/g, String.raw`\$&`)}(?![\\p{L}\\p{N}_])`;
