/** Finds documents that are known to be cited, however the examiner or a scan writes their numbers and names. */
import { distance } from 'fastest-levenshtein';
import { regex } from '../../common/text/regex.ts';
import type { CitationRecord } from '../../document-services/prosecution/citation-record.ts';
import { hereinafter, referenceSeparator } from './citation-patterns.ts';
import { countryAndWords, countryPrefix, kindCode, usPublicationNumber } from './document-numbers.ts';

export interface CitationMatcher extends CitationRecord {
  readonly numberPattern: RegExp;
  readonly firstInventorPattern: RegExp;
}

export interface FoundName {
  readonly name: string;
  readonly index: number;
}

/** Undefined for an empty list. */
export function buildCitationMatchers(hints: readonly CitationRecord[] = []): CitationMatcher[] | undefined {
  const matchers = hints.filter(({ docId }) => /\d/.test(docId));
  return matchers.length ? matchers.map(makeMatcher) : undefined;
}

function makeMatcher(hint: CitationRecord): CitationMatcher {
  const { docId, firstInventor } = hint;
  const country = countryPrefix.exec(docId)?.[0] ?? '';
  const kind = kindCode.exec(docId);
  const digits = [...docId.slice(country.length, kind?.index).replace(/\W/g, '')];
  if (usPublicationNumber.test(docId) && digits[4] === '0') digits[4] = '0?';
  if (digits.slice(0, 3).join('') === '200') digits.splice(2, 0, '0?');
  const name = firstInventor.trim();
  const lastDigits = digits.slice(-3).join('');
  return {
    ...hint,
    numberPattern: new RegExp(
      String.raw`(?:${countryAndWords})?(?<!\d)${digits.join(String.raw`\D?`)}(?!\d)(?:[\s,]{0,2}[A-Z][\dlI]?(?!\w))?`,
      'i',
    ),
    firstInventorPattern:
      name.length < 6
        ? regex`/(?<![\p{L}\d-])${name}(?:(?:\W{1,2}${lastDigits})?(?![\p{L}\d])|\s?et\s?al)/iuE`
        : regex`/(?<!-)${name}(?:\W{1,2}${lastDigits})?/iuE`,
  };
}

/** Scans change a letter here and there. */
export function findFirstInventor(text: string, { firstInventor, firstInventorPattern }: CitationMatcher): FoundName | null {
  const match = firstInventorPattern.exec(text);
  if (match) return { name: match[0], index: match.index };
  const name = firstInventor.trim().toLowerCase();
  if (name.length < 3) return null;
  for (const { index } of text.matchAll(/(?<![\p{L}\d])[\p{L}\d]/gu)) {
    for (let length = name.length + 1; length >= name.length - 1; length--) {
      const word = text.slice(index, index + length);
      if (word.length === length && !/^[-\p{L}\d]/u.test(text.slice(index + length)) && distance(word.toLowerCase(), name) < 2)
        return { name: word, index };
    }
  }
  return null;
}

/** Pieces that are citations, and what stands between them. */
export function splitAtCitations(text: string, matchers: readonly CitationMatcher[]): string[] {
  const pieces: string[] = [];
  let rest = text;
  for (let found = findNumber(rest, matchers); found; found = findNumber(rest, matchers)) {
    const nameBefore = findFirstInventor(rest.slice(0, found.index), found.matcher);
    const start = nameBefore?.index ?? found.index;
    let end = found.index + found.length;
    const others = [findNumber(rest.slice(end), matchers), referenceSeparator.exec(rest.slice(end))];
    const own = rest.slice(end, end + Math.min(...others.map((match) => match?.index ?? Infinity)));
    const nameBehind = findFirstInventor(own, found.matcher);
    const shortName = hereinafter.exec(own);
    end += Math.max(nameBehind ? nameBehind.index + nameBehind.name.length : 0, shortName ? shortName.index + shortName[0].length : 0);
    end += /^[\])'"”’]*/.exec(rest.slice(end))![0].length;
    pieces.push(rest.slice(0, start), rest.slice(start, end));
    rest = rest.slice(end);
  }
  return [...pieces, rest].map((piece) => piece.replace(/^(?:[^\p{L}\d[("“]|(?:and|or)\s)+/u, '')).filter(Boolean);
}

function findNumber(text: string, matchers: readonly CitationMatcher[]) {
  const found = matchers.flatMap((matcher) => {
    const match = matcher.numberPattern.exec(text);
    return match ? [{ matcher, index: match.index, length: match[0].length }] : [];
  });
  return found.sort((a, b) => a.index - b.index)[0];
}
