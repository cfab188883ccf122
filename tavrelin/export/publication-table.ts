/** Tables of publications (CALS) as Word tables, with cells that span columns and rows. */
import { ooxmlEl } from '../docx-library/ooxml-functions.ts';

/** In twips: the text of an A4 page. */
const TABLE_WIDTH = 9010;

/** A cell whose rows below are still to come. */
interface Merge {
  readonly span: number;
  rows: number;
}

export function publicationTable(element: Element, toBlocks: (entry: Element) => readonly Element[]): Element {
  const group = element.getElementsByTagName('cals:tgroup')[0];
  if (!group) throw new Error('Table missing cals:tgroup');
  const columns = childrenOf(group, 'cals:colspec');
  if (!columns.length) throw new Error('Table has no cals:colspec');
  const widths = columnWidths(columns.map((column) => Number(column.getAttribute('cals:colwidth'))));

  const look = { val: '04A0', firstRow: 1, lastRow: 0, firstColumn: 1, lastColumn: 0, noHBand: 0, noVBand: 1 };
  const properties = [ooxmlEl('tblStyle', { val: 'TableGrid' }), ooxmlEl('tblW', { w: 0, type: 'auto' }), ooxmlEl('tblLook', look)];
  const table = make('tbl', make('tblPr', ...properties), make('tblGrid', ...widths.map((w) => ooxmlEl('gridCol', { w }))));
  const merges: (Merge | undefined)[] = [];
  for (const part of ['cals:thead', 'cals:tbody'])
    for (const row of childrenOf(group, part).flatMap((rows) => childrenOf(rows, 'cals:row')))
      table.append(make('tr', make('trPr', ooxmlEl('tblHeader', { val: false })), ...rowCells(row, widths, merges, toBlocks)));
  return table;
}

/** By their shares where every column has one; the last takes what rounding leaves over. */
export function columnWidths(shares: readonly number[]): number[] {
  const isKnown = shares.every((share) => Number.isInteger(share) && share > 0);
  const total = shares.reduce((sum, share) => sum + share, 0);
  const widths = shares.map((share) => Math.floor(isKnown ? (share / total) * TABLE_WIDTH : TABLE_WIDTH / shares.length));
  widths[widths.length - 1]! += TABLE_WIDTH - widths.reduce((sum, width) => sum + width, 0);
  return widths;
}

function rowCells(
  row: Element,
  widths: readonly number[],
  merges: (Merge | undefined)[],
  toBlocks: (entry: Element) => readonly Element[],
): Element[] {
  const entries = childrenOf(row, 'cals:entry');
  const cells: Element[] = [];
  for (let column = 0; column < widths.length;) {
    const merge = merges[column];
    const entry = merge?.rows ? undefined : entries.shift();
    if (!merge?.rows && !entry) {
      column++; // a short row; cells from above may still go on behind it
      continue;
    }
    const span = entry ? Math.min(spanOf(entry), widths.length - column) : merge!.span;
    const rowsBelow = entry ? Number(entry.getAttribute('cals:morerows')) || 0 : merge!.rows - 1;
    merges[column] = { span, rows: rowsBelow };
    const width = widths.slice(column, column + span).reduce((sum, each) => sum + each, 0);
    const verticalMerge = entry ? rowsBelow > 0 && 'restart' : 'continue';
    cells.push(tableCell(width, span, verticalMerge, entry ? toBlocks(entry) : []));
    column += span;
  }
  return cells;
}

function spanOf(entry: Element): number {
  const [start, end] = ['cals:namest', 'cals:nameend'].map((name) => Number(/^col(\d+)$/.exec(entry.getAttribute(name) ?? '')?.[1]));
  return end! > start! ? end! - start! + 1 : 1;
}

function tableCell(width: number, span: number, verticalMerge: string | false, blocks: readonly Element[]): Element {
  const border = { val: 'single', sz: 8, space: 0, color: '000000' };
  const properties = make(
    'tcPr',
    ooxmlEl('tcW', { w: width, type: 'dxa' }),
    ...(span > 1 ? [ooxmlEl('gridSpan', { val: span })] : []),
    ...(verticalMerge ? [ooxmlEl('vMerge', { val: verticalMerge })] : []),
    make('tcBorders', ...['top', 'left', 'bottom', 'right'].map((side) => ooxmlEl(side, border))),
    ooxmlEl('vAlign', { val: 'center' }),
  );
  // a cell that does not end with a paragraph makes the file unreadable
  const needsParagraph = blocks.at(-1)?.localName !== 'p';
  return make('tc', properties, ...blocks, ...(needsParagraph ? [make('p', ooxmlEl('r'))] : []));
}

function make(name: string, ...children: readonly Element[]): Element {
  const element = ooxmlEl(name);
  element.append(...children);
  return element;
}

const childrenOf = (parent: Element, name: string): Element[] => [...parent.children].filter(({ nodeName }) => nodeName === name);
