/*
 * Pins down how single words are conjugated, stemmed, put in the plural, given an article and
 * looked up in the lexicon. Most tests are tables whose rows pair an input with the exact expected
 * text, and Vitest runs each row as a test of its own. The cases mix regular words with
 * exceptions, so a changed rule shows up in words it was not meant for. One test counts the
 * entries of the word lists and has to be changed along with them. The tests share no state and
 * can run in any order.
 */
import { expect, test } from 'vitest';
import { articleFor } from './article-for.ts';
import { pluralize, singularize } from './noun-forms.ts';
import { lookupLexicon } from './lexicon.ts';
import { conjugate, isKnownVerb, stemVerb, verbFormName } from './verb-forms.ts';
import { adjectives, comparedRegularly, withoutAdverb } from './words/adjectives.ts';
import { tenseEndings } from './words/conjugation-rules.ts';
import { irregularVerbs } from './words/irregular-verbs.ts';
import { uncountableNouns } from './words/nouns.ts';
import { suffixRules } from './words/suffix-rules.ts';
import { suffixTags } from './words/suffix-tags.ts';

// The order of the forms counts as well as their spelling, because VerbAnalysis takes the first
// form equal to the word. It differs between verbs: "comprise" has its gerund before its present,
// "include" after it. The empty verb must not throw; it yields the bare endings.
test.each([
  ['comprise', 'infinitive comprise, gerund comprising, present comprises, past comprised, future will comprise, participle comprising'],
  ['include', 'infinitive include, present includes, past included, gerund including, future will include, participle including'],
  ['have', 'infinitive have, gerund having, present has, past had, future will have, participle had'],
  ['', 'infinitive , gerund ing, present s, past ed, future will , participle ing'],
])('the forms of "%s" in their order', (verb, forms) => {
  // Joining names and forms into one text makes the order of the keys part of the comparison;
  // toEqual on the objects would ignore it.
  expect(
    Object.entries(conjugate(verb))
      .map((form) => form.join(' '))
      .join(', '),
  ).toBe(forms);
});

// The input may be any form, and the rules for that form lead to the others. "stopped" fits the
// past rule for "pped": three letters off gives "stop", two off and "ing" gives "stopping". The
// plain "stop" fits the infinitive rule for a vowel and "p", whose past adds nothing, hence the
// past "stop" in its row.
test.each([
  // infinitive, present, past, gerund
  ['comprising', 'comprise comprises comprised comprising'],
  ['comprises', 'comprise comprises comprised comprising'],
  ['means', 'mean means meant meaning'],
  ['stop', 'stop stops stop stopping'],
  ['stopped', 'stop stops stopped stopping'],
  ['create', 'create creates created creating'],
  ['verify', 'verify verifies verified verifying'],
  ['handle', 'handle handles handled handling'],
  ['refer', 'refer refers referred referring'],
  ['become', 'become becomes became becoming'],
  ['receiving', 'receive receives received receiving'],
  ['carrying', 'carry carries carried carrying'],
  ['storing', 'store stores stored storing'],
  ['coupled', 'couple couples coupled coupling'],
  ['settled', 'settle settles settled settling'],
  ['echoed', 'echo echos echoed echoing'],
  ['grows', 'grow grows grew growing'],
  ['detects', 'detect detects detected detecting'],
  ['washed', 'wash washes washed washing'],
  ['grant', 'grant grants granted granting'],
  ['prevent', 'prevent prevents prevented preventing'],
  ['applies', 'apply applies applied applying'],
  ['pushing', 'push pushes pushed pushing'],
  ['opens', 'open opens open opening'],
  ['grounding', 'ground grounds grounded grounding'],
])('%s belongs to %s', (verb, forms) => {
  // The participle and the future are left out of this table; the test above covers them.
  const { infinitive, present, past, gerund } = conjugate(verb);
  expect([infinitive, present, past, gerund].join(' ')).toBe(forms);
});

// An ending is not enough: "ceiling" ends in "ing" but has no verb behind it. Case counts too, so
// "Receive" is not known.
test('verbs are known by their base form, their present and their form in "ing"', () => {
  const words = ['receive', 'receives', 'receiving', 'stopping', 'tying', 'seeing', 'ceiling', 'Receive'];
  expect(words.filter(isKnownVerb)).toEqual(['receive', 'receives', 'receiving', 'stopping', 'tying', 'seeing']);
  // Only the exact lower-case name of a form is accepted; anything else, undefined included,
  // becomes null.
  expect(['gerund', 'Gerund', undefined].map(verbFormName)).toEqual(['gerund', null, null]);
});

// The rows undo what "ing" did to the stem: a dropped "e" ("coding"), a doubled letter
// ("putting"), an added "k" ("panicking"), "ie" turned to "y" ("untying"). Capitals are lowered
// and a hyphenated prefix stays. Null means that no verb was found or that the word has no "ing".
// The last row is 100,000 characters of repeated "re", which must still come back as null.
test.each([
  ['coding', 'code'],
  ['putting', 'put'],
  ['Running', 'run'],
  ['storing', 'store'],
  ['panicking', 'panic'],
  ['untying', 'untie'],
  ['pre-heating', 'pre-heat'],
  ['re-sampling', 're-sample'],
  ['ceiling', null],
  ['receive', null],
  ['re'.repeat(50_000), null],
])('"%.20s" comes from %s', (word, stem) => {
  expect(stemVerb(word)).toBe(stem);
});

// Commas part the pairs and a space parts singular from plural, so a phrase has to be written with
// hyphens here. The trim takes off the line breaks and indents between pairs.
test.each(
  `device devices, matrix matrices, method-of-manufacture methods-of-manufacture, Child Children, sheep sheep, knife knives, half halves,
   movie movies, battery batteries, radius radii, analysis analyses, human humans,
   valve valves, drive drives, groove grooves, sleeve sleeves, lens lenses, axis axes, bus buses, apparatus apparatuses, status statuses,
   case cases, pulse pulses, size sizes, cache caches, clause clauses, switch switches, box boxes, bias biases, CPU CPUs, API APIs, tie ties,
   alias aliases, antenna antennae, hydrolysis hydrolyses, means means, time time, person people, mother-in-law mothers-in-law`
    .split(',')
    .map((pair) => pair.trim().split(' ')),
)('%s, %s', (singular, plural) => {
  // Only words with "-of-" get their spaces back: "method-of-manufacture" is tested as "method of
  // manufacture", while "mother-in-law" keeps its hyphens.
  const [one, many] = [singular, plural!].map((word) => (word.includes('-of-') ? word.replaceAll('-', ' ') : word)) as [string, string];
  expect([pluralize(one), singularize(many)]).toEqual([many, one]);
  // Both functions must leave a word alone that already has the wanted number: "devices" stays
  // "devices", and "lens" keeps its "s" although it looks like a plural.
  expect([pluralize(many), singularize(one)]).toEqual([many, one]);
});

// Only the last word changes, and the rest keeps its spelling: "Radial axis" becomes "Radial axes"
// with its capital.
test('the last word of a phrase has the plural that it has alone', () => {
  const [one, many] = [
    ['second leaf', 'front tooth', 'Radial axis'],
    ['second leaves', 'front teeth', 'Radial axes'],
  ];
  // Each function gets both lists, so the two equal halves of the result also show that a second
  // call changes nothing. As map passes the index too, a second parameter of pluralize or
  // singularize would receive it.
  expect([one, many].map((words) => words.map(pluralize))).toEqual([many, many]);
  expect([one, many].map((words) => words.map(singularize))).toEqual([one, one]);
});

test('plurals without an "s"', () => {
  expect(['medium', 'formula', 'woman', 'sheep'].map(pluralize)).toEqual(['media', 'formulae', 'women', 'sheep']);
});

// Spelling misleads here, so the lists hold close neighbours on both sides: "hour" against "user",
// "LED" against "LAN", "11" against "110".
test('the article follows the sound', () => {
  const an = 'apparatus hour honest unidentified eight onerous LED LEDs X-ray x-ray MRI 8-bit 11 18 RF AC Upper IC';
  // "unidirectional" belongs here and "unidentified" above, though both begin with "unid". The
  // longer beginning "unidir" has to outweigh the shorter one, as "110" has to outweigh "11".
  const a = 'device unit European one-way user useful universal unidirectional Newton Use USB UV LAN RAM laser 110 12 Unit';
  // Collects the words with the wrong article and expects none, so a failure names them all at
  // once.
  expect(an.split(' ').filter((word) => articleFor(word) === 'a')).toEqual([]);
  // A missing or empty word must get "a" too, without throwing.
  expect([undefined, '', ...a.split(' ')].filter((word) => articleFor(word) === 'an')).toEqual([]);
});

// Guards against words lost in editing the long texts. Whoever adds or removes an entry has to
// change its number here.
test('the word lists are whole', () => {
  const lists = { adjectives, irregularVerbs, tenseEndings, suffixRules };
  const sets = { comparedRegularly, withoutAdverb, uncountableNouns, suffixTags };
  // The numbers follow the order of the keys in lists and then in sets. The sets count distinct
  // words, so a word entered twice does not show, while in the arrays each repetition counts.
  // tenseEndings has 81 entries because each ending counts, not each line.
  expect([...Object.values(lists).map(({ length }) => length), ...Object.values(sets).map(({ size }) => size)]).toEqual([
    805, 123, 81, 72, 192, 42, 166, 925,
  ]);
});

// Undefined means that the lexicon must not know the word. "unspecific" is a JJ though the
// adjectives list has only "specific", but the doubled prefix of "rerespecific" is not accepted.
// Phrases such as "at least one of" are looked up whole.
test.each([
  ['MD', 'will'],
  ['CP', 'will be'],
  ['VBC', 'has'],
  ['VBC', 'comprising'],
  ['VBCF', 'further comprising'],
  ['JJC', 'at least one of'],
  ['INN', 'wherein'],
  ['RB', 'laterally'],
  ['JJR', 'thicker'],
  ['JJS', 'thickest'],
  ['JJ', 'unspecific'],
  ['JJ', 'semi-circular'],
  [undefined, 'rerespecific'],
  [undefined, 'device'],
])('the lexicon has the tag %s for "%s"', (tag, word) => {
  // The optional chaining turns a missing entry into undefined, which is what the last two rows
  // expect.
  expect(lookupLexicon(word)?.tag).toBe(tag);
});
