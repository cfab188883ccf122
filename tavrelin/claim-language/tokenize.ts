/**
 * Cuts text into words, acronyms, codes and what lies between them.
 * Codes and chemical names ("N,N'-diisopropylethylamine") are taken out first, since their marks would split them.
 */
import { scanAcronyms, type TokenSpan } from './acronyms.ts';
import { TokenType, type TokenRecord } from './claim-token.ts';
import { findGibberish } from './gibberish.ts';

/** One list per line, empty lines included. */
export function tokenizeBlocks(text: string): TokenRecord[][] {
  return text.split('\n').map((line, blockIdx) => {
    let wordIdx = -1;
    let clauseIdx = -1;
    return tokenizeLine(line).map(({ token, start, type, introHint = 'none' }) => {
      const isAcronym = type === TokenType.Acronym;
      if (isAcronym || type === TokenType.Word) wordIdx++;
      if (clauseIdx < 0 || opensClause(token)) clauseIdx++;
      const record = { tk: token, tokenType: type, charOffset: start, blockIdx, wordIdx, clauseIdx, acronymIntroHint: introHint };
      return isAcronym ? { ...record, acronym: token } : record;
    });
  });
}

const opensClause = (token: string): boolean => token === 'wherein' || token.endsWith(';') || /^compris\w+$/.test(token);

export function tokenizeLine(line: string): TokenSpan[] {
  const spans: TokenSpan[] = [];
  let end = 0;
  for (const code of findGibberish(line)) {
    splitStretch(line, end, code.start, spans);
    spans.push(code);
    end = code.start + code.token.length;
  }
  splitStretch(line, end, line.length, spans);
  return spans;
}

function splitStretch(line: string, from: number, to: number, spans: TokenSpan[]): void {
  if (from === to) return;
  for (const span of scanAcronyms(line, from, to)) {
    if (span.type === TokenType.Acronym) spans.push(span);
    else splitWords(span.token, span.start, spans);
  }
}

/** A hyphen or apostrophe inside a word does not separate. */
const separators = /\s+|(?!(?<=\w)[-'](?=\w))\p{P}+/gu;

function splitWords(stretch: string, offset: number, spans: TokenSpan[]): void {
  let end = 0;
  for (const { 0: token, index } of stretch.matchAll(separators)) {
    if (index > end) spans.push({ token: stretch.slice(end, index), start: offset + end, type: TokenType.Word });
    spans.push({ token, start: offset + index, type: /^\s/.test(token) ? TokenType.Whitespace : TokenType.Punctuation });
    end = index + token.length;
  }
  if (end < stretch.length) spans.push({ token: stretch.slice(end), start: offset + end, type: TokenType.Word });
}
