/** Singular and plural of nouns and noun phrases ("method of manufacture"). */
import type { NounForms } from './tagged-token.ts';
import { pluralRules, singularRules, type NounRule } from './words/noun-rules.ts';
import { irregularPlurals, uncountableNouns } from './words/nouns.ts';

/** A word that is plural already stays as it is. */
export const pluralize = (noun: string): string => nounForms(noun).plural;

/** A word that is singular already stays as it is. */
export const singularize = (noun: string): string => nounForms(noun).singular;

export function nounForms(word: string): NounForms {
  return isPluralNoun(word) ? { singular: toSingular(word), plural: word } : { singular: word, plural: toPlural(word) };
}

export function isPluralNoun(word: string): boolean {
  const lower = word.toLowerCase();
  const known = isPlural.get(lower) ?? (headOfPhrase.test(word) ? undefined : isPlural.get(lastWordOf(lower)));
  return known ?? ((/(?:s|ae|i)$/.test(word) || headOfPhrase.test(word)) && toSingular(word) !== word);
}

/** A word that stands in several rows is what the first says. */
const isPlural = new Map<string, boolean>();
const plurals = new Map<string, string>();
const singulars = new Map<string, string>();
for (const [singular, plural] of irregularPlurals) {
  for (const [word, answer] of [
    [plural, true],
    [singular, false],
  ] as const)
    if (!isPlural.has(word)) isPlural.set(word, answer);
  if (!plurals.has(singular)) plurals.set(singular, plural);
  if (!singulars.has(plural)) singulars.set(plural, singular);
}

const toPlural = (word: string): string => inflect(word, plurals, pluralRules);
const toSingular = (word: string): string => inflect(word, singulars, singularRules);

/** In "method of manufacture" only the first noun changes. */
const headOfPhrase = /(?<![a-z])[a-z]+(?= (?:of|in|by|for) [a-z])/;

/** "first leaf": "first leaves" */
const lastWordOf = (phrase: string): string => phrase.slice(phrase.lastIndexOf(' ') + 1);

function inflect(word: string, irregular: ReadonlyMap<string, string>, rules: readonly NounRule[]): string {
  const lower = word.toLowerCase();
  if (uncountableNouns.has(lower)) return word;
  const other = irregular.get(lower);
  if (other) return word === lower ? other : other[0]!.toUpperCase() + other.slice(1);
  if (headOfPhrase.test(word)) return word.replace(headOfPhrase, (head) => inflect(head, irregular, rules));
  const last = lastWordOf(word);
  if (last !== word && irregular.has(last.toLowerCase())) return word.slice(0, -last.length) + inflect(last, irregular, rules);
  const rule = rules.find(([pattern]) => pattern.test(word));
  return rule ? word.replace(...rule) : word;
}
