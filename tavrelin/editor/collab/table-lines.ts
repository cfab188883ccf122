/**
 * Rows and columns of tables as tracked changes.
 * A mark on rows stands for those rows, a mark on cells of one row for their columns.
 */
import type { Editor, ModelElement, ModelRange } from 'ckeditor5';

type LineKind = 'tableRow' | 'tableCell';

/** Undefined for a range of text or blocks. */
export function tableLineKind({ start }: ModelRange): LineKind | undefined {
  const first = start.nodeAfter;
  return first?.is('element', 'tableRow') || first?.is('element', 'tableCell') ? (first.name as LineKind) : undefined;
}

/** Whether the rows or columns of the second range are among those of the first. */
export function coversLines(editor: Editor, outer: ModelRange, inner: ModelRange): boolean {
  if (!tableLineKind(outer) || tableLineKind(outer) !== tableLineKind(inner)) return false;
  const [all, some] = [linesOf(editor, outer), linesOf(editor, inner)];
  return all.table === some.table && all.first <= some.first && all.last >= some.last;
}

/** Cells that can stand for the same columns, in a row that none of these changes covers. */
export function sameColumnsOutside(editor: Editor, cells: ModelRange, rows: readonly ModelRange[]): ModelRange | undefined {
  const { model, plugins } = editor;
  const { table, first, last } = linesOf(editor, cells);
  let start: ModelElement | undefined;
  for (const { cell, column } of plugins.get('TableUtils').createTableWalker(table)) {
    if (column === first) start = cell;
    if (start?.parent !== cell.parent || column + widthOf(cell) - 1 !== last) continue;
    const range = model.createRange(model.createPositionBefore(start!), model.createPositionAfter(cell));
    if (!rows.some((row) => row.containsRange(range, true))) return range;
  }
  return undefined;
}

/** The cells that the change is about, for drawing. */
export function cellsOfLines(editor: Editor, range: ModelRange): ModelElement[] {
  const lines = linesOf(editor, range);
  const utils = editor.plugins.get('TableUtils');
  const cells: ModelElement[] = [];
  for (const { cell, row, column } of utils.createTableWalker(lines.table, { includeAllSlots: true })) {
    const at = lines.kind === 'tableRow' ? row : column;
    if (at >= lines.first && at <= lines.last && !cells.includes(cell)) cells.push(cell);
  }
  return cells;
}

export function removeTableLines(editor: Editor, range: ModelRange): void {
  const { kind, table, first, last } = linesOf(editor, range);
  const utils = editor.plugins.get('TableUtils');
  const count = last - first + 1;
  if (count === (kind === 'tableRow' ? utils.getRows(table) : utils.getColumns(table)))
    editor.model.change((writer) => writer.remove(table));
  else if (kind === 'tableRow') utils.removeRows(table, { at: first, rows: count });
  else utils.removeColumns(table, { at: first, columns: count });
}

function linesOf(editor: Editor, range: ModelRange) {
  const utils = editor.plugins.get('TableUtils');
  const [start, end] = [range.start.nodeAfter, range.end.nodeBefore] as ModelElement[];
  const table = start!.findAncestor('table')!;
  if (start!.name === 'tableRow') return { kind: 'tableRow', table, first: table.getChildIndex(start!)!, last: table.getChildIndex(end!)! };
  const [first, last] = [start!, end!].map((cell) => utils.getCellLocation(cell).column);
  return { kind: 'tableCell', table, first: first!, last: last! + widthOf(end!) - 1 };
}

const widthOf = (cell: ModelElement): number => Number(cell.getAttribute('colspan') ?? 1);
