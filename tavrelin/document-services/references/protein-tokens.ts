/** Protein sequences as people type them: one-letter and three-letter codes, with blanks or without. */
import { isOneLetterAminoAcid, isThreeLetterAminoAcid } from './residue-codes.ts';

export interface ProteinToken {
  readonly text: string;
  /** Offset in the typed text. */
  readonly index: number;
  readonly isValidProtein: boolean;
  readonly isSpace: boolean;
}

const CODE = /[A-Z][a-z]{2}|\b[A-Za-z]{3}\b|[^]/g;

/** "AlaGly" is Ala and Gly, "AG" is A and G. Three letters that stand alone are one code only when they are known as such. */
export function tokenizeProteinSequence(text: string, keepSpaces = false): ProteinToken[] {
  const codes = Array.from(text.matchAll(CODE), ({ 0: code, index }) => ({ code, index })).flatMap(({ code, index }) => {
    const isOne = code.length === 1 || isThreeLetterAminoAcid(code) || /^[A-Z][a-z]{2}$/.test(code);
    return isOne ? { code, index } : Array.from(code, (letter, place) => ({ code: letter, index: index + place }));
  });
  const tokens = codes.map(({ code, index }) => {
    const isValidProtein = isOneLetterAminoAcid(code) || isThreeLetterAminoAcid(code);
    return { text: code, index, isValidProtein, isSpace: !code.trim() };
  });
  return keepSpaces ? tokens : tokens.filter(({ isSpace }) => !isSpace);
}
