/** Adds and removes words of the spell checker's own dictionary, many at a time. */
import type { SpellChecker } from '../../runtime/desktop.ts';
import { reportError } from '../crash-reports.ts';

type Dictionary = Pick<SpellChecker, 'addWord' | 'removeWord'>;

export async function addWordList(dictionary: Dictionary, words: readonly string[]): Promise<{ added: string[]; failed: string[] }> {
  const wanted = new Set(words.map((word) => word.trim()).filter((word) => word && !/^\d+(\.\d+)?$/.test(word)));
  const [added, failed] = await sortBy([...wanted], (word) => dictionary.addWord(word));
  if (failed.length) reportError(new Error('Failed to add words to dictionary'));
  return { added, failed };
}

/** The words are taken as they are, so that an odd one can be removed too. */
export async function removeWordList(dictionary: Dictionary, words: readonly string[]): Promise<{ removed: string[]; failed: string[] }> {
  const [removed, failed] = await sortBy(words, (word) => dictionary.removeWord(word));
  if (failed.length) reportError(new Error('Failed to remove words from dictionary'));
  return { removed, failed };
}

async function sortBy(words: readonly string[], accept: (word: string) => Promise<boolean>): Promise<[string[], string[]]> {
  const sorted: [string[], string[]] = [[], []];
  for (const word of words) sorted[(await accept(word).catch(() => false)) ? 0 : 1].push(word);
  return sorted;
}
