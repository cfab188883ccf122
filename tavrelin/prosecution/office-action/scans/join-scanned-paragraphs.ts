/** Puts together what text recognition has cut: lines that stand side by side, and paragraphs that go on behind a line or a page. */
import { inSteps } from '../../../common/in-steps.ts';
import { findSentences } from '../../../document-services/prosecution/office-action-sentences.ts';
import {
  textOfLine,
  textOfParagraph,
  type ScannedLetter,
  type ScannedLine,
  type ScannedPage,
  type ScannedParagraph,
} from './scanned-pages.ts';

/** Lines that stand on every page and would otherwise cut a sentence in two. */
const runningHeader = /^\W*(?:Application\s?\/\s?Control\s+N(?:umber|o\.?)\b|Art\s+Unit:?\s*\d{4}\W*$|Page\s+\d{1,3}\W*$)/i;
/** The beginning of a paragraph of its own: "1.", "(a)", "II.", "[0012]", a bullet. */
const lineLabel = /^\s*(?:\(?(?:\d{1,3}|[A-Za-z]|[ivxIVX]{1,4})[.)]|\[\d{2,4}\]|[•·▪–-])\s/;
const signature = /Examiner\W{1,3}Art\s+Unit/;
/** Behind the signature there are only forms, unless the action reopens what was closed. */
const REOPENING = 1500;

const SAME_BASELINE = 0.025;
const WIDEST_GAP = 0.4;

/** Joins the pages with the text itself, up to the examiner's signature. */
export async function joinParagraphs(pages: readonly ScannedPage[]): Promise<ScannedParagraph[]> {
  const found: ScannedParagraph[] = [];
  let isSigned = false;
  await inSteps(pages, (page) => {
    if (isSigned) return;
    const paragraphs = joinSideBySide(page).filter((paragraph) => !runningHeader.test(textOfParagraph(paragraph)));
    found.push(...paragraphs);
    const text = paragraphs.map(textOfParagraph).join('\n');
    const at = text.search(signature);
    isSigned = at >= 0 && !/\breopen/i.test(text.slice(Math.max(0, at - REOPENING), at));
  });
  const joined: ScannedParagraph[] = [];
  await inSteps(found, (paragraph) => {
    const last = joined.at(-1);
    if (last && goesOn(last, paragraph)) joined[joined.length - 1] = { ...last, lines: [...last.lines, ...paragraph.lines] };
    else joined.push(paragraph);
  });
  return joined;
}

/** The first of the lines takes the others over. */
function joinSideBySide({ paragraphs }: ScannedPage): ScannedParagraph[] {
  const all = paragraphs.flatMap(({ lines }) => lines).sort((one, other) => one.baseline - other.baseline);
  const rows: ScannedLine[][] = [];
  for (const line of all) {
    const row = rows.at(-1);
    if (row && line.baseline - row.at(-1)!.baseline <= SAME_BASELINE) row.push(line);
    else rows.push([line]);
  }
  const merged = new Map<ScannedLine, ScannedLine | undefined>();
  for (const row of rows) {
    row.sort((one, other) => one.left - other.left);
    let first = row[0]!;
    for (const line of row.slice(1)) {
      const current = merged.get(first) ?? first;
      if (line.left - current.right > WIDEST_GAP) first = line;
      else {
        merged.set(first, { ...current, right: line.right, letters: [...current.letters, blankBefore(line), ...line.letters] });
        merged.set(line, undefined);
      }
    }
  }
  return paragraphs
    .map((paragraph) => ({ ...paragraph, lines: paragraph.lines.flatMap((line) => (merged.has(line) ? (merged.get(line) ?? []) : line)) }))
    .filter(({ lines }) => lines.length);
}

const blankBefore = ({ left, top }: ScannedLine): ScannedLetter => ({
  text: ' ',
  left,
  right: left,
  top,
  confidence: 1,
  isSuspicious: false,
});

/** Weighs what speaks for one paragraph against what speaks for two. */
function goesOn(paragraph: ScannedParagraph, next: ScannedParagraph): boolean {
  const { lines } = paragraph;
  const [last, first] = [lines.at(-1)!, next.lines[0]!];
  const [lastText, firstText] = [textOfLine(last), textOfLine(first)];
  if (paragraph.isCentered !== next.isCentered || lineLabel.test(firstText)) return false;
  if (lines.length === 1 && /^\s*(?:Regarding|Referring to|Consider)\sclaims?\b/.test(firstText)) return false;
  let [reasons, objections] = [0, 0];

  const sentence = lastText.slice(findSentences(lastText).at(-1)?.start ?? 0);
  if (findSentences(`${sentence} ${firstText.toLowerCase()}`).length === 1) reasons += 0.5;
  if (/\([^()]*$/.test(lastText.replace(/\([^()]*\)/g, ''))) reasons += 1;
  if (/^[^()]*\)/.test(firstText)) reasons += 1;

  const [mean, widest] =
    lines.length > 2 ? [average(lines.map(({ right }) => right)), Math.max(...lines.map(({ right }) => right))] : [7, 7.5];
  const isShort = last.right < mean && firstText.trim();
  const room = widest - last.right - widthOfFirstWord(first);
  if (isShort && room > 0) objections += Math.max(0.5, room) + (/:\s*$/.test(lastText) ? 0.5 : 0);

  const isIndented = lines.length === 1 && near(last.left, 1.5) && near(first.left, 1);
  const label = lineLabel.exec(lastText)?.[0].length ?? 0;
  const startOfText = label ? last.letters[label]?.left : undefined;
  if (near(last.left, first.left)) reasons += 0.5;
  else if (isIndented || (startOfText !== undefined && near(startOfText, first.left))) reasons += 1;
  else objections += 1;

  const heights = [last.bottom - last.top, first.bottom - first.top].sort((one, other) => one - other);
  objections += weigh(heights[1]! / heights[0]!, 1.07);
  const pitch = lines.length > 1 ? last.top - lines.at(-2)!.top : 0.4;
  if (first.top > last.top) objections += weigh((first.top - last.top) / pitch, 1.04); // else on the next page
  return reasons > objections;
}

const near = (one: number, other: number): boolean => Math.abs(one - other) <= 0.1;
const average = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0) / values.length;

/** From 1 for a tenth more to 10 for twice as much. */
const weigh = (ratio: number, least: number): number => (ratio < least ? 0 : Math.min(10, Math.max(1, 1 + (ratio - 1.1) * 10)));

function widthOfFirstWord({ left, letters }: ScannedLine): number {
  const start = letters.findIndex(({ text }) => text.trim());
  const end = letters.findIndex(({ text }, index) => index > start && !text.trim());
  return (letters[end < 0 ? letters.length - 1 : end]?.right ?? left) - left;
}
