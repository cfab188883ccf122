/** Lists the nouns and noun phrases of claims that could become defined terms. */
import { tagText } from './tag-text.ts';

const claimReferences = /\bclaim(?:s|\(s\))?\s+\d+\b/gi;
/** "The bead core (23)" names a bead core. */
const signsInParentheses = /(?<!\s)\s*\(\d+[a-z]?\)/g;
const placeholder = '_claimref_';
/** No term is longer. */
const LONGEST_TERM = 300;

/** In text order; the same candidate can occur several times. */
export function extractTermCandidates(text: string): string[] {
  return tagText(text.replace(claimReferences, placeholder).replace(signsInParentheses, ''))
    .flatMap(({ tokens }) => tokens)
    .filter(({ pos, normalised }) => pos!.parent === 'noun' && pos!.tag !== 'PRP' && !normalised.includes(placeholder))
    .filter((token) => token.text.length <= LONGEST_TERM)
    .map((token) => cleanTerm(token.text))
    .filter((term) => /[a-z]{4}/i.test(term));
}

function cleanTerm(text: string): string {
  const term = text
    .trim()
    .replace(/^\W+/, '')
    .replace(/[^\w)]+$/, '')
    .replace(/^(?:an?|the|said)\s+/i, '')
    .replace(/\W*\d+$/, '');
  if (!/[a-z]/.test(term)) return term.toLowerCase();
  return /^[A-Z][^A-Z]*$/.test(term) ? term[0]!.toLowerCase() + term.slice(1) : term;
}
