/** Gives a phrase the article with which a later claim refers to the thing: "a widget" becomes "the widget". */

const UNCHANGED = /^(?:the|said|each|any|every|no|both|such|its|their|all)\s/i;
/** "rotating the gear" names what is done, not a thing. */
const gerund = /^\w+ing\s(?:an?|the|said)\b/i;
const separator = /(\s*,\s*(?:(?:and|or)\s+)?|\s+(?:and|or)\s+)/i;
/** Their "or" and "and" part nothing. */
const fixed = /\b(?:one or more|and\/or)\b/gi;

/** A second run changes nothing. `claims` is the text of all claims, which tells whether they say "said widget". */
export function withArticles(phrase: string, claims: string): string {
  const pieces = phrase.replace(fixed, (words) => words.replaceAll(' ', '\u0001')).split(separator);
  return pieces
    .map((piece, index) => (index % 2 ? piece : withArticle(piece.replaceAll('\u0001', ' '), claims, index === 0)))
    .join('')
    .replaceAll('\u0001', ' ');
}

function withArticle(piece: string, claims: string, isFirst: boolean): string {
  if (!piece || UNCHANGED.test(`${piece} `) || opensWithGerund(piece)) return piece;
  const thing = piece.replace(/^an?\s+/i, '');
  if (thing === piece && !isFirst) return piece; // "gears and shafts"
  const says = (article: string) => new RegExp(`\\b${article}\\s+${thing.replaceAll(/[^\w\s]/g, '\\$&')}\\b`, 'i').test(claims);
  return `${says('said') && !says('the') ? 'said' : 'the'} ${thing}`;
}

export const opensWithGerund = (phrase: string): boolean => gerund.test(phrase);
