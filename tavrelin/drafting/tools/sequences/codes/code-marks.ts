/** What the editor of a listing marks: codes that are none, and in nucleotides the groups of ten and lines of sixty. */
import { tokenizeProteinSequence } from '../../../../document-services/references/protein-tokens.ts';
import { isNucleotideCode } from '../../../../document-services/references/residue-codes.ts';
import type { MoleculeType } from '../../../../document-services/references/sequence.ts';

/** Offsets in the text; the end is behind the last character. */
export type CodeRange = readonly [start: number, end: number];

export const codeMarkClasses = {
  'invalid-sequence-code': 'invalid-sequence-element',
  'group-start-sequence-code': 'group-start-sequence-element',
  'line-start-sequence-code': 'line-start-sequence-element',
} as const;

export type CodeMarkGroup = keyof typeof codeMarkClasses;
export type CodeMarks = Readonly<Record<CodeMarkGroup, readonly CodeRange[]>>;

const GROUP = 10;
const LINE = 60;
/**
 * In nucleotides. Each group is an element of the page, and a letter typed at the start moves them all: a long gene would lag.
 * Its look shows the groups without any marks.
 */
export const LONGEST_GROUPED = 20 * LINE;

export function findCodeMarks(text: string, moleculeType: MoleculeType): CodeMarks {
  if (moleculeType === 'PRT') {
    const invalid = tokenizeProteinSequence(text).filter(({ isValidProtein }) => !isValidProtein);
    const ranges = invalid.map((token): CodeRange => [token.index, token.index + token.text.length]);
    return { 'invalid-sequence-code': joined(ranges), 'group-start-sequence-code': [], 'line-start-sequence-code': [] };
  }
  const invalid: CodeRange[] = [];
  const groups: CodeRange[] = [];
  const lines: CodeRange[] = [];
  for (let at = 0; at < text.length; at++) {
    if (!isNucleotideCode(text[at]!)) invalid.push([at, at + 1]);
    if (at && at % GROUP === 0 && text.length <= LONGEST_GROUPED) (at % LINE ? groups : lines).push([at, at + 1]);
  }
  return { 'invalid-sequence-code': joined(invalid), 'group-start-sequence-code': groups, 'line-start-sequence-code': lines };
}

/** Neighbours get one mark: a gene pasted in capitals would have thousands. */
function joined(ranges: readonly CodeRange[]): CodeRange[] {
  const runs: [number, number][] = [];
  for (const [start, end] of ranges) {
    const last = runs.at(-1);
    if (last?.[1] === start) last[1] = end;
    else runs.push([start, end]);
  }
  return runs;
}
