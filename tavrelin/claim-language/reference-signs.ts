/** Finds the reference signs of a specification ("the housing 102") among quantities, dates, citations and other numbers. */
import {
  durationPattern,
  exclusionWordsAfter,
  exclusionWordsBefore,
  formulaStart,
  partNamePattern,
  quantityPattern,
  referenceSignPattern,
  referenceSignWithNamePattern,
} from './numbers/sign-patterns.ts';
import { splitSentences } from './split-sentences.ts';

export { referenceSignWithNamePattern };

export interface FoundReferenceSign {
  /** From the part name to the end of the sign. */
  readonly match: string;
  readonly index: number;
  readonly name: string;
  /** One sign, or a list such as "10, 12 and 14". */
  readonly sign: string;
  /** The sentence up to the sign. */
  readonly context: string;
  /** Taken out of a list or range. */
  readonly isRangeMember: boolean;
}

/** `split` gives each sign of a list by itself. Excluded signs are written with their parentheses ("(1)"). */
export function findReferenceSigns(text: string, split = false, excluded: readonly string[] = []): FoundReferenceSign[] {
  const found: FoundReferenceSign[] = [];
  const exclusions = new Set(excluded);
  let lastEnd = 0;
  for (const match of text.matchAll(referenceSignWithNamePattern)) {
    const { openParen = '', sign = '', closeParen = '' } = match.groups!;
    if (exclusions.has(openParen + sign + closeParen) || !isReferenceSign(match[0], match.index, text)) continue;
    const end = match.index + match[0].length;
    const signIndex = end - sign.length;
    const line = text.slice(lastEnd, signIndex).split('\n').at(-1)!;
    const context = splitSentences(line, 'trim').at(-1)?.trim() ?? '';
    lastEnd = end;

    const name = partNameOf(context);
    if (!name) continue; // a number at the start of a line
    const index = text.lastIndexOf(name, signIndex - name.length);
    if (!split) {
      found.push({ match: text.slice(index, end), index, name, sign, context, isRangeMember: false });
      continue;
    }
    const signs = [...sign.matchAll(referenceSignPattern)];
    for (const [place, { 0: single, index: offset }] of signs.entries()) {
      const start = place ? signIndex + offset : index;
      const matched = text.slice(start, signIndex + offset + single.length);
      found.push({ match: matched, index: start, name, sign: single, context, isRangeMember: signs.length > 1 });
    }
  }
  return found;
}

/** No name is longer. */
const LONGEST_NAME = 150;

function partNameOf(context: string): string {
  const text = context.replace(/['’]s$/, '');
  const end = text.length > LONGEST_NAME ? text.slice(-LONGEST_NAME).replace(/^\S+/, '') : text;
  const name = partNamePattern.exec(end)?.[0] ?? text.slice(text.lastIndexOf(' ') + 1);
  return name.replace(/^\W+|\W+$/g, '');
}

/** How far around a number citations and brackets are looked for. */
const NEIGHBOURHOOD = 500;
const LONGEST_WORD = 50;

/** `match` is a match of `referenceSignWithNamePattern`: a word and the signs behind it. */
export function isReferenceSign(match: string, index: number, text: string): boolean {
  const [word] = /^\(?[A-Za-z-]+\.?\)?/.exec(match)!;
  const sign = match
    .slice(word.length)
    .replace(/^['’]s\.?\)?/, '')
    .trimStart();
  const wordEnd = index + match.indexOf(word) + word.length;
  const before = text.slice(Math.max(0, wordEnd - NEIGHBOURHOOD), wordEnd);
  const lastWord = /(\w+)\W*$/.exec(before.slice(-LONGEST_WORD))?.[1] ?? '';
  const end = index + match.length;
  const after = text.slice(end, end + NEIGHBOURHOOD);
  const [, nextToken] = /^(\s*\S*)/.exec(after)!;

  return !(
    /[,.;:]$/.test(before) ||
    (lastWord.length < 3 && !shortName.test(lastWord)) ||
    exclusionWordsBefore.has(lastWord.toLowerCase()) ||
    /^(?:Tables?|TABLES?|Articles?|Columns?|TCP|UDP)$/.test(lastWord) ||
    /patent\s*documents?\W*$/i.test(before.slice(-LONGEST_WORD)) ||
    /^[23]d$/i.test(sign) ||
    /^\s*(?:or\s+(?:more|less|greater|fewer)\b|of\s+\d)/.test(after) ||
    formulaStart.test(after) ||
    (/^\(?(?:19\d\d|20[0-2]\d)\b/.test(sign) && /\b[A-Z]\w+, [A-Z]\./.test(before)) ||
    (!isOneOfSeveral(sign, `${before} ${sign}${after}`) && quantityPattern.test(sign + nextToken)) ||
    durationPattern.test(sign + nextToken) ||
    exclusionWordsAfter.has(nextToken!.toLowerCase().replace(/\W/g, '')) ||
    /\d,\d{3},\d{3}/.test(sign) ||
    (index > 0 && !/[\s\-/]/.test(text[index - 1]!)) ||
    isInBrackets(before, after)
  );
}

/** "PC 216", but "of 5" and "EP 1 100 200" are none. */
const shortName = /^(?!CN|DE|EP|FR|GB|ID|JP|KR|NO|PP|US|WO)[A-Z]{2}$/;

/** "214g" is a sign, not a weight, where "214f" stands near it; so is "38L" beside "38R". */
function isOneOfSeveral(signs: string, neighbourhood: string): boolean {
  const lettered = [...signs.matchAll(/\b(\d+)([a-z])\b/gi)];
  const hasSister = ([, number, letter]: RegExpExecArray) =>
    new RegExp(`\\b${number}(?!${letter})${/[a-z]/.test(letter!) ? '[a-z]' : '[A-Z]'}\\b`).test(neighbourhood);
  return lettered.length > 0 && lettered.every(hasSister);
}

const isInBrackets = (before: string, after: string): boolean =>
  /[[{]/.test(before) &&
  /[\]}]/.test(after) &&
  (isOpenAtEnd(before, '[', ']') || isOpenAtEnd(before, '{', '}')) &&
  (isOpenAtEnd([...after].reverse(), ']', '[') || isOpenAtEnd([...after].reverse(), '}', '{'));

/** Whether a bracket is still open at the end. */
function isOpenAtEnd(text: Iterable<string>, open: string, close: string): boolean {
  let depth = 0;
  for (const character of text) {
    if (character === open) depth++;
    else if (character === close && depth) depth--;
  }
  return depth > 0;
}
