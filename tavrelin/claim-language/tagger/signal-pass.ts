/** Lets a word tell what kind of word must follow: a noun after "the", a verb after "can". */
import type { TaggedToken } from '../tagged-token.ts';
import { isMadeUpOf, setTag } from './set-tag.ts';

type Expected = 'NN' | 'VB' | 'VB/JJ';
type Signal = readonly [expected: Expected, source: string];

export function applySignals(tokens: readonly TaggedToken[]): void {
  let signal: Signal | undefined;
  for (const [index, token] of tokens.entries()) {
    const last = tokens[index - 1];
    const given = signalOf(token, last);
    if (given) signal = given;
    else if (signal && token.posReason !== 'preprocessor') signal = follow(signal, token, last, tokens[index + 1]);
  }
}

function signalOf({ pos, normalised, punctuated }: TaggedToken, last: TaggedToken | undefined): Signal | undefined {
  if (!pos) return undefined;
  const { tag, parent, name } = pos;
  if (tag === 'DT' || tag === 'PP') return ['NN', name];
  if (normalised === 'obtain') return ['NN', 'transitive verb'];
  if (tag === 'PRP' || tag === 'MD' || tag === 'INV') return ['VB', name];
  if (parent === 'adverb') return ['VB/JJ', name];
  if (tag === 'INN') return ['NN', name];
  if ((parent === 'adjective' || tag === 'VBG') && !punctuated) return ['NN', name];
  return normalised === 'of' && last?.pos?.tag === 'NNC' ? ['NN', last.pos.name] : undefined;
}

/** Tags the word as expected, or corrects its tag. Gives what is expected of the next one. */
function follow(signal: Signal, token: TaggedToken, last?: TaggedToken, next?: TaggedToken): Signal | undefined {
  let [expected, source]: readonly [Expected | undefined, string] = signal;
  const { pos } = token;
  if (pos && pos.tag !== 'NNCT' && pos.tag !== 'NNCR') {
    if (expected === 'VB/JJ' && pos.parent === 'adjective') {
      token.posReason = 'signal from compound adjective';
      return ['NN', source];
    }
    if (expected === 'NN' && pos.parent === 'verb') {
      if (pos.tag === 'CP') return undefined;
      if (isMadeUpOf(token) && last?.pos?.tag === 'JJ') setTag(last, 'NN', 'misinterpreted adjective before comprising verb');
      else if (isMadeUpOf(token)) source = 'comprising verb';
      else if (token.posReason === 'ed') setTag(token, 'JJ', `${source} signal before ambiguous verb/adjective`);
      else {
        setTag(token, 'NN', `a. signal from ${source}`);
        expected = undefined;
      }
    }
    if (expected === 'NN' && isMadeUpOf(next)) {
      if (token.pos!.parent === 'adjective') token.posReason = `b. signal from ${source}`;
      expected = undefined;
    }
    if (expected === 'NN' && !next && !isMadeUpOf(token) && !/noun|glue/.test(token.pos!.parent)) {
      setTag(token, 'NN', `c. signal from ${source}`);
      expected = undefined;
    }
  }
  if (!expected) return undefined;
  if (!token.pos) {
    if (expected !== 'VB/JJ') setTag(token, expected, `signal from ${source}`);
    return undefined;
  }
  const isMet = (expected === 'VB' && token.pos.parent === 'verb') || (expected === 'NN' && token.pos.parent === 'noun');
  return isMet ? undefined : [expected, source];
}
