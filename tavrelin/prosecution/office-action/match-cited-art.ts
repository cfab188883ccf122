/** The documents that the statements of an office action cite, and where each of them stands. */
import type { CitationHints, CitedArtEntry, CitedArtRange, MatchedCitedArt } from './cited-art.ts';
import { buildCitationMatchers, splitAtCitations, type CitationMatcher } from './citation-matchers.ts';
import {
  apostropheLike,
  artRejection,
  copendingApplication,
  explanation,
  isCompleteCitation,
  protect,
  referenceSeparator,
  restore,
  trailingPhraseAll,
} from './citation-patterns.ts';
import { findPubNums, patOrPubNumber, plainNumber } from './document-numbers.ts';
import { parseCitation } from './parse-citation.ts';

/** `known` gets the new entries, too. */
export function matchCitedArt(texts: readonly string[], known: CitedArtEntry[] = [], hints: CitationHints = []): MatchedCitedArt {
  const reader = new CitedArtReader(hints, known);
  const issueMaps = texts.map((text) => reader.read(text));
  tellApart(known);
  return { citedArtArray: known, issueMaps };
}

/** Reads statement by statement. What one cites in full, those behind it may call by its name. */
export class CitedArtReader {
  readonly entries: CitedArtEntry[];
  private readonly matchers: readonly CitationMatcher[] | undefined;

  constructor(hints: CitationHints = [], known: CitedArtEntry[] = []) {
    this.entries = known;
    this.matchers = buildCitationMatchers(hints);
  }

  read(statement: string): readonly CitedArtRange[] {
    return new StatementReader(statement, this.entries, this.matchers).read();
  }
}

class StatementReader {
  private readonly text: string;
  private readonly entries: CitedArtEntry[];
  private readonly matchers: readonly CitationMatcher[] | undefined;
  private readonly ranges: CitedArtRange[] = [];
  /** What stands before it has been read. */
  private cursor = 0;

  constructor(text: string, entries: CitedArtEntry[], matchers: readonly CitationMatcher[] | undefined) {
    this.text = text;
    this.entries = entries;
    this.matchers = matchers;
  }

  read(): readonly CitedArtRange[] {
    const citations = findCitations(this.text);
    const pieces = this.matchers ? splitAtCitations(citations, this.matchers) : [citations];
    for (const piece of pieces) {
      const { text, placeholders, placeholder } = protect(piece);
      for (const shortened of text.split(referenceSeparator, MOST_DOCUMENTS)) {
        const part = restore(shortened, placeholders).trim();
        if (part) this.readPart(part, placeholder.test(shortened));
      }
    }
    return this.ranges.sort((a, b) => a.start - b.start);
  }

  private readPart(part: string, isProtected: boolean): void {
    const start = Math.max(this.cursor, this.text.indexOf(part, this.cursor));
    const isNamed = isProtected && /\d|["“]|\bhereinafter\b/.test(part); // an article may have no number
    const isKnown = this.matchers?.some(({ numberPattern }) => numberPattern.test(part));
    if (isNamed || isKnown || patOrPubNumber.test(part) || plainNumber.test(part)) this.register(part);
    for (const entry of this.entries) {
      if (this.ranges.some(({ id }) => id === entry.id)) continue;
      const index = findName(part, entry);
      if (index >= 0) this.add(entry.id, start + index, entry.shortRef.length);
    }
    this.cursor = Math.max(this.cursor, start + part.length);
  }

  /** Examiners also name two documents without a word between them. */
  private register(citation: string, depth = 0): void {
    if (!citation) return;
    const isSeveral = new Set(findPubNums(citation).map((number) => number.replace(/(?<=\d)[A-Z]\d?$/, ''))).size > 1;
    if (isSeveral && depth < DEEPEST) {
      const [first, rest] = cutFirstCitation(citation);
      this.register(first, depth + 1);
      this.register(rest, rest ? depth + 1 : DEEPEST);
      return;
    }
    const entry = parseCitation(citation, this.matchers);
    if (!this.entries.some(({ id }) => id === entry.id)) this.entries.push(entry);
    const start = this.text.indexOf(entry.wholeMatch, this.cursor);
    if (start < 0) return;
    this.add(entry.id, start, entry.wholeMatch.length);
    this.cursor = start + entry.wholeMatch.length;
  }

  private add(id: string, start: number, length: number): void {
    const end = start + length;
    if (this.ranges.every((range) => range.end <= start || range.start >= end)) this.ranges.push({ id, start, end });
  }
}

const DEEPEST = 10;
/** In one statement; more can only be a damaged text. */
const MOST_DOCUMENTS = 200;

/** Not "Lee" in "Leeds", nor in "Lee '789" when the number of this Lee ends in 456. */
function findName(text: string, { shortRef, number }: CitedArtEntry): number {
  const own = lastDigits(number);
  for (let index = text.indexOf(shortRef); index >= 0; index = text.indexOf(shortRef, index + 1)) {
    const behind = text.slice(index + shortRef.length);
    const digits = (own && digitsBehindName.exec(behind)?.[1]) ?? own;
    if (!/\w/.test(text[index - 1] ?? '') && !/^\w/.test(behind) && digits === own) return index;
  }
  return -1;
}

const digitsBehindName = new RegExp(String.raw`^\s?${apostropheLike}\s?(\d{3})(?!\d)`);
const lastDigits = (number: string): string | undefined => /\d{3}\b(?!\/)/.exec(number)?.[0];

/** From the first document on, without the examiner's reasons. Nothing for a statement that cites no documents. */
function findCitations(statement: string): string {
  const isCopending = copendingApplication.test(statement);
  if (isCopending) {
    return statement
      .replace(copendingApplication, '')
      .replace(/[.,;:\s]+$/, '')
      .replace(/\bclaims?\s+[-–—\d,;\s]+(?:(?:and|or|to)\s+\d+\s*)*(?:of\s+)?/i, '')
      .replace(/^.*?\bco-?\s?pending\s?/is, '');
  }
  if (!artRejection.test(statement) && !patOrPubNumber.test(statement)) return '';
  const text = statement
    .replace(/^.*?(?<!\d,?)10[23](?!,?\d)/s, '') // not in "10,102,345"
    .replace(artRejection, '')
    .replace(/[.,;:\s]+$/, '');
  return text
    .slice(0, explanation.exec(text)?.index)
    .replace(/\bRegarding claim.*$/s, '')
    .replace(/\bor,?\s(?:in\sthe\s)?alternative(?:ly)?,?\s/g, 'or ')
    .replace(trailingPhraseAll, '');
}

/** In words. */
const LONGEST_CITATION = 60;

/** Words from the front until they name one document; what separates it from the rest goes. */
function cutFirstCitation(citation: string): [first: string, rest: string] {
  const words = citation.match(/\s*\S+/g) ?? [];
  let count = 1;
  while (count < Math.min(words.length, LONGEST_CITATION) && !isCompleteCitation(words.slice(0, count).join(''))) count++;
  const rest = words
    .slice(count)
    .join('')
    .replace(/^[\s,;]+/, '');
  return [words.slice(0, count).join('').replace(/,$/, ''), rest];
}

/** Two documents of one inventor: "Smith '456". */
export function tellApart(entries: CitedArtEntry[]): void {
  const groups = Map.groupBy(entries, ({ shortRef }) => shortRef);
  for (const [index, entry] of entries.entries()) {
    const digits = lastDigits(entry.number);
    if (groups.get(entry.shortRef)!.length > 1 && digits) entries[index] = { ...entry, uniqShortRef: `${entry.shortRef} '${digits}` };
  }
}
