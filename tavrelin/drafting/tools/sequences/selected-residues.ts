/** What the user has selected in a listing, and which residues these are. */
import type { Model, ModelRange } from 'ckeditor5';
import { tokenizeProteinSequence } from '../../../document-services/references/protein-tokens.ts';
import type { MoleculeType } from '../../../document-services/references/sequence.ts';

export const inOneLine = (text: string): string => text.replace(/\s+/g, ' ').trim();

const lettersIn = (range: ModelRange): string =>
  Array.from(range.getItems(), (item) => (item.is('$textProxy') ? item.data : item.is('element', 'paragraph') ? '\n' : '')).join('');

export const selectedTextIn = (range: ModelRange | null): string => (range ? inOneLine(lettersIn(range)) : '');

/** As a feature names it: "5..10", or "5" for a single residue. A code of three letters is one residue. */
export function selectedLocation(model: Model, range: ModelRange | null, moleculeType: MoleculeType): string {
  if (!range || range.isCollapsed || range.start.parent !== range.end.parent) return '';
  const start = lettersIn(model.createRange(model.createPositionAt(range.start.parent, 0), range.start)).length;
  const end = start + lettersIn(range).length;
  const text = lettersIn(model.createRangeIn(range.start.parent as never));
  const residues =
    moleculeType === 'PRT'
      ? tokenizeProteinSequence(text)
      : Array.from(text.matchAll(/\S/g), ({ 0: code, index }) => ({ text: code, index }));
  const isSelected = (residue: (typeof residues)[number]) => residue.index < end && residue.index + residue.text.length > start;
  const [first, last] = [residues.findIndex(isSelected) + 1, residues.findLastIndex(isSelected) + 1];
  return first === last ? `${first || ''}` : `${first}..${last}`;
}
