/**
 * Chooses the words of claims that are checked for antecedent basis.
 * Checking every noun would mark a granted patent twice per claim, nearly always wrongly ("the length of the rod", "the same", "a range of").
 */
import { isPluralNoun } from './noun-forms.ts';
import { extractTermCandidates } from './term-candidates.ts';
import { stemWord } from './stem-word.ts';
import { conjugate } from './verb-forms.ts';

/** Words in front of a noun that point at a thing named before, or at one more of its kind that has no other name. */
const pointers =
  /^(?:(?:above|corresponding|current|entire|following|former|latter|other|preceding|present|previous|remaining|respective|resulting|said|same|such|whole) )+(?=\w)/;
/** Nouns that need no introduction. */
const free =
  /^(?:(?:first|second|third|fourth|fifth|next|last)|acts?|air|atmosphere|attempt|basis|case|claims?|combination|course|environment|event|example|extent|fact|(?:general |structural )?formulae?|following|former|ground|group|integer|internet|invention|kind|latter|manner|number|ones?|order|others?|purpose|same|soil|sort|steps?|table|type|use|way)(?: (?:of|consisting) .*)?$/;
/** Every body has them, and every compound: "the radial direction", "the carbon atom to which they are attached". */
const inherent =
  /\b(?:(?:axial|circumferential|horizontal|lateral|longitudinal|radial|thickness|transverse|vertical|width|widthwise) directions?|atoms?|radicals?|substituents?)$/;
const quantities = /^(?:(?:one or more|at least \w+|two or more)(?: of)? |(?:array|bundle|group|pair|plurality|row|series|set|stack) of )/;

interface Mention {
  readonly article: 'a' | 'the' | '';
  /** "the length of". */
  readonly beforeOf: boolean;
}

interface ClaimTerms {
  /** To be checked. */
  readonly terms: readonly string[];
  /** All nouns and noun phrases. Where the document has no tags, each stands for a tag: "lever" is not mentioned in "lever arm". */
  readonly phrases: readonly string[];
}

/** A claim as far as it can be read by itself, which takes most of the time. */
export interface ReadClaim {
  readonly text: string;
  readonly nouns: readonly string[];
}

export const readClaim = (text: string): ReadClaim => ({
  text,
  nouns: extractTermCandidates(
    text
      .replaceAll(' corresponding to ', ' for ') // before it the tagger sees no noun
      .replaceAll(shortNames, '')
      .replaceAll(listLabels, ''),
  ),
});
/** "a standard line (S)", "a device model agent (DMA)" */
const shortNames = /\s\([A-Z][\w-]{0,9}\)/g;
const listLabels = /^\s*\(?(?:[a-z]|[ivx]+)\)\s+/gim;

export function chooseTerms(...input: Parameters<typeof chooseTermsInSteps>): ClaimTerms {
  const steps = chooseTermsInSteps(...input);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

/** For long claims: whoever asks for the next step decides when. */
export function* chooseTermsInSteps(read: readonly ReadClaim[], definedTerms: readonly string[] = []): Generator<undefined, ClaimTerms> {
  const claims = read.map(({ text }) => text);
  const candidates = new Set(
    [...read.flatMap(({ nouns }) => nouns), ...definedTerms].map((term) => term.replace(pointers, '').replace(clause, '')),
  );
  const text = claims.join('\n').toLowerCase();
  const found = new Set<string>();
  for (const candidate of candidates) {
    const phrase = withoutClause(candidate, candidates, text);
    if (phrase && !/ of$/.test(phrase)) found.add(phrase);
    yield;
  }
  const phrases = [...found];
  const mentions = yield* findMentions(claims, phrases);
  const subjects = claims.some((text) => /^An? [^,:]{1,200}\bclaims? \d/.test(text)) ? read.map(({ nouns }) => nouns[0]) : [];
  // "the processors" and "each gear" need no more than "one or more processors" and "a plurality of gears"
  const counted = new Set(phrases.filter((phrase) => quantities.test(phrase)).map((phrase) => stemWord(phrase.replace(quantities, ''))));
  const known = new Set(phrases.map((phrase) => stemWord(phrase.toLowerCase())));
  const isJoined = (term: string): boolean => namesIn(term).length > 0 && namesIn(term).every((name) => known.has(name));
  const isOwn = (term: string): boolean =>
    !/[^\w\s'’-]/.test(term) && // "(C1-C6)-alkyl"
    !free.test(term) &&
    !inherent.test(term) &&
    !counted.has(stemWord(term)) &&
    !subjects.includes(term) &&
    !isJoined(term) &&
    !pointsBack(term.toLowerCase(), text);
  const terms = phrases.filter((term) => isOwn(term) && isIntroduced(term, mentions.get(term) ?? []));
  return { terms, phrases };
}

/** As stems: "first gear" and "second gear" of "first and second gears". */
export function namesIn(phrase: string): string[] {
  const [, adjectives, noun] = /^([\w-]+(?:, [\w-]+)*,? (?:and|or) [\w-]+) (.+)$/.exec(phrase.toLowerCase()) ?? [];
  return adjectives?.split(/,? (?:and|or) |, /).map((adjective) => stemWord(`${adjective} ${noun}`)) ?? [];
}

/** "The received signal" is the signal that was received, unless there is "a received signal". */
function pointsBack(phrase: string, text: string): boolean {
  const [, participle, rest] = /^(\w+ed) (.+)$/.exec(phrase) ?? [];
  if (!rest || new RegExp(`\\ban? ${literal(phrase)}(?!\\w)`).test(text)) return false;
  return new RegExp(`(?<!\\w|\\b${participle} )${literal(rest)}(?!\\w)`).test(text);
}

const literal = (text: string): string => text.replace(/[^\w\s]/g, '\\$&');

/** "support" of "the support holds at least one card", "fluid" of "the fluid leaving first chambers". */
const clause = / (?:causes?|selected|there|thereby|then|thus)\b.*$| (?:and|or)$| \w+(?:ing|s) (?:at least|first|one|second|third|two)\b.*$/;

/**
 * "lever" of "the lever pulls a cable", "memory" of "a memory storing instructions", "manager" of "the manager loads services" and
 * "rules" of "presenting rules"; but "the light emitting elements" are a name.
 */
function withoutClause(phrase: string, phrases: ReadonlySet<string>, text: string): string {
  const [, start, last = ''] = /^(.+) ([a-z]+)$/.exec(phrase) ?? [];
  if (!start) return phrase;
  const asWritten = literal(phrase.toLowerCase());
  const hasArticle = () => new RegExp(`\\b(?:an?|the|said|each) ${asWritten}`).test(text);
  const hasObject = () => new RegExp(`${asWritten} (?:an?|the|said|each|one|at least)\\b`).test(text);

  const [, verb, object = ''] = /^([a-z]+) (.+)$/.exec(phrase) ?? [];
  if (phrases.has(object) && isVerb(verb!) && !hasArticle()) return object;
  const [, subject, middle] = /^(.+?) ([a-z]+[^su]s) .+$/.exec(phrase) ?? [];
  if (subject && phrases.has(subject) && isVerb(middle!)) return subject;

  const { gerund, present, infinitive } = conjugate(last);
  if (last === present && !/[su]s$/.test(last) && (phrases.has(start) || hasObject())) return start;
  if (last === gerund && hasObject()) return start;
  if (last === infinitive && isPluralNoun(start.split(' ').at(-1)!) && hasObject()) return start;
  const [, noun] = /^(.+?) [a-z]+ing .+$/.exec(phrase) ?? [];
  return noun && !/ of$/.test(noun) && phrases.has(noun) && !new RegExp(`\\b(?:the|said) ${asWritten}`).test(text) ? noun : phrase;
}

/** "presenting", "loads" */
function isVerb(word: string): boolean {
  const { gerund, present } = conjugate(word);
  return (word === gerund && word.endsWith('ing')) || (word === present && word.endsWith('s'));
}

function* findMentions(texts: readonly string[], phrases: readonly string[]): Generator<undefined, ReadonlyMap<string, Mention[]>> {
  const found = new Map<string, Mention[]>(phrases.map((phrase) => [phrase, []]));
  const longestFirst = [...phrases].sort((one, other) => other.length - one.length).map(literal);
  if (!longestFirst.length) return found;
  const pattern = new RegExp(`(?<!\\w)(?:${longestFirst.join('|')})(?!\\w)`, 'gi');
  for (const text of texts) {
    yield;
    for (const { 0: match, index } of text.matchAll(pattern)) {
      const article = /\b(an?|the|said)(?: \w+ed)? $/i.exec(text.slice(Math.max(0, index - 40), index))?.[1]?.toLowerCase();
      const beforeOf = /^ (?:and \w+ )?(?:of|between)\b/.test(text.slice(index + match.length, index + match.length + 40));
      const list = found.get(match) ?? found.get(match.toLowerCase()) ?? found.get(match[0]!.toLowerCase() + match.slice(1));
      list?.push({ article: !article ? '' : article.startsWith('a') ? 'a' : 'the', beforeOf });
    }
  }
  return found;
}

function isIntroduced(term: string, mentions: readonly Mention[]): boolean {
  const first = mentions.filter(({ article }) => article === 'a');
  const later = mentions.filter(({ article }) => article === 'the');
  if (first.length) return !first.every(({ beforeOf }) => beforeOf); // "a part of", "a range of"
  if (!later.length || later.every(({ beforeOf }) => beforeOf)) return false; // "the length of the rod"
  if (/ of /.test(term)) return quantities.test(term); // "the number of bits"
  // "water", "receiving" are never introduced; "levers" and "one or more levers" are
  return later.length === mentions.length || isPluralNoun(term) || quantities.test(term);
}
