/** How operations find again what they changed, and show it. */
import type { Cell, ElementCell } from '../cells/cell.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';
import type { DocumentPart, DocumentPartSeries } from '../figures/parts-service.ts';
import type { OperationUI } from './undo-stack.ts';

/**
 * Finds figures, cells and series again by their ids, and selects what an operation has touched.
 * The finders give undefined when there is no match, so that an operation can leave out what is
 * gone. Cells are selected on the paper of their figure, parts through the selection manager.
 */
export const findFigure = ({ drawings }: DrawingDocument, id: string): Figure | undefined =>
  drawings.figures.find((figure) => figure.id === id);

export function findCell({ drawings }: DrawingDocument, id: string): Cell | undefined {
  for (const { canvas } of drawings.sheets) {
    const cell = canvas.getCell(id);
    if (cell) return cell;
  }
  return undefined;
}

export const findSeries = ({ parts }: DrawingDocument, id: string): DocumentPartSeries | undefined =>
  parts.seriesList.find((series) => series.id === id);

export function selectOnPaper({ sheet: { paper } }: Figure, cells: readonly Cell[]): void {
  // The set drops duplicates, so a link listed twice is still a single one. Links are selected
  // only on their own; in a mixed list just the elements are.
  const [first, second] = new Set(cells);
  if (first?.isLink && !second) paper.selectLink(first);
  else paper.selectElements(cells.filter((cell): cell is ElementCell => cell.isElement));
}

/** Shows their figure first. */
export function selectCells(ui: OperationUI, figure: Figure, cells: readonly Cell[]): void {
  ui.activeFigure = figure;
  selectOnPaper(figure, cells);
}

export function scrollToPartsAndSelect(ui: OperationUI, parts: readonly DocumentPart[]): void {
  ui.scrollToParts(parts);
  // Without this, parts selected earlier would stay selected beside these.
  ui.partsSelectionManager.clear();
  for (const part of parts) ui.partsSelectionManager.addItemToSelection(part);
}
