/** The order of a line with Arabic or Hebrew words, as the screen and Word show it: the line begins at the left, and runs of such words go from right to left. */
import type { LinePart } from './break-lines.ts';

const LETTERS = String.raw`[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]`;
const ONE = new RegExp(LETTERS);
/** Between such a word and what else stands there without a blank, as commas and brackets take their places by themselves. */
export const EDGE = String.raw`(?<=${LETTERS})(?!${LETTERS})|(?<!${LETTERS}|^)(?=${LETTERS})`;
const MIRRORED: Readonly<Record<string, string>> = { '(': ')', ')': '(', '[': ']', ']': '[', '«': '»', '»': '«' };

export const isRightToLeft = (text: string): boolean => ONE.test(text);

/** What a part says; pictures that are no words end a run. */
const wordOf = ({ content }: LinePart): string => (typeof content === 'string' ? content : (content.word ?? 'x'));
/** The parts stand as they are read, and are given back as they are seen. */
export function orderParts(parts: readonly LinePart[]): readonly LinePart[] {
  if (!parts.some((part) => isRightToLeft(wordOf(part)))) return parts;
  const ordered = [...parts];
  for (let start = 0; start < parts.length; start++) {
    if (!isRightToLeft(wordOf(parts[start]!))) continue;
    const end = endOfRun(parts, start);
    const edges = parts[start]!.x + parts[end]!.x + parts[end]!.width;
    for (const [index, part] of parts.slice(start, end + 1).entries())
      ordered[end - index] = { ...part, content: turn(part.content), x: edges - part.x - part.width };
    start = end;
  }
  return ordered;
}

/** Where the last of the words stands. Other letters end a run, and so does a bracket that was opened before it. */
function endOfRun(parts: readonly LinePart[], start: number): number {
  let end = start;
  let openBrackets = 0;
  for (let index = start + 1; index < parts.length && !isTabBefore(parts, index); index++) {
    const word = wordOf(parts[index]!);
    if (isRightToLeft(word)) end = index;
    else if (/\p{L}/u.test(word)) break;
    openBrackets += word.split(/[([]/).length - word.split(/[)\]]/).length;
    if (openBrackets < 0) break;
  }
  return end;
}

const isTabBefore = (parts: readonly LinePart[], index: number): boolean =>
  parts[index]!.x - parts[index - 1]!.x - parts[index - 1]!.width > 0.01;

/** Numbers are read from the left everywhere. */
const turn = (content: LinePart['content']): LinePart['content'] =>
  typeof content !== 'string' || /\d/.test(content)
    ? content
    : Array.from(content, (letter) => MIRRORED[letter] ?? letter)
        .reverse()
        .join('');
