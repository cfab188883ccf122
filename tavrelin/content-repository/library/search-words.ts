/** How texts fall into words. The index, the query and the marks of hits all use this, or they would disagree. */

/** Letters of all languages belong to words, and so do apostrophes and hyphens: "0412-US" is one word. */
const BETWEEN_WORDS = /[^\p{L}\p{M}\p{N}_'-]+/gu;
const HAS_ACCENTS = /[^\x00-\x7f]/;
const AT_THE_ENDS = /^['-]+|['-]+$/g;

/** In lower case and without accents: "Muller" finds "Müller". */
export function wordsOf(text: string): string[] {
  return text.split(BETWEEN_WORDS).map(normalise).filter(Boolean);
}

/** In turns words and what stands between them, all as written. The first and the last may be empty. */
export function splitAtWords(text: string): readonly { readonly text: string; readonly isWord: boolean }[] {
  return text.split(/([^\p{L}\p{M}\p{N}_'-]+)/u).map((piece, index) => ({ text: piece, isWord: index % 2 === 0 }));
}

export function normalise(word: string): string {
  const lower = word.toLowerCase();
  const plain = HAS_ACCENTS.test(lower) ? lower.normalize('NFD').replace(/\p{M}/gu, '') : lower;
  return /^['-]|['-]$/.test(plain) ? plain.replace(AT_THE_ENDS, '') : plain;
}
