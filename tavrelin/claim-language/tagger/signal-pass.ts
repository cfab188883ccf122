/** Lets a word tell what kind of word must follow: a noun after "the", a verb after "can". */
import type { TaggedToken } from '../tagged-token.ts';
import { isMadeUpOf, setTag } from './set-tag.ts';

/** One for the whole sentence, changed from word to word. */
interface Signal {
  expected: 'NN' | 'VB' | 'VB/JJ' | undefined;
  /** The kind of word that gave it. */
  source: string;
}

export function applySignals(tokens: readonly TaggedToken[]): void {
  const signal: Signal = { expected: undefined, source: '' };
  for (let index = 0; index < tokens.length; index++) {
    const token = tokens[index]!;
    const last = tokens[index - 1];
    if (giveSignal(signal, token, last) || !signal.expected || token.posReason === 'preprocessor') continue;
    followSignal(signal, token, last, tokens[index + 1]);
  }
}

function giveSignal(signal: Signal, { pos, normalised, punctuated }: TaggedToken, last: TaggedToken | undefined): boolean {
  if (!pos) return false;
  const { tag, parent, name } = pos;
  let expected: Signal['expected'] = 'NN';
  let source = name;
  if (tag === 'DT' || tag === 'PP') expected = 'NN';
  else if (normalised === 'obtain') source = 'transitive verb';
  else if (tag === 'PRP' || tag === 'MD' || tag === 'INV') expected = 'VB';
  else if (parent === 'adverb') expected = 'VB/JJ';
  else if (tag === 'INN' || ((parent === 'adjective' || tag === 'VBG') && !punctuated)) expected = 'NN';
  else if (normalised === 'of' && last?.pos?.tag === 'NNC') source = last.pos.name;
  else return false;
  signal.expected = expected;
  signal.source = source;
  return true;
}

/** Tags the word as expected, or corrects its tag. */
function followSignal(signal: Signal, token: TaggedToken, last?: TaggedToken, next?: TaggedToken): void {
  const { pos } = token;
  if (pos && pos.tag !== 'NNCT' && pos.tag !== 'NNCR') {
    if (signal.expected === 'VB/JJ' && pos.parent === 'adjective') {
      token.posReason = 'signal from compound adjective';
      signal.expected = 'NN';
      return;
    }
    if (signal.expected === 'NN' && pos.parent === 'verb') {
      if (pos.tag === 'CP') signal.expected = undefined;
      else if (isMadeUpOf(token) && last?.pos?.tag === 'JJ') setTag(last, 'NN', 'misinterpreted adjective before comprising verb');
      else if (isMadeUpOf(token)) signal.source = 'comprising verb';
      else if (token.posReason === 'ed') setTag(token, 'JJ', `${signal.source} signal before ambiguous verb/adjective`);
      else toNoun(signal, token, 'a');
    }
    if (signal.expected === 'NN' && isMadeUpOf(next)) {
      if (token.pos!.parent === 'adjective') token.posReason = `b. signal from ${signal.source}`;
      signal.expected = undefined;
    }
    if (signal.expected === 'NN' && !next && !isMadeUpOf(token) && !/noun|glue/.test(token.pos!.parent)) toNoun(signal, token, 'c');
  }
  if (!token.pos) {
    if (signal.expected !== 'VB/JJ') setTag(token, signal.expected!, `signal from ${signal.source}`);
    signal.expected = undefined;
  } else if ((signal.expected === 'VB' && token.pos.parent === 'verb') || (signal.expected === 'NN' && token.pos.parent === 'noun')) {
    signal.expected = undefined;
  }
}

function toNoun(signal: Signal, token: TaggedToken, rule: 'a' | 'c'): void {
  setTag(token, 'NN', `${rule}. signal from ${signal.source}`);
  signal.expected = undefined;
}
