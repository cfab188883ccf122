/** Rates how well a run of words spells out an acronym. */
import type { Token } from './claim-token.ts';

/** How a digit may be spelled out ("P2P": peer to peer). */
const numberWords = [
  ['zero'],
  ['one', 'first'],
  ['two', 'to', 'second'],
  ['three', 'third'],
  ['four', 'for', 'fourth'],
  ['five', 'fifth'],
  ['six', 'sixth'],
  ['seven', 'seventh'],
  ['eight', 'eighth', 'ate'],
  ['nine', 'ninth'],
].map((words) => new RegExp(`\\b(?:${words.join('|')})\\b`, 'gi'));
const MOST_EXTRA_WORDS = 4;
const LONGEST_TEXT = 1000;

export class AcronymExpansion<T extends Token> {
  /** Capitals and digits. */
  readonly acronym: readonly string[];
  readonly tokens: readonly T[];

  constructor(acronym: string, tokens: readonly T[] = []) {
    this.acronym = acronym.match(/[A-Z\d]/g) ?? [];
    this.tokens = tokens.filter((token) => this.#isWord(token));
  }

  #isWord({ isTextContent, acronymIntroHint, tk }: T): boolean {
    return isTextContent && acronymIntroHint === 'none' && !/^herein(?:after)?$|^hereafter$/i.test(tk) && tk !== this.acronym.join('');
  }

  /** The same with one more word in front, or itself when the token is none. */
  precededBy(token: T): AcronymExpansion<T> {
    return this.#isWord(token) ? new AcronymExpansion(this.acronym.join(''), [token, ...this.tokens]) : this;
  }

  /** Few enough words, all of one sentence. */
  get isValid(): boolean {
    const [first, last] = [this.tokens[0], this.tokens.at(-1)];
    if (!first || !last) return true;
    if (this.tokens.length - this.acronym.length > MOST_EXTRA_WORDS) return false;
    return !/\.\s+[A-Z]|[:;]/.test(first.blockTokens.slice(first.tkIdx, last.tkIdx + 1).join(' '));
  }

  /** 0 when every letter starts a word and the first starts the text; infinite when the letters aren't there. */
  get error(): number {
    const text = this.tokens
      .join(' ')
      .toLowerCase()
      .replace(/(?<=\w)-(?=\w)/g, ' ');
    const letters = this.acronym.map((letter) => letter.toLowerCase());
    if (!this.isValid || text.length > LONGEST_TEXT || !text.split(/\W+/).some((word) => letters.includes(word[0]!))) return Infinity;
    const inOrder = alignmentError(letters, text);
    return inOrder < Infinity ? inOrder : anyOrderError(letters, this.tokens.map(String));
  }
}

/** The least sum of the letters' distances from the starts of their words, over all ways to place the letters in order. */
function alignmentError(letters: readonly string[], text: string): number {
  const wordStart = (at: number): number => text.lastIndexOf(' ', at) + 1;
  /** By offset: the least error of the letters placed so far when they stand at or after it. */
  let rest = new Array<number>(text.length + 2).fill(0);
  for (let index = letters.length - 1; index >= 0; index--) {
    const places = new Set(placesOf(letters[index]!, text));
    const best = new Array<number>(text.length + 2).fill(Infinity);
    for (let at = text.length - 1; at >= 0; at--)
      best[at] = places.has(at) ? Math.min(best[at + 1]!, (index ? at - wordStart(at) : at) + rest[at + 1]!) : best[at + 1]!;
    rest = best;
  }
  return rest[0]!;
}

function placesOf(letter: string, text: string): number[] {
  const places = [...text.matchAll(new RegExp(letter, 'g'))];
  return (places.length || !/\d/.test(letter) ? places : [...text.matchAll(numberWords[Number(letter)]!)]).map(({ index }) => index);
}

/** For long forms whose words stand in another order than the letters. */
function anyOrderError(letters: readonly string[], words: readonly string[]): number {
  const spelledOut = !words.some((word) => /\d/.test(word));
  const fits = (letter: string, word: string): boolean =>
    spelledOut && /\d/.test(letter) ? word.search(numberWords[Number(letter)]!) >= 0 : word[0]!.toLowerCase() === letter;
  /** By word: a stable matching, in which earlier letters choose first. */
  const letterOf: (number | undefined)[] = words.map(() => undefined);
  for (const [index, letter] of letters.entries()) {
    const free = words.findIndex((word, at) => letterOf[at] === undefined && fits(letter, word));
    if (free >= 0) letterOf[free] = index;
  }

  let error = 0;
  let rest: string | undefined;
  for (const index of letters.keys()) {
    const letter = letters[index]!;
    const word = words[letterOf.indexOf(index)]?.toLowerCase();
    const at = (word ?? rest ?? '').indexOf(letter);
    if (word !== undefined) {
      error += Math.max(0, at);
      rest = at === 0 ? word.slice(1) : undefined;
    } else {
      if (at < 0) return Infinity;
      error += at;
      rest = rest!.slice(at + 1);
    }
  }
  return words.reduce((sum, word, index) => (letterOf[index] === undefined ? sum + word.length : sum), error);
}
