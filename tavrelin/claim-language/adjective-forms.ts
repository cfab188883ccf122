/** Adverbs, comparatives and superlatives of adjectives, from which the tagger's lexicon is filled. */
import { comparedRegularly, withoutAdverb } from './words/adjectives.ts';

type Rules = readonly (readonly [pattern: RegExp, ending: string])[];

const fixedAdverbs: Readonly<Record<string, string>> = {
  idle: 'idly',
  public: 'publicly',
  vague: 'vaguely',
  day: 'daily',
  icy: 'icily',
  single: 'singly',
  female: 'womanly',
  male: 'manly',
  simple: 'simply',
  whole: 'wholly',
  special: 'especially',
  bad: 'badly',
};
const alsoAdverbs = new Set('fast straight wrong hard late early well best latter'.split(' '));
const adverbRules: Rules = [
  [/al$/, 'ally'],
  [/ly$/, 'ly'],
  [/(?<=...)y$/, 'ily'],
  [/que$/, 'quely'],
  [/ue$/, 'uly'],
  [/ic$/, 'ically'],
  [/ble$/, 'bly'],
  [/l$/, 'ly'],
  [/$/, 'ly'],
];

export function toAdverb(adjective: string): string | null {
  if (withoutAdverb.has(adjective)) return null;
  if (alsoAdverbs.has(adjective)) return adjective;
  const fixed = fixedAdverbs[adjective];
  if (fixed) return fixed;
  return adjective.length <= 3 || /(?:airs|ll|ee.|ile)$/.test(adjective) ? null : byRule(adjective, adverbRules)!;
}

const endingRules = (ending: 'er' | 'est'): Rules => [
  [/y$/, `i${ending}`],
  [/(?<=[aeiou])t$/, `tt${ending}`],
  [/(?<=[aeou])de$/, `d${ending}`],
  [/nge$/, `ng${ending}`],
];
const comparativeRules = endingRules('er');
const superlativeRules = endingRules('est');
const notCompared = new Set('overweight main nearby asleep weekly secret certain'.split(' '));
const fixedComparatives: Readonly<Record<string, string>> = {
  grey: 'greyer',
  gray: 'grayer',
  good: 'better',
  well: 'better',
  bad: 'worse',
};
const fixedSuperlatives: Readonly<Record<string, string>> = {
  nice: 'nicest',
  late: 'latest',
  hard: 'hardest',
  inner: 'innermost',
  outer: 'outermost',
  far: 'furthest',
  worse: 'worst',
  bad: 'worst',
  good: 'best',
};

/** Most adjectives are compared with "more ". */
export function toComparative(adjective: string): string | null {
  if (notCompared.has(adjective)) return null;
  if (comparedRegularly.has(adjective)) return withEnding(adjective, 'er');
  const fixed = fixedComparatives[adjective];
  if (fixed) return fixed;
  if (/(?:ary|ous)$/.test(adjective)) return `more ${adjective}`;
  return (
    byRule(adjective, comparativeRules) ??
    (/(?:ght|nge|ough|ain|uel|all|ull|ow|old|oud|e[ae]p)$/.test(adjective) ? `${adjective}er` : `more ${adjective}`)
  );
}

export function toSuperlative(adjective: string): string {
  if (comparedRegularly.has(adjective)) return withEnding(adjective, 'est');
  const fixed = fixedSuperlatives[adjective];
  if (fixed) return fixed;
  if (/^(?:overweight|ready)$|ary$/.test(adjective)) return `most ${adjective}`;
  return (
    byRule(adjective, superlativeRules) ??
    (/(?:ght|nge|ough|ain|uel|all|ull|ow|oud|...p)$/.test(adjective) ? withEnding(adjective, 'est') : `most ${adjective}`)
  );
}

const withEnding = (adjective: string, ending: string): string => adjective + (adjective.endsWith('e') ? ending.slice(1) : ending);

function byRule(adjective: string, rules: Rules): string | undefined {
  const rule = rules.find(([pattern]) => pattern.test(adjective));
  return rule && adjective.replace(...rule);
}
