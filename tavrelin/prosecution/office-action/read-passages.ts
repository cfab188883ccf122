/**
 * Reads the paragraphs of an office action in their order: which document each pointer to a passage leads into, and which claims it is about.
 * "Regarding claim 4, Alder teaches a spring (¶ 21)" points to paragraph 21 of Alder for claim 4. Document and claims hold until others are named.
 */
import { expandNumberRanges, findLabeledRanges } from '../../claim-language/number-ranges.ts';
import type { CitedArtEntry } from './cited-art.ts';
import { apostropheLike } from './citation-patterns.ts';
import { columnAndLines, columnWithLineList, MOST_PARAGRAPHS_OF_A_CITE, paragraphCites } from './passage-patterns.ts';
import { columnLine, lineSpanText } from './pin-cites.ts';
import { findSentences, type TextRange } from '../../document-services/prosecution/office-action-sentences.ts';

export type NamedArt = Pick<CitedArtEntry, 'id' | 'shortRef' | 'uniqShortRef'>;

/** A document named by its short name. */
export interface Mention extends TextRange {
  readonly citation: string;
}

export interface Passage extends Mention {
  /** "21" or "23-25", or "3.04-3.10" for column 3, lines 4 to 10. */
  readonly place: string;
  readonly kind: 'paragraphs' | 'lines';
  readonly claims: readonly number[];
}

export interface ParagraphReading {
  readonly mentions: readonly Mention[];
  readonly passages: readonly Passage[];
}

/** A sentence names a document or claims; without a sentence, a paragraph before did. */
interface Named<Value> {
  readonly index: number;
  readonly sentence: TextRange | undefined;
  readonly value: Value;
}

/** A citation without a name is called by its whole text, which may be a paragraph long. */
const LONGEST_NAME = 100;

export class PassageReader {
  private readonly art: ReadonlyMap<string, string>;
  private readonly names: RegExp | undefined;
  private citation: string | undefined;
  private claims: readonly number[] | undefined;
  private issueClaims: readonly number[] = [];

  constructor(citedArt: readonly NamedArt[]) {
    const named = citedArt
      .flatMap(({ id, shortRef, uniqShortRef = shortRef }) => [shortRef, uniqShortRef].map((name) => ({ id, name })))
      .filter(({ name }) => name.trim() && name.length < LONGEST_NAME);
    this.art = new Map(named.toReversed().map(({ id, name }) => [keyOf(name), id]));
    // "Kim '456" before "Kim"
    const patterns = [...new Set(named.map(({ name }) => namePattern(name)))].sort((a, b) => b.length - a.length);
    this.names = patterns.length ? new RegExp(patterns.join('|'), 'gi') : undefined;
  }

  /** `issueClaims`: those of the first issue that begins in the paragraph; undefined when none does. */
  read(text: string, issueClaims?: readonly number[]): ParagraphReading {
    if (issueClaims) this.claims = undefined;
    const citations: Named<string>[] = this.citation ? [{ index: 0, sentence: undefined, value: this.citation }] : [];
    const claims: Named<readonly number[]>[] = this.claims ? [{ index: 0, sentence: undefined, value: this.claims }] : [];
    const mentions: Mention[] = [];
    for (const sentence of findSentencesOfClaims(text)) {
      const sentenceText = text.slice(sentence.start, sentence.end);
      const matches = this.names ? Array.from(sentenceText.matchAll(this.names)).filter(([name]) => isName(name)) : [];
      for (const [position, { 0: name, index }] of matches.entries()) {
        const value = this.art.get(keyOf(name))!;
        const start = sentence.start + index;
        mentions.push({ citation: value, start, end: start + name.length });
        if (!isPrimary(sentenceText, matches, position)) continue;
        if (start === 0) citations.shift();
        citations.push({ index: start, sentence, value });
        this.citation = value;
      }
      const lists = findClaimLists(sentenceText);
      if (!lists.length) continue;
      if (sentence.start === 0) claims.shift();
      this.claims = lists.flatMap(({ list }) => list);
      claims.push({ index: sentence.start + lists[0]!.index + lists[0]!.items[0]!.index, sentence, value: this.claims });
    }

    const passages = findPassages(text).flatMap((passage): Passage[] => {
      const citation = findCitation(text, passage, citations, mentions);
      return citation ? [{ ...passage, citation, claims: findClaims(passage.start, claims) ?? this.issueClaims }] : [];
    });
    if (issueClaims?.length) this.issueClaims = issueClaims;
    return { mentions, passages };
  }
}

const keyOf = (name: string): string => name.replace(/\s+/g, ' ').replace(numberOfName, "'").toLowerCase();
/** "Kim '456", "Kim’456". */
const numberOfName = new RegExp(String.raw`\s?${apostropheLike}\s?(?=\d{3}$)`);

function namePattern(name: string): string {
  const text = name
    .replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`)
    .replace(numberOfName, String.raw`\s?${apostropheLike}\s?`)
    .replace(/\s+/g, String.raw`\s+`);
  return `${/^\w/.test(name) ? String.raw`\b` : ''}${text}${/\w$/.test(name) ? String.raw`\b` : ''}`;
}

/** "may" is no mention of May. */
const isName = (text: string): boolean => !/\p{L}/u.test(text) || /(?<!\p{L})\p{Lu}/u.test(text);

/** "Regarding claim 2, …" begins something new even behind a comma. */
function findSentencesOfClaims(text: string): TextRange[] {
  return findSentences(text).flatMap(({ start, end }) => {
    const cuts = Array.from(
      text.slice(start, end).matchAll(/(?<!^)\b(?:Regarding|As to|As per) [Cc]laims? \d/g),
      ({ index }) => start + index,
    );
    return [start, ...cuts].map((from, index) => ({ start: from, end: cuts[index] ?? end }));
  });
}

/** Whether the examiner speaks of this document from here on: not in "modify Alder", "Alder does not teach" or "Alder and …". */
function isPrimary(sentence: string, matches: readonly RegExpExecArray[], position: number): boolean {
  const [previous, match, next] = [matches[position - 1], matches[position]!, matches[position + 1]];
  const before = sentence.slice(previous ? previous.index + previous[0].length : 0, match.index).trim();
  const after = sentence.slice(match.index + match[0].length, next?.index).trim();
  if (/\bobvious\b.*\bmodify\b|\bmodify\b.*\bcombination\b/s.test(before)) return false;
  const [beforeNegation, afterNegation = ''] = after.split(/\b(?:fails?|does not|do not|doesn['’]t|don['’]t)\b(.*)/is);
  if (TELLS.test(afterNegation) && !TELLS.test(beforeNegation!)) return false;
  if (/^\W*(?:and|or|over)\W*$/.test(after)) return false;
  if (/^(?:disclose|describe|teach).*(?:similar to|of$)/s.test(before)) return false;
  return !previous || /\w/.test(before.replace(/\b(?:and|or|over|(?:as )?modified by|in\s+view\s+of)\b/g, ''));
}
const TELLS = /\b(?:disclose|describe|teach)/i;

/** Claims that a sentence is about, not those that it only refers to: "applied to claim 1", "of claim 1 of U.S. Patent …". */
function findClaimLists(sentence: string) {
  return findLabeledRanges(sentence)
    .filter(({ label }) => /^claim/i.test(label))
    .filter(({ index, match }, position) => {
      const [before, after] = [sentence.slice(0, index), sentence.slice(index + match.length)];
      if (/^[^(]*\)/.test(after) && /\([^)]*$/.test(before)) return false;
      if (/^\s*of\s+(?:[\w-]+\s+){0,4}(?:U\.?\s?S\.?|[Pp]atent|[Aa]pplication)\b/.test(after)) return false;
      return (
        !position ||
        !/(?:as claimed in|applied to|\b(?:similar|same)\s+(?:\w+\s+)?(?:as|to)(?:\s+th(?:ose|at)\s+\w+)?|\bthe\s+\w+\s+of|\bdepend\w*\s+(?:.*\s)?(?:on|from))\s*$/s.test(
          before,
        )
      );
    });
}

type Place = TextRange & Pick<Passage, 'kind' | 'place'>;

/** What one pattern has taken is covered for the next. */
function findPassages(text: string): Place[] {
  const places: Place[] = [];
  let rest = text;
  const take = (start: number, length: number) => {
    rest = rest.slice(0, start) + 'x'.repeat(length) + rest.slice(start + length);
    return { start, end: start + length };
  };
  for (const pattern of paragraphCites) {
    for (const { 0: match, index } of rest.matchAll(pattern)) {
      if (index < 2) continue; // the number of the paragraph itself
      for (const { 0: range, index: at } of match.matchAll(/\d{1,4}(?:\s*\]?\s*(?:[-–—]|to\b|through\b)\s*\[?\s*\d{1,4})?/g)) {
        const covered = take(index + at, range.length);
        const numbers = expandNumberRanges(range.replace(/to|through/, '-').replace(/[[\]\s]/g, ''));
        const [first, last] = [numbers[0]!, numbers.at(-1)!];
        if (last - first < MOST_PARAGRAPHS_OF_A_CITE)
          places.push({ ...covered, kind: 'paragraphs', place: first === last ? `${first}` : `${first}-${last}` });
      }
    }
  }
  const addLines = (range: TextRange, start: number, end: number) =>
    places.push({ ...range, kind: 'lines', place: lineSpanText({ start, end }) });
  for (const { 0: match, 1: named, 2: short, 3: line, 4: lastColumn, 5: lastLine, index } of rest.matchAll(columnAndLines)) {
    const column = Number(named ?? short);
    const start = columnLine(column, Number(line));
    addLines(take(index, match.length), start, lastLine ? columnLine(Number(lastColumn ?? column), Number(lastLine)) : start);
  }
  for (const { 0: match, 1: column, 2: list = '', index } of rest.matchAll(columnWithLineList)) {
    const listStart = index + match.length - list.length;
    for (const [position, range] of [...list.matchAll(/(\d{1,2})(?:\s*[-–—]\s*(\d{1,2}))?/g)].entries()) {
      const [first, last = first] = [range[1], range[2]].filter(Boolean);
      const start = position ? listStart + range.index : index;
      addLines(
        { start, end: listStart + range.index + range[0].length },
        columnLine(Number(column), Number(first)),
        columnLine(Number(column), Number(last)),
      );
    }
  }
  return places.sort((a, b) => a.start - b.start);
}

/** How far behind a pointer its document may be named: "(¶ 21 of Alder)". */
const NEAR = 6;

function findCitation(
  text: string,
  { start, end }: TextRange,
  citations: readonly Named<string>[],
  mentions: readonly Mention[],
): string | undefined {
  const owner = mentions.find((mention) => mention.start > end);
  if (owner && owner.start < end + NEAR && /^[\s\])]*of\s*$/.test(text.slice(end, owner.start))) return owner.citation;
  const behind = text.slice(end);
  if (/^[\s\])]*(?:of|in)\s+(?:Applicant['’`s]*|the(?:\s+(?:instant|present|original))?)\s+specification(?!\s+of\b)/i.test(behind))
    return undefined;
  const isFollowed = ({ index, sentence }: Named<string>) =>
    !!sentence && sentence.start <= start && start < sentence.end && index > start && index < end + NEAR;
  const following = /^[\s\])]*;/.test(behind) ? undefined : citations.findLast(isFollowed);
  return (following ?? citations.findLast(({ index }) => index <= start))?.value;
}

function findClaims(offset: number, claims: readonly Named<readonly number[]>[]): readonly number[] | undefined {
  const own = claims.filter(({ sentence }) => sentence && sentence.start <= offset && offset < sentence.end);
  if (own.length) return own.flatMap(({ value }) => value);
  const before = claims.findLast(({ index }) => index <= offset);
  return before?.value ?? (claims.length ? claims.flatMap(({ value }) => value) : undefined);
}
