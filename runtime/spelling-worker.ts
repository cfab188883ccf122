/** A thread of its own that knows the dictionaries: suggestions for one word can take a second. */
import { parentPort } from 'node:worker_threads';
import nspell from 'nspell';
import { technicalWords } from './technical-words.ts';

export interface SpellingQuestion {
  readonly id: number;
  readonly word: string;
  /** Packages with the words of each language. */
  readonly dictionaries: readonly string[];
  readonly wantsSuggestions: boolean;
}
export interface SpellingAnswer {
  readonly id: number;
  /** One of the dictionaries has it. */
  readonly isRight: boolean;
  /** Best first in each language. */
  readonly suggestions: readonly string[];
}

type Checker = ReturnType<typeof nspell>;
/** Made when first needed: each takes 0.2 s and some 30 MB. */
const checkers = new Map<string, Promise<Checker>>();

async function load(dictionary: string): Promise<Checker> {
  const { default: words } = await import(dictionary);
  const checker = nspell(words.aff, words.dic);
  for (const word of technicalWords) checker.add(word);
  return checker;
}

parentPort!.on('message', async ({ id, word, dictionaries, wantsSuggestions }: SpellingQuestion) => {
  const chosen = await Promise.all(
    dictionaries.map((dictionary) => {
      const checker = checkers.get(dictionary) ?? load(dictionary);
      checkers.set(dictionary, checker);
      return checker;
    }),
  );
  const isRight = chosen.some((checker) => checker.correct(word));
  const suggestions = wantsSuggestions ? chosen.flatMap((checker) => checker.suggest(word)) : [];
  parentPort!.postMessage({ id, isRight, suggestions } satisfies SpellingAnswer);
});
