/** The codes of amino acids and nucleotides in sequence listings. */

const aminoAcids = [
  ['A', 'Ala'], ['R', 'Arg'], ['N', 'Asn'], ['D', 'Asp'], ['C', 'Cys'], ['Q', 'Gln'], ['E', 'Glu'], ['G', 'Gly'], ['H', 'His'],
  ['I', 'Ile'], ['L', 'Leu'], ['K', 'Lys'], ['M', 'Met'], ['F', 'Phe'], ['P', 'Pro'], ['S', 'Ser'], ['T', 'Thr'], ['W', 'Trp'],
  ['Y', 'Tyr'], ['V', 'Val'], ['O', 'Pyl'], ['U', 'Sec'], ['B', 'Asx'], ['Z', 'Glx'], ['X', 'Xaa'], ['J', 'Xle'],
] as const; // prettier-ignore

const oneToThree = new Map<string, string>(aminoAcids.map(([one, three]) => [one.toLowerCase(), three]));
const threeToOne = new Map<string, string>(aminoAcids.map(([one, three]) => [three.toLowerCase(), one]));

export const isOneLetterAminoAcid = (code: string): boolean => oneToThree.has(code.toLowerCase());
export const isThreeLetterAminoAcid = (code: string): boolean => threeToOne.has(code.toLowerCase());

/** A code that has the form already stays as it is; null for what is no amino acid. */
export const toOneLetterAminoAcid = (code: string): string | null =>
  threeToOne.get(code.toLowerCase()) ?? (isOneLetterAminoAcid(code) ? code : null);
export const toThreeLetterAminoAcid = (code: string): string | null =>
  oneToThree.get(code.toLowerCase()) ?? (isThreeLetterAminoAcid(code) ? code : null);

/** Small letters only; "u" is written as "t". */
export const isNucleotideCode = (code: string): boolean => code.length === 1 && 'acgtmrwsykvhdbn'.includes(code);

/** As listings write them, whatever way they were typed: RNA has "t" too. */
export const toNucleotideCodes = (text: string): string => text.toLowerCase().replaceAll('u', 't');
