/** Statements of office actions: sentences without their list numbers, with remarks such as "See Fig. 2." */
import { findSentences, type TextRange } from '../../document-services/prosecution/office-action-sentences.ts';
import { patOrPubNumber } from './document-numbers.ts';

/** "1." or "(a)" before "Claims": not part of what is said. */
const LABEL = /^\S{0,5}[^\w\s]\s+(?=[A-Z]\w)/;
const NEW_STATEMENT = /^(?:\(?\w{1,3}[.)]\s*)?Claims?\b/;

/** Without the blanks around them. A sentence that only goes on with the one before is joined to it. */
export function findStatements(text: string): TextRange[] {
  const textOf = ({ start, end }: TextRange) => text.slice(start, end);
  const sentences = findSentences(text)
    .map((sentence) => trimRange(text, sentence))
    .filter(({ start, end }) => start < end);
  const found: TextRange[] = [];
  for (let index = 0; index < sentences.length; index++) {
    const sentence = sentences[index]!;
    const next = sentences[index + 1];
    const label = LABEL.exec(textOf(sentence))?.[0];
    if (label) {
      found.push({ start: sentence.start, end: sentence.start + label.trimEnd().length });
      sentences[index--] = { start: sentence.start + label.length, end: sentence.end };
    } else if (next && belongTogether(textOf(sentence), textOf(next))) {
      found.push({ start: sentence.start, end: next.end });
      index++;
    } else found.push(sentence);
  }
  return found;
}

function belongTogether(sentence: string, next: string): boolean {
  if (/^see\s/i.test(next)) return true;
  if (/\([^)]*$/.test(sentence) && /^[^(]+\)/.test(next)) return true;
  // two rejections of one paragraph may both name documents
  return patOrPubNumber.test(sentence) && patOrPubNumber.test(next) && !NEW_STATEMENT.test(next);
}

export const sentenceTokenizer = (text: string): string[] => findStatements(text).map(({ start, end }) => oneLine(text.slice(start, end)));

/** Scans keep the line ends of the page. */
export const oneLine = (text: string): string => text.replace(/\s+/g, ' ');

export function trimRange(text: string, { start, end }: TextRange): TextRange {
  const range = text.slice(start, end);
  return { start: start + range.length - range.trimStart().length, end: end - range.length + range.trimEnd().length };
}
