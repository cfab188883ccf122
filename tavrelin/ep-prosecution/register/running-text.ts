/**
 * The running text of a document, from where the words stand on its pages. What surrounds the text goes: the head of the Office's forms,
 * page numbers, and the line numbers 5, 10, 15 in the margin. A paragraph that runs over a page break is one.
 */
import type { UnderstoodContent, UnderstoodPage, UnderstoodText } from '../../../lib/service-interfaces/content-understanding.ts';
import type { TextSpan } from '../../../lib/service-interfaces/layout-result.ts';

/** Words that the running text leaves out, stored beside it. */
export interface SkippedWord {
  readonly page: number;
  readonly content: string;
  readonly reason:
    'top margin' | 'left margin/line-number' | 'no paragraph found' | 'page number role' | 'page header role' | 'page footer role';
}

export interface RunningText {
  /** Lines end with "\n", paragraphs with an empty line. */
  readonly text: string;
  readonly skipped: readonly SkippedWord[];
}

/** Inches. */
const LINE_TOLERANCE = 0.05;
const MARGIN = 0.5;
/** How near to the edges of its page a paragraph must end to go on on the next. */
const BREAK = { right: 1.5, bottom: 2, left: 0.1 };
const LINES_OF_HEAD = 20;
/** Line numbers are a column: where no page has three of them, "5" is the number of a section. */
const FEWEST_LINE_NUMBERS = 3;
const lineNumbers: ReadonlySet<string> = new Set(['5', '10', '15', '20', '25', '30', '35', '40', '45', '50']);
const skippedRoles: Readonly<Record<string, SkippedWord['reason']>> = {
  pageNumber: 'page number role',
  pageHeader: 'page header role',
  pageFooter: 'page footer role',
};

interface Box {
  readonly page: number;
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}
interface Line {
  readonly box: Box;
}
interface Word {
  readonly content: string;
  readonly span: TextSpan;
  readonly box: Box;
  readonly line: Line;
}

export function readRunningText({ pages = [], paragraphs = [] }: UnderstoodContent): RunningText {
  const areas = new Map(pages.map((page) => [page.pageNumber, measurePage(page)]));
  const hasLineNumbers = [...areas.values()].some((area) => area.lineNumbers >= FEWEST_LINE_NUMBERS);
  const skipped: SkippedWord[] = [];
  const skip = (reason: SkippedWord['reason'], { box: { page }, content }: Pick<Word, 'box' | 'content'>) => {
    const last = skipped.at(-1);
    if (last?.page === page && last.reason === reason) skipped[skipped.length - 1] = { ...last, content: `${last.content} ${content}` };
    else skipped.push({ page, content, reason });
  };

  const findParagraph = finderOf(paragraphs);
  const byParagraph = Map.groupBy(pages.flatMap(wordsOf), (word) => findParagraph(word.span));
  const texts: Word[][] = [];
  let previous: Word | undefined;
  for (const paragraph of [undefined, ...paragraphs]) {
    let isNew = true;
    for (const word of inReadingOrder(byParagraph.get(paragraph) ?? [])) {
      const area = areas.get(word.box.page)!;
      const roleReason = skippedRoles[paragraph?.role ?? ''];
      if (word.box.top < area.top) skip('top margin', word);
      else if (hasLineNumbers && word.box.left < area.left && lineNumbers.has(word.content)) skip('left margin/line-number', word);
      else if (!paragraph) skip('no paragraph found', word);
      else if (roleReason) skip(roleReason, word);
      else {
        if (isNew && !(previous && runsOn(previous, word, areas.get(previous.box.page)!))) texts.push([]);
        texts.at(-1)!.push(word);
        isNew = false;
        previous = word;
      }
    }
  }
  const text = texts.map(joinWords).filter(Boolean).join('\n\n');
  return { text: fixOcrErrors(text), skipped };
}

/** "see claim1 and column 3, 1. 25" becomes "see claim 1 and column 3, l. 25". */
export const fixOcrErrors = (text: string): string =>
  text.replace(/(?<=\b(?:col\.|column|p\.|paragraph|page)\s\d+[^\w.\n]+)[I1](?=\.\s?\d)/g, 'l').replace(/\b(claims?)(?=\d)/g, '$1 ');

/** From "D(page,left,top,right,bottom)", or with the four corners. Of text on several pages, where it begins. */
export function boxOf({ source }: Pick<UnderstoodText, 'source'>): Box {
  if (!/^D\(\d+,/.test(source)) throw new Error(`Invalid source string format: ${source}. Expected to start with 'D('.`);
  const [page, ...places] = (source.split(';')[0]!.match(/\d+(?:\.\d+)?/g) ?? []).map(Number);
  if (places.length !== 4 && places.length !== 8) throw new Error(`Invalid source string format: ${source}. Expected 4 or 8 coordinates.`);
  const [x, y] = [0, 1].map((axis) => places.filter((_, index) => index % 2 === axis)) as [number[], number[]];
  return { page: page!, left: Math.min(...x), top: Math.min(...y), right: Math.max(...x), bottom: Math.max(...y) };
}

const contains = (outer: TextSpan, inner: TextSpan): boolean =>
  outer.offset <= inner.offset && outer.offset + outer.length >= inner.offset + inner.length;

/** Finds what a text is part of. Texts mostly follow each other, so the search goes on where the last one was found. */
function finderOf<Item extends { readonly span: TextSpan }>(items: readonly Item[]): (span: TextSpan) => Item | undefined {
  let last = 0;
  return (span) => {
    for (let step = 0; step < items.length; step++) {
      const index = (last + step) % items.length;
      if (!contains(items[index]!.span, span)) continue;
      last = index;
      return items[index];
    }
    return undefined;
  };
}

function wordsOf({ lines, words }: UnderstoodPage): Word[] {
  const findLine = finderOf(lines.map((line) => ({ span: line.span, box: boxOf(line) })));
  return words.map((word) => {
    const box = boxOf(word);
    return { content: word.content, span: word.span, box, line: findLine(word.span) ?? { box } };
  });
}

/** The number of a section stands a little higher or lower than its first line, and may come behind it. */
function inReadingOrder(words: readonly Word[]): Word[] {
  const lines = [...Map.groupBy(words, ({ line }) => line)].sort(
    ([{ box: one }], [{ box: other }]) => one.page - other.page || one.bottom - other.bottom,
  );
  const rows: (typeof lines)[] = [];
  for (const line of lines) {
    const [first] = rows.at(-1)?.[0] ?? [];
    if (first?.box.page === line[0].box.page && line[0].box.bottom - first.box.bottom <= LINE_TOLERANCE) rows.at(-1)!.push(line);
    else rows.push([line]);
  }
  return rows.flatMap((row) =>
    row.sort(([one], [other]) => one.box.left - other.box.left).flatMap(([, ofLine]) => ofLine.sort((a, b) => a.box.left - b.box.left)),
  );
}

interface PageArea {
  readonly width: number;
  readonly height: number;
  readonly top: number;
  readonly left: number;
  /** How many numbers stand left of the text that can be those of lines. */
  readonly lineNumbers: number;
}

function measurePage({ width, height, lines, words }: UnderstoodPage): PageArea {
  const left = words
    .map((word) => ({ content: word.content, box: boxOf(word) }))
    .filter(({ box }) => box.right <= 3 && box.top >= 1 && box.bottom <= height - 1)
    .sort((one, other) => one.box.left - other.box.left);
  const free = new Set(lineNumbers);
  const text = left.find(({ content }) => content && !free.delete(content));
  return {
    ...{ width, height, top: headOf(lines) },
    left: text ? text.box.left - LINE_TOLERANCE : MARGIN,
    lineNumbers: lineNumbers.size - free.size,
  };
}

/** The Office's letters carry date, sheet and application number at the top, each in three languages. Some have a row of titles above. */
function headOf(lines: readonly UnderstoodText[]): number {
  const head = lines.slice(0, LINES_OF_HEAD);
  if (!head.slice(0, 8).some(({ content }) => content === 'Datum')) return MARGIN;
  const labels = head.filter(({ content }) => /^(?:Date|Feuille|Demande)\b/.test(content));
  return Math.max(MARGIN, ...labels.map((label) => boxOf(label).bottom));
}

/** From the end of a full page to the next one, where text goes on at the same margin. */
function runsOn(previous: Word, word: Word, { width, height }: PageArea): boolean {
  return (
    previous.box.page === word.box.page - 1 &&
    previous.box.right + (word.box.right - word.box.left) >= width - BREAK.right &&
    previous.box.bottom + LINE_TOLERANCE >= height - BREAK.bottom &&
    Math.abs(word.box.left - previous.line.box.left) <= BREAK.left
  );
}

function joinWords(words: readonly Word[]): string {
  const pieces = words.map((word, index) => {
    const next = words[index + 1];
    if (!next) return word.content;
    if (next.line !== word.line && Math.abs(next.box.bottom - word.box.bottom) > LINE_TOLERANCE) return `${word.content}\n`;
    return word.span.offset + word.span.length === next.span.offset ? word.content : `${word.content} `;
  });
  return pieces.join('').trim();
}
