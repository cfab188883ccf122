/** Finds what a claim refers to: "any one of claims 1 to 3 or 5", "the preceding claims". */
import { formatList } from '../format-list.ts';
import { expandNumberRanges } from '../number-ranges.ts';

export interface ClaimReference {
  /** The reference as written. */
  readonly claimReference: string;
  /** The numbers as a list such as "1-3 and 5", "preceding" for the preceding claim, or empty. */
  readonly parentString: string;
  /** Offset in the searched text. */
  readonly index: number;
}

export interface ParsedClaimReferences {
  /** Where the claim names what it depends on. */
  readonly parent: ClaimReference | undefined;
  readonly references: readonly ClaimReference[];
}

const quantifier = String.raw`(?:\b(?:any(?:\s+one)?|either(?:\s+one)?|one)(?:\s*of)?(?:\s*the)?\s+)?`;
const preceding = String.raw`\b(?:preceding|above|foregoing|previous|prior)\s+`;
/** Not "1)", which numbers a step. */
const number = String.raw`\d+(?![\d)])`;
const continuation = String.raw`(?:(?:and\s*/\s*or|or|and|to|through)\b\s*(?:(?:of\b\s*)?${quantifier}claims?\s*)?(?=${number}))?`;
const numberedReference = new RegExp(
  String.raw`${quantifier}(?:${preceding})?\bclaims?\s+(?:${number}(?:\s*[,\-–—])?\s*${continuation})+`,
  'gi',
);
const precedingReference = new RegExp(String.raw`${quantifier}${preceding}claims?\b`, 'gi');

/** A numbered reference wins over an earlier "preceding claim". Empty texts at 0 when there is none. */
export function findClaimReference(text: string, start = 0): ClaimReference {
  const [first] = claimReferences(text, start);
  return first ?? { claimReference: '', parentString: '', index: 0 };
}

function* claimReferences(text: string, start = 0): Generator<ClaimReference> {
  let end = start;
  for (const { 0: match, index } of matchesFrom(numberedReference, text, start)) {
    const claimReference = match.replace(/\D+$/, '');
    yield { claimReference, parentString: numberList(claimReference), index };
    end = index + claimReference.length;
  }
  for (const { 0: claimReference, index } of matchesFrom(precedingReference, text, end))
    yield { claimReference, parentString: 'preceding', index };
}

function matchesFrom(pattern: RegExp, text: string, start: number): IterableIterator<RegExpExecArray> {
  const search = new RegExp(pattern);
  search.lastIndex = start;
  return text.matchAll(search);
}

function numberList(reference: string): string {
  const ranges = reference.replace(/(?<=\d)\s*(?:to|through)\s*(?=\d)/gi, '-');
  return formatList(expandClaimNumbers(ranges)).replaceAll('–', '-');
}

/** No claim has a longer number; "claims 1 to 100000" is a slip that would freeze the window. */
export const expandClaimNumbers = (text: string): number[] => expandNumberRanges(text, { maxDigits: 4 });

const endOfPreamble = /[;:\n]|\bcompris(?:es?|ing)\b|\bwherein\b/i;

/** A claim that begins with a reference names no parent. */
export function parseClaimReferences(text: string): ParsedClaimReferences {
  const references: ClaimReference[] = [];
  for (const reference of claimReferences(text)) {
    if (!reference.index) break;
    references.push(reference);
  }
  const preambleEnd = endOfPreamble.exec(text)?.index ?? text.length;
  const parent = references.find(({ index }) => index <= preambleEnd);
  return { parent, references: references.filter((reference) => reference !== parent) };
}

const behindReference = /^[\s,;:.]+(?:or\s+an?\b[^,;:]*\bthereof\b[\s,;:.]*)?/i;

/** "The salt of claim 1, or a hydrate thereof, wherein it is dry" adds "wherein it is dry". All of a text that depends on no claim. */
export function textBehindReference(text: string): string {
  const { parent } = parseClaimReferences(text);
  return (parent && text.slice(parent.index + parent.claimReference.length).replace(behindReference, '')) || text;
}
