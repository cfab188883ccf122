/**
 * Takes the name out of a phrase that was cut from running text: "rest position and" names a rest position, "respective wires" wires,
 * and "he only gets" nothing.
 */
import type { PosTagKey } from './pos-tags.ts';
import { evidenceFor, normaliseWord } from './tagger/word-evidence.ts';

/** Words of these kinds join a name to its sentence. */
const joining = new Set<PosTagKey>(['CC', 'GC', 'IN', 'INN', 'INV', 'DT', 'PP', 'RB', 'EX', 'UH']);
/** But a name may begin with one of these: "through hole", "least significant bit". */
const beginnings = new Set('aft back down even fore further half in least minus off on out over plus through under up'.split(' '));
const verbs = new Set<PosTagKey>(['CP', 'MD', 'VBC', 'VBD', 'VBZ']);

/** They tell things apart only in their sentence. */
const pointing = new Set(
  `above-mentioned aforementioned aforesaid certain corresponding different entire exemplary following given illustrated illustrative last
   mentioned multiple numerous other particular present remaining respective same shown single specific`.split(/\s+/),
);
/** They count or order, and need something behind them. */
const ordinal = /^(?:first|second|third|fourth|fifth|sixth|seventh|eighth|ninth|tenth|further|next|last|former|latter|numerals?|numbers?)$/;

/** Only of words that are always read so. */
function tagOf(word: string | undefined): PosTagKey | undefined {
  const evidence = word && evidenceFor(normaliseWord(word));
  return evidence && evidence[1] === 'lexicon' ? evidence[0] : undefined;
}
/** "turns" and "inserts" may be things. */
function isVerb(word: string): boolean {
  const tag = tagOf(word);
  return !!tag && verbs.has(tag) && (tag !== 'VBZ' || tagOf(word.replace(/s$/, '')) === 'VBP');
}
function isBeforeName(word: string, next: string | undefined): boolean {
  const tag = tagOf(word);
  if (pointing.has(word.toLowerCase()) || isVerb(word)) return true;
  if (!joining.has(tag!) || (next && beginnings.has(word.toLowerCase()))) return false;
  return tag !== 'RB' || !/^(?:JJ|VBN)$/.test(evidenceFor(normaliseWord(next ?? ''))?.[0] ?? ''); // "electrically conductive layer"
}

/** Empty when the phrase names nothing. */
export function nameOfThing(phrase: string): string {
  const words = phrase.trim().split(/\s+/);
  if (words.some((word) => tagOf(word) === 'PRP')) return '';
  while (words.length && isBeforeName(words[0]!, words[1])) words.shift();
  while (words.length && (joining.has(tagOf(words.at(-1))!) || tagOf(words.at(-1)) === 'VBN')) words.pop();
  const last = words.at(-1);
  return !last || isVerb(last) || ordinal.test(last.toLowerCase()) || /^\W*\w?\W*$/.test(words.join('')) ? '' : words.join(' ');
}
