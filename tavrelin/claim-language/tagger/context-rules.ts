/** Corrects tags that can't stand between their neighbours. */
import type { TaggedToken } from '../tagged-token.ts';
import { isMadeUpOf, setTag } from './set-tag.ts';

const articles = new Set(['the', 'said', 'a', 'an']);

/** The rules run in this order on each word, and each sees what the earlier ones changed. */
export function applyContextRules(tokens: readonly TaggedToken[]): void {
  /** The nearest earlier verb or "which". */
  let opener: TaggedToken | undefined;
  for (let index = 0; index < tokens.length; index++) {
    const token = tokens[index]!;
    const last = tokens[index - 1];
    const next = tokens[index + 1];
    const lastTag = last?.pos!.tag;

    if ((!next || token.text.endsWith(';')) && isVerb(token) && !isMadeUpOf(token) && lastTag !== 'INV' && lastTag !== 'MD')
      if (opener && opener.normalised !== 'which') setTag(token, 'NN', "this ain't german");
    if (isMadeUpOf(next) && isVerb(token) && token.pos!.tag !== 'MD') setTag(token, 'NN', 'precedes made-up-of verb');
    if (token.normalised === 'each' && isVerb(next)) setTag(token, 'PRP', 'before a verb');
    if (next?.pos!.tag === 'MD' && !isNoun(token)) setTag(token, 'NN', 'before a modal');
    if (next?.normalised === 'of' && isVerb(token)) setTag(token, 'NN', "before a 'of'");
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
      } else if (tag !== 'DT' && parent !== 'adjective' && parent !== 'value') {
        setTag(token, 'JJ', 'copula-adjective');
      }
    }
    if (next?.pos!.tag === 'PRP' && isNoun(token) && !token.punctuated) setTag(token, 'VB', 'before a [him|her|it]');

    if (isVerb(token) || token.normalised === 'which') opener = token;
  }
}

const isVerb = (token: TaggedToken | undefined): boolean => token?.pos!.parent === 'verb';
const isNoun = (token: TaggedToken): boolean => token.pos!.parent === 'noun';
