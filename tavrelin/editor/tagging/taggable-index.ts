/** Finds the objects whose names a typed text can mean, so that a key costs the same with ten names as with thousands. */
import { createCache, getValue, isConst } from '@glimmer/tracking/primitives/cache';
import { WORDS, type Taggable } from '../taggable.ts';

interface Index {
  /** By the first one and two letters of each word, also of the alternatives. */
  readonly byBeginning: ReadonlyMap<string, readonly Taggable[]>;
  readonly byLastWord: ReadonlyMap<string, readonly Taggable[]>;
}

/** Lists keep their identity while they hold the same objects; the names may change. */
const indexes = new WeakMap<readonly Taggable[], ReturnType<typeof createCache<Index>>>();

/** Those of which a word may begin with the last typed word; behind a blank, those that may go on from it. */
export function taggablesBeginningLike(taggables: readonly Taggable[], typed: string): readonly Taggable[] {
  const word = withoutSigns(typed.trimEnd().toLowerCase().split(/\s/).at(-1)!);
  return word ? (indexOf(taggables).byBeginning.get(word.slice(0, 2)) ?? []) : taggables;
}

/** Those that may end where the text ends. */
export function taggablesEndingLike(taggables: readonly Taggable[], text: string): readonly Taggable[] {
  return indexOf(taggables).byLastWord.get(lastWordOf(text)) ?? [];
}

function indexOf(taggables: readonly Taggable[]): Index {
  let index = indexes.get(taggables);
  if (!index) indexes.set(taggables, (index = createCache(() => makeIndex(taggables))));
  const made = getValue(index)!;
  return isConst(index) ? makeIndex(taggables) : made; // names that do not announce their changes
}

function makeIndex(taggables: readonly Taggable[]): Index {
  const byBeginning = new Map<string, Taggable[]>();
  const byLastWord = new Map<string, Taggable[]>();
  const add = (map: Map<string, Taggable[]>, key: string, taggable: Taggable) => {
    const known = map.get(key);
    if (!known) map.set(key, [taggable]);
    else if (known.at(-1) !== taggable) known.push(taggable);
  };
  for (const taggable of taggables) {
    const { matchingText, matchingAlternatives = [] } = taggable;
    add(byLastWord, lastWordOf(matchingText), taggable);
    for (const text of [matchingText, ...matchingAlternatives.map((alternative) => alternative.text)])
      for (const word of text.toLowerCase().split(/\s/).map(withoutSigns))
        for (const length of [1, 2]) if (word.length >= length) add(byBeginning, word.slice(0, length), taggable);
  }
  return { byBeginning, byLastWord };
}

const withoutSigns = (word: string): string => word.replace(/^[^\p{L}\p{N}_]+/u, '');
const lastWordOf = (text: string): string => text.toLowerCase().match(WORDS)?.at(-1) ?? '';
