/** What a screen reader says when the selection changes. */
import type { SheetPaper } from '../../drawings/canvas/sheet-paper.ts';
import { labelTextOf } from '../../drawings/cells/label-text.ts';
import { stencilLabel } from '../stencil-picture.gts';

export function selectionText({ selectedCells: [cell, ...others] }: SheetPaper): string {
  if (!cell) return '';
  if (others.length) return `${others.length + 1} elements selected`;
  const { partNumber, partId, label, partName } = cell; // read as cells: this is read again when they change
  const { text } = labelTextOf({ label, partName, partId, displayCase: 'astyped' });
  const words = [partNumber, text].filter(Boolean).join(' ');
  return words || (cell.isLink ? 'Link' : cell.pathData ? 'Drawn outline' : stencilLabel(cell.shape));
}
