/**
 * Finds the words of a list in a text. "*" stands for any letters, "?" for one or none, "." for exactly one character,
 * and a line that begins with "!" is an exception.
 */
import { splitSentences } from './split-sentences.ts';

export interface NaughtyMatch {
  readonly offset: number;
  readonly naughty: string;
  /** The rule that matched. */
  readonly wildcard: string;
}

interface Options {
  readonly validate?: (rule: string) => boolean;
  readonly validateExclusion?: (rule: string) => boolean;
}

/** Not inside "mustn't" or "must-have". */
const wordEnd = String.raw`(?=$|[^-—\w'’]|['’](?!\w))`;
const insideWord = /[-—\w]$|\w['’]$/;
const nothing = /(?!)/g;

export class NaughtyListMatcher {
  readonly naughtyList: readonly string[];
  readonly matcher: RegExp;
  readonly exclusionList: readonly string[];
  readonly exclusions: RegExp;

  constructor(lines: readonly string[], { validate = () => true, validateExclusion = () => true }: Options = {}) {
    const rules = [...new Set(lines.map((line) => line.replace(/(?<!\\)\/\/.*/, '').trim()))];
    const isRule = (rule: string) => /[^\s?*]/.test(rule);
    this.naughtyList = mostWordsFirst(rules.filter((rule) => !rule.startsWith('!') && isRule(rule) && validate(rule)));
    this.exclusionList = mostWordsFirst(rules.filter((rule) => rule.startsWith('!')))
      .map((rule) => rule.slice(1).trim())
      .filter((rule) => isRule(rule) && validateExclusion(rule));
    this.matcher = join(this.naughtyList.map((rule) => `(${compile(rule)})`));
    this.exclusions = join(this.exclusionList.map((rule) => (/^[\w*?.]/.test(rule) ? String.raw`\b` : '') + compile(rule)));
  }

  *matchAll(text: string): Generator<NaughtyMatch> {
    let offset = 0;
    for (const sentence of splitSentences(text)) {
      let start = 0;
      for (const { 0: excepted, index } of sentence.matchAll(this.exclusions)) {
        yield* this.searchPiece(sentence.slice(start, index), offset + start);
        start = index + excepted.length;
      }
      yield* this.searchPiece(sentence.slice(start), offset + start);
      offset += sentence.length;
    }
  }

  private *searchPiece(piece: string, offset: number): Generator<NaughtyMatch> {
    const matcher = new RegExp(this.matcher);
    for (let match = matcher.exec(piece); match; match = matcher.exec(piece)) {
      const [naughty, ...rules] = match;
      const { index } = match;
      if (!naughty) matcher.lastIndex++;
      else if (!insideWord.test(piece.slice(Math.max(0, index - 2), index))) {
        yield { offset: offset + index, naughty, wildcard: this.naughtyList[rules.findIndex((rule) => rule !== undefined)]! };
      } else if (/\S\s+\S/.test(naughty)) {
        matcher.lastIndex = index + /\S\s+/.exec(naughty)!.index + 2; // "art" of "x-prior art"
      }
    }
  }
}

/** What the user is told. `list` is the name of the list. */
export function describeMatch({ naughty, wildcard }: NaughtyMatch, list: string): string {
  if (naughty.toLowerCase() === wildcard.toLowerCase()) return `"${naughty}" appears in the list "${list}".`;
  return `The ${/\s/.test(naughty) ? 'phrase' : 'word'} "${naughty}" matches "${wildcard}" in the list "${list}".`;
}

/**
 * Takes the text of a list. A line without any letter is a slip. `texts` are all that is searched: a pattern of ten thousand words takes
 * seconds, so rules that begin a word as no text does are left out.
 */
export function matcherOf(list: string, texts: readonly string[]): NaughtyListMatcher {
  const beginnings = new Set(['']);
  for (const word of new Set(texts.flatMap((text) => text.toLowerCase().match(/\w+/g) ?? [])))
    for (let end = word.length; end && !beginnings.has(word.slice(0, end)); end--) beginnings.add(word.slice(0, end));
  const canMatch = (rule: string): boolean => (rule.toLowerCase().match(/(?<!\S)\w+/g) ?? []).every((letters) => beginnings.has(letters));
  return new NaughtyListMatcher(list.split(/[\r\n]+/), {
    validate: (rule) => /\w/.test(rule) && canMatch(rule),
    validateExclusion: canMatch,
  });
}

const countWords = (rule: string): number => rule.split(/\s+/).length;
const mostWordsFirst = (rules: readonly string[]): string[] => rules.toSorted((one, other) => countWords(other) - countWords(one));

const join = (alternatives: readonly string[]): RegExp =>
  alternatives.length ? new RegExp(`(?:${alternatives.join('|')})${wordEnd}`, 'gi') : nothing;

const letters = String.raw`[-–\w]*`;

/** An escaped character is one of a regular expression. */
const compile = (rule: string): string =>
  rule.replaceAll(/\\.|\s+|[^\w\s]/g, (piece, offset: number) => {
    if (piece === '*') return /^\w/.test(rule.slice(offset + 1)) ? letters : String.raw`${letters}(?:\(s\))?`;
    if (piece.length > 1 && piece.startsWith('\\')) return piece;
    if (!piece.trim()) return String.raw`\s+`;
    return { '?': '.?', '.': '.' }[piece] ?? `\\${piece}`;
  });
