/** Finds the sentences of a specification that define a term ("A widget refers to ..."). */
import { getAcronym, listAcronyms } from './acronyms.ts';
import { matchAcronymExpansion } from './phrase-search.ts';
import { splitSentences } from './split-sentences.ts';
import { extractTermCandidates } from './term-candidates.ts';

export interface TermDefinition {
  readonly term: string;
  /** Offset of the definition in the text. */
  readonly index: number;
  readonly definitionText: string;
}

export interface TermMatch {
  /** As written, with what names it a term. */
  readonly text: string;
  readonly index: number;
  /** The term alone, where more was matched. */
  readonly term?: string;
}

export interface LocatedTerm {
  readonly termMatch: TermMatch;
  /** Named a term, not just guessed. */
  readonly explicit: boolean;
}

interface DefinitionPhrasing {
  readonly identifier: RegExp;
  /** Finds the term in the text before the phrasing. Missing where the phrasing holds the term itself. */
  readonly locateTerm?: (before: string) => LocatedTerm | null;
}

const opening = String.raw`the\s+term(?:inology)?\s+`;
const quoted = String.raw`(?:${opening})?["'\p{Pi}]\b(?<term>[\w\s\-]+?)\b\W?["'\p{Pf}]`;
const termPhrase = new RegExp(String.raw`\b${opening}(?!(?:may|is|can|should)\b)(?<term>[\w\s\-]+)\b(?!\w)`, 'giu');
const quotedTerm = new RegExp(quoted, 'giu');
const notFigure = String.raw`(?!\s+fig(?:ure)?s?\.?\s+\d)`;

/** The first in the list that a sentence holds decides how its term is found. */
const definitionPhrasings: readonly DefinitionPhrasing[] = [
  {
    identifier: new RegExp(String.raw`\brefers to\b${notFigure}`, 'iu'),
    locateTerm: (before) => locateNamedTerm(before) ?? locateLastCandidate(before),
  },
  { identifier: new RegExp(String.raw`\brefer to\b${notFigure}`, 'iu'), locateTerm: locateNamedTerm },
  {
    identifier: /(?<=\s)(?<!\b(?:or|by|and)\s+)means\b(?!\s*[,.;:()])(?!\s+(?:for|to|of)\b)(?!\s+\d)/iu,
    locateTerm: locateNamedTerm,
  },
  { identifier: /\bto mean\b/iu, locateTerm: locateNamedTerm },
  { identifier: new RegExp(String.raw`\bby\s+${quoted},?\s+(?:we\s+mean|it\s+is\s+meant)\b`, 'iu') },
  { identifier: /\bdenotes\b/iu, locateTerm: locateNamedTerm },
  { identifier: /\bused to indicate\b/iu, locateTerm: locateNamedTerm },
  { identifier: /\bdefined as\b/iu, locateTerm: locateNamedTerm },
];
const anyPhrasing = new RegExp(definitionPhrasings.map(({ identifier }) => identifier.source).join('|'), 'giu');
const identifiers = definitionPhrasings.map(({ identifier }) => new RegExp(identifier, 'iuy'));

/** Finds the term that a text names last: "the term widget", a word in quotes, or the long form of an acronym. */
export function locateNamedTerm(text: string): LocatedTerm | null {
  const match = [...text.matchAll(termPhrase)].at(-1) ?? [...text.matchAll(quotedTerm)].at(-1);
  const acronym = match ? getAcronym(match.groups!.term!) : listAcronyms(text).at(-1);
  const longForm = acronym ? matchAcronymExpansion(acronym, text) : null;
  if (longForm) return { termMatch: { text: longForm[0]!, index: longForm.index }, explicit: !!match };
  return match ? { termMatch: { text: match[0], index: match.index, term: match.groups!.term }, explicit: true } : null;
}

function locateLastCandidate(text: string): LocatedTerm | null {
  if (/["\p{Pf}]\s*$/u.test(text)) return null; // “==” refers to
  const candidate = extractTermCandidates(text).at(-1);
  const index = candidate === undefined ? -1 : text.lastIndexOf(candidate);
  return index < 0 ? null : { termMatch: { text: candidate!, index }, explicit: false };
}

export function findTermDefinitions(text = ''): TermDefinition[] {
  const definitions: TermDefinition[] = [];
  for (const { 0: line, index } of text.matchAll(/[^\r\n]+/g)) {
    const paragraphNumber = /^\[\d{4}\]\s+/.exec(line)?.[0].length ?? 0;
    let offset = index + paragraphNumber;
    for (const sentence of splitSentences(line.slice(paragraphNumber))) {
      for (const definition of findInSentence(sentence)) definitions.push({ ...definition, index: offset + definition.index });
      offset += sentence.length;
    }
  }
  return definitions;
}

/** Within a sentence. Further away neither the term nor a parenthesis is looked for. */
const FARTHEST = 1000;
const MOST_PHRASINGS = 20;

function findInSentence(sentence: string): TermDefinition[] {
  const found: { readonly term: string; readonly start: number; readonly end: number }[] = [];
  let phrasing = definitionPhrasings.length;
  let regionStart = 0;
  for (const match of [...sentence.matchAll(anyPhrasing)].slice(0, MOST_PHRASINGS)) {
    const matchEnd = match.index + match[0].length;
    phrasing = Math.min(phrasing, phrasingAt(sentence, match.index));
    const parenthesis = openParenthesis(sentence, match.index);
    const from = Math.max(found.length ? regionStart : parenthesis + 1, match.index - FARTHEST);

    const { locateTerm } = definitionPhrasings[phrasing]!;
    const located = locateTerm ? locateTerm(sentence.slice(from, match.index)) : withinMatch(match);
    const rest = sentence.slice(matchEnd, matchEnd + FARTHEST);
    const beginning = /^\s*\S.{3,}?(?<=\w)(?!\w)/.exec(rest)?.[0];
    if (!located || !beginning || !isTerm(located)) continue;

    const { text, index, term = text } = located.termMatch;
    const termStart = locateTerm ? from + index : index;
    const article = /\b(?:an?|the)\s+$/i.exec(sentence.slice(Math.max(0, termStart - 10), termStart))?.[0].length ?? 0;
    const end = parenthesis < 0 ? sentence.length : closingParenthesis(sentence, matchEnd);
    found.push({ term, start: termStart - article, end });
    const pause = /(?<=\w);/.exec(rest) ?? /(?<=\w),/.exec(rest) ?? /\band\b/i.exec(rest);
    regionStart = matchEnd + (pause ? pause.index + pause[0].length : beginning.length);
  }
  return found
    .map(({ term, start, end }, place) => {
      const text = sentence.slice(start, Math.min(end, found[place + 1]?.start ?? end));
      return { term, index: start, definitionText: text.replace(/(?<![^\w)])[^\w)]+(?:(?:and|or)\s+)?$/, '') };
    })
    .filter(({ definitionText }) => definitionText.length > 5);
}

const phrasingAt = (sentence: string, index: number): number =>
  identifiers.findIndex((identifier) => {
    identifier.lastIndex = index;
    return identifier.test(sentence);
  });

const withinMatch = ({ 0: text, index, groups }: RegExpExecArray): LocatedTerm | null =>
  groups?.term ? { termMatch: { text, index, term: groups.term }, explicit: true } : null;

function isTerm({ termMatch: { text, term = text }, explicit }: LocatedTerm): boolean {
  return /[a-z]{2}/i.test(term) && !/^(?:(?:an?|or|the|and)$|(?:is|are)\s)/i.test(term) && (explicit || !/\bembodiments?\b/i.test(term));
}

/** The parenthesis that is still open at the offset, or -1. */
function openParenthesis(text: string, offset: number): number {
  let closed = 0;
  for (let at = offset - 1; at >= Math.max(0, offset - FARTHEST); at--) {
    if (text[at] === ')') closed++;
    else if (text[at] === '(' && closed-- === 0) return at;
  }
  return -1;
}

function closingParenthesis(text: string, offset: number): number {
  let open = 0;
  for (let at = offset; at < Math.min(text.length, offset + FARTHEST); at++) {
    if (text[at] === '(') open++;
    else if (text[at] === ')' && open-- === 0) return at;
  }
  return text.length;
}
