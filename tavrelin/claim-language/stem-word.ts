/** Stems for matching: singular and plural, "lights" and "lighting" have the same. Case is folded, but for acronyms. */
import { stemmer } from 'stemmer';
import { acronymCandidate } from './acronyms.ts';

const irregular = new Map(
  Object.entries({
    apparatuses: 'apparatus',
    identification: 'identify',
    people: 'person',
    has: 'have',
    had: 'have',
    these: 'this',
    those: 'this',
    them: 'this',
  }),
);
/** No word is longer, and the stemmer's patterns are slow on endless letters. */
const LONGEST_WORD = 100;
const stems = new Map<string, string>([['', '']]);

/** A phrase gives the stems of its words, one blank apart. */
export function stemWord(text: string): string {
  let stem = stems.get(text);
  if (stem === undefined) stems.set(text, (stem = findStem(text.replace(/\(s\)$/, ''))));
  return stem;
}

function findStem(text: string): string {
  if (/\W/.test(text)) return text.split(/\W+/).filter(Boolean).map(stemWord).join(' ');
  if (text === 'one' || text.length > LONGEST_WORD || acronymCandidate.test(text)) return text;
  return stemmer(irregular.get(text) ?? text);
}
