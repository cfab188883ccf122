/** Joins tagged words into noun phrases, phrasal verbs and a few fixed runs. */
import { posTag, posTagKeys, type PosTag, type PosTagName } from '../pos-tags.ts';
import { joinTokens, type TaggedToken } from '../tagged-token.ts';
import { isMadeUpOf } from './set-tag.ts';

/** What ends a noun phrase, by the names of the tags. */
const closingTags = new Set<PosTagName>(
  posTagKeys
    .map(posTag)
    .filter(({ name }) => /verb|gerund|preposition|determiner|conjunction|interjection/.test(name))
    .map(({ tag }) => tag),
);
const phraseTags = new Set<PosTagName>(['NNPH', 'NNCT', 'NNCR']);
const openers = new Set(['the', 'said', 'a', 'an', 'one or more', 'at least one']);
const startsWithDigit = (token: TaggedToken): boolean => /^\d/.test(token.text);
const isNominal = ({ pos }: Pick<TaggedToken, 'pos'>): boolean => pos!.parent === 'adjective' || pos!.parent === 'noun';
const isVerbal = ({ pos }: Pick<TaggedToken, 'pos'>): boolean => pos!.parent === 'verb' || pos!.parent === 'adverb';

/** The words joined so far. They become one token only when the run ends, or long runs would be copied over and over. */
interface Run {
  parts: TaggedToken[];
  pos: PosTag;
  capitalised: boolean;
  punctuated: boolean;
  /** Holds a form of "correspond". */
  corresponds: boolean;
}

export function combinePhrases(tokens: readonly TaggedToken[]): TaggedToken[] {
  const output: TaggedToken[] = [];
  const run: Run = { parts: [], pos: posTag('Unknown'), capitalised: false, punctuated: false, corresponds: false };
  for (let at = 0; at < tokens.length; at++) {
    startRun(run, tokens[at]!);
    for (let words = absorb(run, tokens, at); words; words = absorb(run, tokens, at)) at += words;
    if (run.parts.length === 1) output.push(run.parts[0]!);
    else for (const token of finish(run)) output.push(token);
  }
  return output;
}

function startRun(run: Run, token: TaggedToken): void {
  if (run.parts.length === 1) run.parts[0] = token;
  else run.parts = [token];
  run.pos = token.pos!;
  run.capitalised = !!token.capitalised;
  run.punctuated = !!token.punctuated;
  run.corresponds = hasCorrespond(token);
}

const hasCorrespond = ({ normalised }: TaggedToken): boolean => normalised.includes('correspond') && /\bcorrespond/.test(normalised);

function add(run: Run, token: TaggedToken): void {
  run.parts.push(token);
  run.capitalised ||= !!token.capitalised;
  run.punctuated ||= !!token.punctuated;
  run.corresponds ||= hasCorrespond(token);
}

/** Joins the words after the run's last one, at `at`, as far as they belong to it. Gives their number. */
function absorb(run: Run, tokens: readonly TaggedToken[], at: number): number {
  const next = tokens[at + 1];
  const afterNext = tokens[at + 2];
  if (!next) return 0;
  const { tag } = run.pos;
  const word = run.parts.length === 1 ? run.parts[0]!.normalised : '';

  if (tag === 'NNPH' && !closesPhrase(run, next, afterNext)) {
    add(run, next);
  } else if (opensPhrase(run, word, next)) {
    startPhrase(run, 'NNPH', next);
  } else if (
    isNominal(next) &&
    !startsWithDigit(next) &&
    next.pos!.tag === tag &&
    !run.punctuated &&
    run.capitalised === !!next.capitalised
  ) {
    add(run, next);
  } else if (run.corresponds && next.normalised === 'to') {
    add(run, next);
    run.pos = next.pos!;
  } else if (isVerbal(run) && isVerbal(next) && tag !== 'VBC' && tag !== 'VBCF' && !run.punctuated) {
    if (tag === 'VBPH') add(run, next);
    else startPhrase(run, 'VBPH', next);
  } else if ((word === 'will' && next.pos!.parent === 'verb') || joinsNumbers(run, next, afterNext)) {
    add(run, next);
  } else if (run.capitalised && next.normalised === 'of' && joinsNames(at, afterNext, tokens[at + 3])) {
    add(run, next);
    add(run, afterNext!);
    return 2;
  } else {
    return 0;
  }
  return 1;
}

function startPhrase(run: Run, tag: 'NNPH' | 'VBPH', next: TaggedToken): void {
  if (run.parts.length > 1) run.parts = finish(run);
  run.pos = posTag(tag);
  add(run, next);
}

function opensPhrase({ pos, parts, punctuated }: Run, word: string, next: TaggedToken): boolean {
  if (phraseTags.has(pos.tag) || phraseTags.has(next.pos!.tag) || startsWithDigit(parts[0]!)) return false;
  if (openers.has(word)) return true;
  if (pos.tag === 'JJC' && !/at least \w+ of/.test(parts[0]!.normalised)) return true;
  return isNominal({ pos }) && !punctuated && isNominal(next) && !startsWithDigit(next);
}

function closesPhrase({ parts, punctuated }: Run, next: TaggedToken, afterNext: TaggedToken | undefined): boolean {
  const last = parts.at(-1)!;
  const endsInNoun = last.pos!.parent === 'noun';
  const { tag, parent, name } = next.pos!;
  if (isMadeUpOf(next) || tag === 'NNCT' || tag === 'NNCR' || startsWithDigit(next)) return true;
  if ((punctuated && endsInNoun) || /[;:.]$/.test(last.text)) return true;
  if (!closingTags.has(tag)) return false;
  const goesOn =
    (tag === 'DT' && /\bof$/.test(last.normalised)) ||
    (parent === 'verb' && tag !== 'CP' && afterNext?.normalised === 'of') || // but "the spring is of steel"
    (!!afterNext && /\b(?:and|or)\b/.test(next.normalised) && !endsInNoun) ||
    (name.includes('gerund') && !endsInNoun) ||
    (parent === 'adverb' && afterNext?.pos!.parent === 'adjective');
  return !goesOn;
}

/** "Twenty and five". */
const joinsNumbers = ({ pos, parts }: Run, next: TaggedToken, afterNext?: TaggedToken): boolean =>
  pos.tag === 'CD' &&
  next.normalised === 'and' &&
  afterNext?.pos!.tag === 'CD' &&
  !/^\d/.test(parts[0]!.normalised) &&
  !/^\d/.test(afterNext.normalised);

/** "Bank of England", "Chamber of the Commons". */
const joinsNames = (at: number, afterNext?: TaggedToken, third?: TaggedToken): boolean =>
  (at > 0 && !!afterNext?.capitalised) || (afterNext?.pos!.tag === 'DT' && !!third?.capitalised);

/** A noun phrase without a noun falls apart again, and an adjective at its end stands alone. */
function finish({ parts, pos }: Run): TaggedToken[] {
  if (pos.tag === 'VBPH') return [joinTokens(parts, withLists(pos, parts))];
  if (pos.tag !== 'NNPH') return [joinTokens(parts, { ...pos })];
  const isNoun = parts.map((part) => part.pos!.parent === 'noun');
  if (!isNoun.includes(true)) return parts;
  if (!isNoun.at(-2) || parts.at(-1)!.pos!.parent !== 'adjective') return [joinTokens(parts, withLists(pos, parts))];
  const phrase = parts.slice(0, -1);
  return [joinTokens(phrase, withLists(phrase[0]!.pos!, phrase)), parts.at(-1)!];
}

function withLists({ name, parent, tag }: PosTag, parts: readonly TaggedToken[]): PosTag {
  const { names, parents, tags } = parts.length > LONGEST_KEPT ? joinTags(parts) : keptTags(parts);
  return { name, parent, tag, names, parents, tags };
}

type TagLists = Required<Pick<PosTag, 'names' | 'parents' | 'tags'>>;

const joinTags = (parts: readonly TaggedToken[]): TagLists => ({
  names: parts.map(({ pos }) => pos!.name).join('|'),
  parents: parts.map(({ pos }) => pos!.parent).join('|'),
  tags: parts.map(({ pos }) => pos!.tag).join('|'),
});

/** Most phrases are tagged like many others, so the lists of short ones are kept: a tree with a branch for each next tag. */
interface TagTree {
  lists?: TagLists;
  readonly longer: Map<string, TagTree>;
}
const tagTree: TagTree = { longer: new Map() };
const LONGEST_KEPT = 6;

function keptTags(parts: readonly TaggedToken[]): TagLists {
  let tree = tagTree;
  for (const { pos } of parts) {
    let branch = tree.longer.get(pos!.name);
    if (!branch) tree.longer.set(pos!.name, (branch = { longer: new Map() }));
    tree = branch;
  }
  return (tree.lists ??= joinTags(parts));
}
