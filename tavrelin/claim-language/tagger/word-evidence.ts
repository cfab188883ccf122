/** What a word tells of its part of speech without its neighbours. Remembered, since texts repeat their words. */
import { findTag } from '../lexicon.ts';
import type { PosTagKey } from '../pos-tags.ts';
import { isCapitalised, isPunctuated } from '../tagged-token.ts';
import { isKnownVerb } from '../verb-forms.ts';
import { suffixRules } from '../words/suffix-rules.ts';
import { suffixTags } from '../words/suffix-tags.ts';

export interface WordForm {
  /** One string for all places of the word. */
  readonly text: string;
  readonly normalised: string;
  readonly capitalised: true | undefined;
  readonly punctuated: true | undefined;
}

export type Evidence = readonly [tag: PosTagKey, reason: string];

/** A longer word is none, and some endings are slow to find in it. */
const LONGEST_WORD = 100;
const MOST_REMEMBERED = 100_000;

/** Lower case, without outer punctuation; empty when neither letter nor digit is left. */
export function normaliseWord(word: string): string {
  const text = word.toLowerCase().replace(/[,.!:;?()]/, '');
  let start = 0;
  let end = text.length;
  while (start < end && !/\w/.test(text[start]!)) start++;
  while (start < end && !/\w/.test(text[end - 1]!)) end--;
  return /[a-z\d]/.test(text) ? text.slice(start, end).replaceAll('’', "'") : '';
}

export const formOf = remember((text: string): WordForm => ({
  text,
  normalised: normaliseWord(text),
  capitalised: isCapitalised(text),
  punctuated: isPunctuated(text),
}));

export const evidenceFor = remember((normalised: string): Evidence | null => {
  const known = findTag(normalised);
  if (known) return [known, 'lexicon'];
  if (/\w-\w+-\w/.test(normalised)) return ['JJ', 'hyphenated compound adjective'];
  if (!normalised) return ['UH', 'wordless_string'];
  if (normalised.length > LONGEST_WORD) return null;
  const ending = normalised.length > 4 && suffixTags.get(normalised.slice(-4));
  if (ending) return [ending, 'wordnet suffix'];
  const rule = suffixRules.find(([pattern]) => pattern.test(normalised));
  if (rule) return [rule[1], 'regex suffix'];
  if (/\w\wing\b/.test(normalised) && isKnownVerb(normalised)) return ['VBG', 'gerund stem in verb filter'];
  return parseFloat(normalised) ? ['CD', 'parsefloat'] : null;
});

function remember<Result>(find: (word: string) => Result): (word: string) => Result {
  const known = new Map<string, Result>();
  return (word) => {
    let result = known.get(word);
    if (result === undefined) {
      if (known.size >= MOST_REMEMBERED) known.clear();
      known.set(word, (result = find(word)));
    }
    return result;
  };
}
