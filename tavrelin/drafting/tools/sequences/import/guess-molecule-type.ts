/** Whether residues of unknown kind are amino acids. Only small letters are taken for nucleotides; RNA is never guessed. */
import { isNucleotideCode, isThreeLetterAminoAcid } from '../../../../document-services/references/residue-codes.ts';

export function guessMoleculeType(text: string): 'PRT' | 'DNA' {
  if (!text || text.split(/\s+/).every(isThreeLetterAminoAcid)) return 'PRT';
  if (/^[a-z]+$/i.test(text)) return Array.from(text).every(isNucleotideCode) ? 'DNA' : 'PRT';
  return text !== text.toUpperCase() && text === text.toLowerCase() ? 'DNA' : 'PRT';
}

/** For files that do not tell capitals from small letters. Gaps and the sign for the end of a protein say nothing. */
export const guessFromLetters = (residues: string): 'PRT' | 'DNA' => guessMoleculeType(residues.toLowerCase().replace(/[^a-z]/g, ''));
