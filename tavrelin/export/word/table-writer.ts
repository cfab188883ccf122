/** Tables of Word: columns as wide as on the page, merged cells, and heading rows that every page repeats. */
import type { ModelElement } from 'ckeditor5';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';
import { ooxmlEl } from '../../docx-library/ooxml-functions.ts';
import { numericAttribute } from '../../editor/list-numbering.ts';
import { MARKER_PLACEHOLDER } from '../../editor/marker-names.ts';
import {
  linesOfCell,
  makeLine,
  makeWidth,
  readLength,
  writeLines,
  type CellPlace,
  type TableLine,
  type TableShape,
} from './table-lines.ts';
import { childrenOf, layOut, type TableCell } from './table-grid.ts';
import type { TextWriter } from './text-writer.ts';

const TWIPS_PER_PIXEL = 15;

export async function writeTable(writer: TextWriter, table: ModelElement): Promise<Element> {
  const rows = childrenOf(table, 'tableRow');
  const cells = layOut(rows);
  const columns = Math.max(1, ...cells.map(({ columnEnd }) => columnEnd));
  const shape = {
    rows: rows.length,
    columns,
    headingRows: numericAttribute(table, 'headingRows'),
    headingColumns: numericAttribute(table, 'headingColumns'),
  };
  const width = String(table.getAttribute('tableWidth') ?? '100%');
  const widths = findWidths(writer, table, cells, columns, width);
  const frame = borderOf(table, 'tableBorder');

  const element = make('tbl', {}, [
    make('tblPr', {}, [
      ooxmlEl('tblStyle', { val: WordStyleIds.table }),
      ooxmlEl('tblW', makeWidth(width)),
      ...(frame ? [make('tblBorders', {}, writeLines({ top: frame, left: frame, bottom: frame, right: frame }))] : []),
      ooxmlEl('tblLayout', { type: 'fixed' }),
    ]),
    make(
      'tblGrid',
      {},
      widths.map((w) => ooxmlEl('gridCol', { w })),
    ),
  ]);
  for (const node of table.getChildren()) {
    if (node.is('element', MARKER_PLACEHOLDER)) writer.placeMarker(node);
    if (!node.is('element', 'tableRow')) continue;
    const row = rows.indexOf(node);
    const properties = row < shape.headingRows ? [make('trPr', {}, [ooxmlEl('tblHeader')])] : [];
    element.append(make('tr', {}, [...properties, ...(await writeRow(writer, node, row, cells, shape, widths))]));
  }
  return element;
}

/** Cells from above go on, and have no text there. */
async function writeRow(
  writer: TextWriter,
  element: ModelElement,
  row: number,
  cells: readonly TableCell[],
  shape: TableShape,
  widths: readonly number[],
): Promise<Element[]> {
  const written = new Map<TableCell, Element>();
  for (const node of element.getChildren()) {
    if (node.is('element', MARKER_PLACEHOLDER)) writer.placeMarker(node);
    const cell = cells.find((each) => each.element === node);
    if (cell) written.set(cell, await writeCell(writer, cell, shape, widths));
  }
  const inRow = cells.filter((cell) => cell.row <= row && row < cell.rowEnd).sort((one, other) => one.column - other.column);
  return inRow.map((cell) => written.get(cell) ?? make('tc', {}, [describeCell(cell, shape, widths, false), ooxmlEl('p')]));
}

async function writeCell(writer: TextWriter, cell: TableCell, shape: TableShape, widths: readonly number[]): Promise<Element> {
  const { element, row, column } = cell;
  const isHeading = row < shape.headingRows || column < shape.headingColumns;
  const alignment = element.getAttribute('tableCellHorizontalAlignment') as string | undefined;
  const content = await writer.writeBlocks(element.getChildren(), {
    style: isHeading ? WordStyleIds.tableHeader : WordStyleIds.tableCell,
    alignment: alignment === 'left' ? undefined : alignment,
    docDimensions: { width: (widthOf(cell, widths) / TWIPS_PER_PIXEL) * 20, height: writer.options.docDimensions.height },
  });
  // a cell ends with a paragraph
  if (content.at(-1)?.localName !== 'p') content.push(ooxmlEl('p'));
  return make('tc', {}, [describeCell(cell, shape, widths, true), ...content]);
}

function describeCell(cell: TableCell, shape: TableShape, widths: readonly number[], isFirst: boolean): Element {
  const { element, row, rowEnd, column, columnEnd } = cell;
  const text = (name: string) => element.getAttribute(name) as string | undefined;
  const lines = linesOfCell(cell, shape, borderOf(element.findAncestor('table')!, 'tableBorder'), borderOf(element, 'tableCellBorder'));
  const alignment = text('tableCellVerticalAlignment') ?? '';
  return make('tcPr', {}, [
    ooxmlEl('tcW', { w: widthOf(cell, widths), type: 'dxa' }),
    ...(columnEnd - column > 1 ? [ooxmlEl('gridSpan', { val: columnEnd - column })] : []),
    ...(rowEnd - row > 1 ? [ooxmlEl('vMerge', isFirst ? { val: 'restart' } : {})] : []),
    make('tcBorders', {}, writeLines(lines)),
    ooxmlEl('vAlign', { val: alignment === 'top' || alignment === 'bottom' ? alignment : 'center' }),
  ]);
}

function borderOf(element: ModelElement, prefix: 'tableBorder' | 'tableCellBorder'): TableLine | undefined {
  const [style, width, color] = ['Style', 'Width', 'Color'].map((name) => element.getAttribute(prefix + name) as string | undefined);
  return style === undefined ? undefined : makeLine(style, width, color);
}

const widthOf = ({ column, columnEnd }: CellPlace, widths: readonly number[]): number =>
  widths.slice(column, columnEnd).reduce((sum, width) => sum + width, 0);

/** The width of each column, in twips. As on the page, the first row counts where the user has not dragged a column. */
function findWidths({ textWidth }: TextWriter, table: ModelElement, cells: readonly TableCell[], columns: number, width: string): number[] {
  const { w, type } = makeWidth(width);
  const whole = type === 'dxa' ? w : (textWidth * w) / 5000;
  const [group] = childrenOf(table, 'tableColumnGroup');
  const dragged = group ? childrenOf(group, 'tableColumn').map((column) => readLength(String(column.getAttribute('columnWidth')))[0]) : [];
  if (dragged.length === columns && dragged.every(Boolean)) return shareOut(whole, dragged);
  const shares = Array.from({ length: columns }, (): number | undefined => undefined);
  for (const { element, row, column, columnEnd } of cells) {
    const own = element.getAttribute('tableCellWidth') as string | undefined;
    if (row || !own) continue;
    const cell = makeWidth(own);
    shares.fill((cell.type === 'dxa' ? cell.w / whole : cell.w / 5000) / (columnEnd - column), column, columnEnd);
  }
  const rest = Math.max(0, 1 - shares.reduce<number>((sum, share = 0) => sum + share, 0)) / shares.filter((share) => !share).length;
  return shareOut(
    whole,
    shares.map((share) => share || rest || 1 / columns),
  );
}

function shareOut(whole: number, shares: readonly number[]): number[] {
  const total = shares.reduce((sum, share) => sum + share, 0);
  return shares.map((share) => Math.round((whole * share) / total));
}

function make(name: string, attributes: Readonly<Record<string, unknown>>, children: readonly Element[]): Element {
  const element = ooxmlEl(name, attributes);
  element.append(...children);
  return element;
}
