/** Corrects tags that can't stand between their neighbours. */
import type { TaggedToken } from '../tagged-token.ts';
import { isKnownVerb } from '../verb-forms.ts';
import { isMadeUpOf, setTag } from './set-tag.ts';

const articles = new Set(['the', 'said', 'a', 'an']);

/** The rules run in this order on each word, and each sees what the earlier ones changed. */
export function applyContextRules(tokens: readonly TaggedToken[]): void {
  /** The nearest earlier verb or "which". */
  let opener: TaggedToken | undefined;
  /** Since "when" or "wherein", and since an "and" that begins another such clause. */
  let needsVerb = false;
  /** Punctuated words since the verb of such a clause; outside of one, none can end it. */
  let pauses = Infinity;
  for (let index = 0; index < tokens.length; index++) {
    const token = tokens[index]!;
    const last = tokens[index - 1];
    const next = tokens[index + 1];
    const lastTag = last?.pos!.tag;

    const isVerbExpected = needsVerb;
    const isLast = token.punctuated || !next || conditions.has(next.normalised) || (next.pos!.tag === 'CC' && !hasVerbAhead(tokens, index));
    if (isPredicate(token, last, next, isLast && needsVerb)) setTag(token, 'VBZ', 'only verb of the clause');
    // "the lid opens and the shaft rotates", "the lid covers the pot, and the shaft rotates"; after more pauses it ends a list
    const isNextClause = token.pos!.tag === 'CC' && (isVerb(last) ? pauses < 2 : pauses === 1 && !!last?.punctuated);
    if (conditions.has(token.normalised) || isNextClause) needsVerb = true;
    else if (isVerb(token) || token.punctuated) {
      if (needsVerb && isVerb(token)) pauses = 0;
      needsVerb = false;
    }
    if (token.punctuated) pauses++;
    if ((!next || token.text.endsWith(';')) && isVerb(token) && !isMadeUpOf(token) && lastTag !== 'INV' && lastTag !== 'MD')
      if (opener && opener.normalised !== 'which' && !isVerbExpected) setTag(token, 'NN', "this ain't german");
    if (isMadeUpOf(next) && isVerb(token) && !token.punctuated && token.pos!.tag !== 'MD') setTag(token, 'NN', 'precedes made-up-of verb');
    if (token.normalised === 'each' && isVerb(next)) setTag(token, 'PRP', 'before a verb');
    if (next?.pos!.tag === 'MD' && !isNoun(token)) setTag(token, 'NN', 'before a modal');
    if (next?.normalised === 'of' && isVerb(token) && token.pos!.tag !== 'CP') setTag(token, 'NN', "before a 'of'");
    if (lastTag === 'RB' && isNoun(token) && index > 1 && !articles.has(tokens[index - 2]!.normalised)) {
      setTag(token, 'VB', 'after an adverb');
    }
    if (isVerb(token)) {
      if (token.pos!.tag !== 'CP' && last && articles.has(last.normalised)) setTag(token, 'NN', 'determiner-verb');
      else if (lastTag === 'INN') setTag(token, 'NN', 'determiner-verb');
    }
    if (lastTag === 'CP') {
      const { tag, parent } = token.pos!;
      if (tag === 'RB') {
        if (isVerb(next)) setTag(next!, 'JJ', 'copula-adverb-adjective');
      } else if (tag !== 'DT' && parent !== 'adjective' && parent !== 'value' && token.normalised !== 'of') {
        setTag(token, 'JJ', 'copula-adjective');
      }
    }
    if (next?.pos!.tag === 'PRP' && isNoun(token) && !token.punctuated) setTag(token, 'VB', 'before a [him|her|it]');

    if (isVerb(token) || token.normalised === 'which') opener = token;
  }
}

const conditions = new Set(['when', 'if', 'once', 'until', 'while', 'whenever', 'unless', 'wherein', 'whereby']);
const sureReasons = new Set(['lexicon', 'preprocessor', 'capitalised']);

/** "The lid closes the pot", "when the lid closes": such a word could as well be the plural of a noun. */
function isPredicate(token: TaggedToken, last: TaggedToken | undefined, next: TaggedToken | undefined, isNeeded: boolean): boolean {
  if (!/[^s]s$/.test(token.normalised) || !isNoun(token) || sureReasons.has(token.posReason!) || !isKnownVerb(token.normalised))
    return false;
  const follows = last && !last.punctuated && (last.pos!.tag === 'CC' || (isNoun(last) && !last.normalised.endsWith('s')));
  return !!follows && (isNeeded || (!token.punctuated && next?.pos!.tag === 'DT'));
}

/** Before the next pause. */
function hasVerbAhead(tokens: readonly TaggedToken[], index: number): boolean {
  const end = tokens.findIndex(({ punctuated }, place) => place > index && punctuated);
  return tokens.slice(index + 1, end < 0 ? undefined : end + 1).some(isVerb);
}

const isVerb = (token: TaggedToken | undefined): boolean => token?.pos!.parent === 'verb';
const isNoun = (token: TaggedToken): boolean => token.pos!.parent === 'noun';
