/** Tells acronyms ("LED") from codes, formulas and words in capitals, and where their long form is to be looked for. */
import type { AcronymIntroHint, TokenType } from './claim-token.ts';

export interface TokenSpan {
  readonly token: string;
  /** Offset in the whole text. */
  readonly start: number;
  readonly type: TokenType;
  /** For acronyms only. */
  readonly introHint?: AcronymIntroHint;
}

/**
 * Two to six capitals, digits and hyphens, then at most two small letters ("LEDs").
 * Roman numerals are none, nor is what is glued to other characters ("x-AB", "f(AB)", "A.B.").
 */
export const acronymCandidate = /(?<!-)(?<!\w\()\b(?![IVX]+\b)[A-Z][A-Z\d-]{1,5}[a-z]{0,2}\b(?![\w(])(?!\.(?!\s+[A-Z][a-z]|\s*$))(?!\)\w)/;
const candidates = new RegExp(acronymCandidate, 'g');

/** The acronyms of a stretch of text and, of type "unknown", all that lies between them. */
export function scanAcronyms(text: string, from = 0, to = text.length): TokenSpan[] {
  const stretch = from === 0 && to === text.length ? text : text.slice(from, to);
  const spans: TokenSpan[] = [];
  let end = 0;
  for (const { 0: token, index } of stretch.matchAll(candidates)) {
    if (index > end) spans.push({ token: stretch.slice(end, index), start: from + end, type: 'unknown' });
    const start = from + index;
    end = index + token.length;
    const introHint = classifyAcronym(token, text, start, from + end);
    spans.push(introHint ? { token, start, type: 'acronym', introHint } : { token, start, type: 'unknown' });
  }
  if (end < stretch.length) spans.push({ token: stretch.slice(end), start: from + end, type: 'unknown' });
  return spans;
}

/** The acronym with which the text begins, or the empty text. */
export function getAcronym(text: string): string {
  const first = acronymCandidate.exec(text);
  return first?.index === 0 && classifyAcronym(first[0], text, 0, first[0].length) ? first[0] : '';
}

/** In text order, repeats kept. */
export const listAcronyms = (text: string): string[] =>
  scanAcronyms(text).flatMap(({ type, token }) => (type === 'acronym' ? [token] : []));

const abbreviations = new Set(['SEQ', 'ID', 'NO', 'NUM', 'FIG', 'FIGS']);
const LONGEST_ACRONYM = 6;
const MOST_CAPITAL_WORDS = 3;

/** Gives nothing when the candidate is no acronym. */
export function classifyAcronym(candidate: string, line: string, start: number, end: number): AcronymIntroHint | undefined {
  if (abbreviations.has(candidate) || /^[A-Z]{2}\d{4,}$/.test(candidate)) return undefined;
  if (candidate === 'PCT' && isPctApplication(line.slice(end, end + 60))) return undefined;
  if (isAmongCapitals(line, start, end)) return undefined;
  if (/^[A-Z]\d+(?:-[A-Z]?\d+)?$/.test(candidate) || /-.*-/.test(candidate)) return undefined;
  if (isInFormula(candidate, line.slice(Math.max(0, start - 100), start))) return undefined;

  const before = withoutHerein(line.slice(Math.max(0, start - 16), start));
  if (/[^\s/('"“”][('"“”]{0,2}$/.test(before)) return undefined;
  const after = line.slice(end, end + 50);
  if (isIntroducedBefore(before, withoutHerein(after.slice(0, 16)))) return 'before';
  return /^\s(?:\([-\w\s]+\)|=\s[-\w])/.test(withoutHerein(after)) ? 'after' : 'none';
}

const isPctApplication = (after: string): boolean => /^(?:\/| Article)/.test(after) || /^ .{0,50}\b(?:appl|publ)/i.test(after);

const withoutHerein = (text: string): string => text.replace(/\s*\b(?:hereinafter|hereafter|herein)\b\s*/gi, '');

/** Part of a heading or of another run of capitals: more than three words, or one of more than six characters. */
function isAmongCapitals(line: string, start: number, end: number): boolean {
  let [from, to] = [start, end];
  const words = 3 * MOST_CAPITAL_WORDS; // more can't pass, however they are joined
  for (let count = 0; count < words; count++) {
    const word = wordBefore(line, from);
    if (word === from) break;
    from = word;
  }
  for (let count = 0; count < words; count++) {
    followingWord.lastIndex = to;
    if (!followingWord.test(line)) break;
    to = followingWord.lastIndex;
  }
  const pieces = line.slice(from, to).split(/\s+/);
  return pieces.length > MOST_CAPITAL_WORDS || pieces.some(({ length }) => length > LONGEST_ACRONYM);
}

const followingWord = /[\s-]+[A-Z\d]+\b/y;

/** Where the word of capitals before the offset starts, or the offset itself. */
function wordBefore(line: string, offset: number): number {
  let wordEnd = offset;
  while (wordEnd > 0 && /[\s-]/.test(line[wordEnd - 1]!)) wordEnd--;
  let from = wordEnd;
  while (from > 0 && /[A-Z\d]/.test(line[from - 1]!)) from--;
  return wordEnd === offset || from === wordEnd || /\w/.test(line[from - 1] ?? '') ? offset : from;
}

function isInFormula(candidate: string, context: string): boolean {
  return (
    /\b(?:formulas?|sequences?)\W+$/i.test(context) ||
    /\b[A-Z]\d+\s+is\W*$/.test(context) ||
    (context.match(/[A-Z]/g)?.length ?? 0) > context.length / 2 ||
    (/\d/.test(candidate) && /\b(?:[CHON][1-4]?){2,}\b/.test(candidate))
  );
}

/** "diode (LED)", "diode = LED", "a diode or LED, which". */
function isIntroducedBefore(before: string, after: string): boolean {
  if (/ = $/.test(before)) return true;
  if (/\s[('"“”]{1,2}$/.test(before) && /^[)"“”]{1,2}(?:$|[-\s.,;:/])/.test(after)) return true;
  return /(?:[a-z],\s+|\bor\s+|\w\s+=\s+)$/.test(before) && /^,\s[a-z]|^\.(?:\s*$|\s+[A-Z])|[:;)]/.test(after);
}
