/** Cuts text into sentences. No character is lost: the blanks between them go where the caller wants. */
import { abbreviations } from './words/abbreviations.ts';

/** Blanks as pieces of their own, left out, or with the sentence before or after them. */
export type SentenceWhitespace = 'split' | 'trim' | 'trailing' | 'leading';

const placements: readonly string[] = ['leading', 'trailing', 'trim', 'split'] satisfies SentenceWhitespace[];

/** `known`: abbreviations of the kind of text, besides the general ones and written like these. */
export function splitSentences(
  text: string,
  whitespace: SentenceWhitespace = 'trailing',
  known: ReadonlySet<string> = new Set(),
): string[] {
  if (!placements.includes(whitespace))
    throw new Error(`Invalid space handling option: ${whitespace}. Valid options are: 'leading', 'trailing', 'trim', 'split'.`);
  const pieces = findSentences(text, known).flatMap((sentence) => {
    const core = sentence.trim();
    const start = sentence.length - sentence.trimStart().length;
    return core ? [sentence.slice(0, start), core, sentence.slice(start + core.length)] : [sentence];
  });
  const full = pieces.filter(Boolean);
  if (whitespace === 'split') return full;
  if (whitespace === 'trim') return full.filter((piece) => piece.trim());

  const joined: string[] = [];
  for (const piece of full) {
    const last = joined.at(-1);
    const goesOn = last !== undefined && (whitespace === 'trailing' ? last.trimEnd() === last : !last.trim());
    if (goesOn) joined[joined.length - 1] = last + piece;
    else joined.push(piece);
  }
  return joined;
}

/** A mark that may end a sentence, with what closes behind it and the blanks before the next one. */
const possibleEnds = /[.!?]["'”’)\]]*\s+(?=["'“‘([]*[\p{Lu}\d])/gu;
const LONGEST_ABBREVIATION = 12;

function findSentences(text: string, known: ReadonlySet<string>): string[] {
  const sentences: string[] = [];
  let start = 0;
  for (const { 0: end, index } of text.matchAll(possibleEnds)) {
    if (text[index] === '.' && isAbbreviation(text.slice(Math.max(start, index - 3 * LONGEST_ABBREVIATION), index), known)) continue;
    sentences.push(text.slice(start, index + end.length));
    start = index + end.length;
  }
  sentences.push(text.slice(start));
  return sentences;
}

/** Also "U.S.", the initials of names, and the number of a claim or list item. */
function isAbbreviation(before: string, known: ReadonlySet<string>): boolean {
  const word = /[^\s("'“‘[]*$/.exec(before)![0];
  const letters = word.replaceAll('.', '');
  return (
    abbreviations.has(letters) ||
    known.has(letters) ||
    /^[A-Z](?:\.[A-Z])+$/.test(word) ||
    /(?:,|\bby|\b[A-Z]\w*\.?)\s+[A-Z]$/.test(before) ||
    /^\s*\d+$/.test(before)
  );
}
