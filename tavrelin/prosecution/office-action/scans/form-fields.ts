/** Reads the forms at the front of an office action: each field has its place on the page. */
import { expandNumberRanges } from '../../../claim-language/number-ranges.ts';
import { repairOcrText } from '../repair-ocr-text.ts';
import { textOfLine, textOfPage, type ScannedLetter, type ScannedLine, type ScannedPage } from './scanned-pages.ts';

export interface FormField {
  readonly text: string;
  /** How many of its letters were hard to read. */
  readonly susCount: number;
}

/** Inches from the left and the top, width, height. */
type Box = readonly [left: number, top: number, width: number, height: number];
type Boxes<Key extends string> = Readonly<Record<Key, Box>>;

const papers = [
  [8.5, 11],
  [8.27, 11.69],
] as const;

const cover = {
  appNo: [0.55, 1.9, 1.25, 0.3],
  fileDate: [1.8, 1.9, 1.25, 0.3],
  firstInventor: [3, 1.9, 2.375, 0.3],
  docketNo: [5.35, 1.9, 1.6, 0.3],
  confirmationNo: [7.2, 1.9, 0.4, 0.3],
  examiner: [5.5, 2.4, 2.5, 0.3],
  artUnit: [5.5, 2.9, 1.25, 0.4],
  notificationDate: [5.5, 3.5, 1.25, 0.3],
} as const satisfies Boxes<string>;

const headers = { continuationSheet: [0, 0, 3, 0.8], requirements: [2.75, 0.25, 3, 0.26] } as const satisfies Boxes<string>;

const SSP_MONTHS: Box = [5.27, 1.47, 0.16, 0.33];

/** A list of claims may run over two lines and push the others out of their places, so these are found by what is printed around them. */
const claimFields = {
  pendingClaims: /pending\s+in\s+the\s+application/i,
  withdrawnClaims: /withdrawn\s+from\s+consideration/i,
  allowedClaims: /is\s?\/\s?are\s+allowed/i,
  rejectedClaims: /is\s?\/\s?are\s+rejected/i,
  objectedClaims: /is\s?\/\s?are\s+objected\s+to/i,
  restrictedClaims: /subject\s+to\s+restriction/i,
} as const;

/** "5) Claim(s) 1-10 is/are pending" */
const claimsInLine = /claims?\s?(?:\(s\))?[\s_:.]{0,12}((?:\d{1,4}|[-–—,;&\s]|and\b){1,80}?)[\s_.]{0,12}(?=is\b|are\b|$)/i;

export type ClaimField = keyof typeof claimFields;
export type CoverField = keyof typeof cover;

export type PageType = 'cover page' | 'office action summary' | 'interview summary' | 'continuation sheet' | 'requirements summary';

const numberedForms: Readonly<Record<string, PageType>> = {
  '90A': 'cover page',
  '326': 'office action summary',
  '413': 'interview summary',
};

/** Null for a page that is no form. */
export function getPageType(page: ScannedPage | undefined): PageType | null {
  if (!page) return null;
  const [, number = ''] = /PTOL-\s?(\d+[A-Z]?)/.exec(textOfPage(page)) ?? [];
  if (numberedForms[number]) return numberedForms[number];
  const { continuationSheet, requirements } = readFormFields(headers, page);
  if (/continuation\s+sheet/i.test(continuationSheet.text)) return 'continuation sheet';
  return /summary|later\s+record|later\s+interview/i.test(requirements.text) ? 'requirements summary' : null;
}

export const readCoverPage = (page: ScannedPage): Record<CoverField, FormField> => readFormFields(cover, page);

export interface ActionSummary {
  readonly sspMonths: FormField;
  readonly claims: Readonly<Record<ClaimField, readonly number[]>>;
}

export function readActionSummary(page: ScannedPage): ActionSummary {
  const lines = page.paragraphs.flatMap((paragraph) => paragraph.lines.map(textOfLine));
  const read = (label: RegExp) => {
    const end = lines.findIndex((line) => label.test(line));
    const start = lines.findLastIndex((line, index) => index <= end && /claims?\b/i.test(line));
    const list = end < 0 ? undefined : claimsInLine.exec(repairOcrText(lines.slice(start, end + 1).join(' ')))?.[1];
    return expandNumberRanges(list ?? '');
  };
  const claims = Object.fromEntries(Object.entries(claimFields).map(([key, label]) => [key, read(label)])) as Record<ClaimField, number[]>;
  const all = Object.values(claims).flat();
  return {
    sspMonths: readFormFields({ sspMonths: SSP_MONTHS }, page).sspMonths,
    claims: { ...claims, pendingClaims: [...new Set(all)].sort((one, other) => one - other) },
  };
}

/** Scans differ in size, so the page itself tells how long an inch is on it. */
function readFormFields<Key extends string>(boxes: Boxes<Key>, page: ScannedPage): Record<Key, FormField> {
  const ratio = page.width / page.height;
  const [width, height] = papers.toSorted((one, other) => Math.abs(one[0] / one[1] - ratio) - Math.abs(other[0] / other[1] - ratio))[0]!;
  const [x, y] = [page.width / width, page.height / height];
  const lines = page.paragraphs.flatMap((paragraph) => paragraph.lines);
  const read = (box: Box): FormField => {
    const [left, top, right, bottom] = [box[0] * x, box[1] * y, (box[0] + box[2]) * x, (box[1] + box[3]) * y];
    const isInside = (letter: ScannedLetter) => letter.left >= left && letter.left <= right && letter.top >= top && letter.top <= bottom;
    const inBox = lines.filter((line) => line.top >= top && line.bottom <= bottom).map((line) => spaced(line).filter(isInside));
    const letters = inBox.flat();
    return {
      text: repairOcrText(
        inBox
          .map((each) => each.map(({ text }) => text).join(''))
          .join(' ')
          .trim(),
      ),
      susCount: letters.filter(({ text, confidence }) => /\w/.test(text) && confidence < 0.5).length,
    };
  };
  return Object.fromEntries(Object.entries<Box>(boxes).map(([key, box]) => [key, read(box)])) as Record<Key, FormField>;
}

/** Between two words of a form there may be a gap without any letter. */
function spaced({ letters }: ScannedLine): readonly ScannedLetter[] {
  const gaps = letters.slice(1).map((letter, index) => letter.left - letters[index]!.right);
  const widest = [...gaps].sort((one, other) => one - other)[Math.floor(gaps.length * 0.75)] ?? 0;
  return letters.flatMap((letter, index) => {
    const before = letters[index - 1];
    const isGap = before && letter.left - before.right > Math.max(widest * 2, 0.06) && before.text.trim() && letter.text.trim();
    return isGap ? [{ ...letter, text: ' ', confidence: 1 }, letter] : [letter];
  });
}
