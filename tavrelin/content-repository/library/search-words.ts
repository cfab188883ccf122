/** How texts fall into words. The index, the query and the marks of hits all use this, or they would disagree. */

/** Letters of all languages belong to words, and so do apostrophes and hyphens: "0412-US" is one word. */
const BETWEEN_WORDS = /[^\p{L}\p{N}_'-]+/u;
/** The same for most texts, in half the time. */
const BETWEEN_PLAIN_WORDS = /[^a-z0-9_'-]+/;
const NOT_PLAIN = /[^\x00-\x7f]/;

/** In lower case and without accents: "Muller" finds "Müller". */
export function wordsOf(text: string): string[] {
  const plain = withoutAccents(text);
  const words = plain.split(NOT_PLAIN.test(plain) ? BETWEEN_WORDS : BETWEEN_PLAIN_WORDS);
  return words.map(withoutEnds).filter(Boolean);
}

/** In turns words and what stands between them, all as written. The first and the last may be empty. */
export function splitAtWords(text: string): readonly { readonly text: string; readonly isWord: boolean }[] {
  const between = NOT_PLAIN.test(text) ? /([^\p{L}\p{M}\p{N}_'-]+)/u : /([^a-z0-9_'-]+)/i;
  return text.split(between).map((piece, index) => ({ text: piece, isWord: index % 2 === 0 }));
}

export const normalise = (word: string): string => withoutEnds(withoutAccents(word));

function withoutAccents(text: string): string {
  const lower = text.toLowerCase();
  return NOT_PLAIN.test(lower) ? lower.normalize('NFD').replace(/\p{M}+/gu, '') : lower;
}

const isMark = (character: string | undefined): boolean => character === "'" || character === '-';
const withoutEnds = (word: string): string =>
  isMark(word[0]) || isMark(word[word.length - 1]) ? word.replace(/^['-]+|['-]+$/g, '') : word;
