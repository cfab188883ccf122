/** The grid of a table in the editor. */
import type { ModelDocumentFragment, ModelElement, ModelWriter } from 'ckeditor5';
import { getAllDescendants } from '../../editor/fields/model-text.ts';
import { numericAttribute } from '../../editor/list-numbering.ts';
import { MARKER_PLACEHOLDER } from '../../editor/marker-names.ts';
import type { CellPlace } from './table-lines.ts';

export interface TableCell extends CellPlace {
  readonly element: ModelElement;
}

/** Where each cell lies in the grid. */
export function layOut(rows: readonly ModelElement[]): TableCell[] {
  const cells: TableCell[] = [];
  for (const [row, element] of rows.entries()) {
    const covered = cells.filter(({ rowEnd }) => rowEnd > row);
    let column = 0;
    for (const cell of childrenOf(element, 'tableCell')) {
      for (let above; (above = covered.find((each) => each.column <= column && column < each.columnEnd));) column = above.columnEnd;
      const columnEnd = column + (numericAttribute(cell, 'colspan') || 1);
      const rowEnd = Math.min(rows.length, row + (numericAttribute(cell, 'rowspan') || 1));
      cells.push({ element: cell, row, column, rowEnd, columnEnd });
      column = columnEnd;
    }
  }
  return cells;
}

/** A tracked change of columns is marked at their cells in one row; the copy gets the marks at all their cells. */
export function markWholeColumns(writer: ModelWriter, content: ModelDocumentFragment): void {
  const marks = [...getAllDescendants(content)].filter(
    (node): node is ModelElement => node.is('element', MARKER_PLACEHOLDER) && !!node.parent?.is('element', 'tableRow'),
  );
  for (const mark of marks) {
    const row = mark.parent as ModelElement;
    const isStart = mark.getAttribute('whichEnd') === 'start';
    const cells = layOut(childrenOf(row.parent as ModelElement, 'tableRow'));
    const beside = cells.find(({ element }) => element === nextCell(mark, isStart ? 'nextSibling' : 'previousSibling'));
    const isInLine = (cell: TableCell) => (isStart ? cell.column === beside?.column : cell.columnEnd === beside?.columnEnd);
    for (const cell of cells)
      if (cell.element.parent !== row && isInLine(cell))
        writer.insert(writer.cloneElement(mark), cell.element, isStart ? 'before' : 'after');
  }
}

function nextCell(mark: ModelElement, direction: 'nextSibling' | 'previousSibling'): ModelElement | null {
  let node = mark[direction];
  while (node?.is('element', MARKER_PLACEHOLDER)) node = node[direction];
  return node as ModelElement | null;
}

export const childrenOf = (parent: ModelElement, name: string): ModelElement[] =>
  Array.from(parent.getChildren()).filter((child): child is ModelElement => child.is('element', name));
