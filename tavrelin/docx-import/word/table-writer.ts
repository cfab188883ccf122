/** Puts the paragraphs of Word tables into HTML tables, which come into being with their first paragraph. */
import type { Docx } from '../../docx-library/docx.ts';
import { convertWordTable, type ConvertedTable } from './word-tables.ts';

export class TableWriter {
  private readonly docx: Docx;
  private readonly tables = new Map<Element, ConvertedTable>();

  constructor(docx: Docx) {
    this.docx = docx;
  }

  /** The HTML cell for a paragraph of a Word table; a new table goes to the end of `body`. Nothing for paragraphs in the open. */
  findCell(wp: Element, body: Element): HTMLTableCellElement | undefined {
    const wordCell = outermostCell(wp);
    const wordTable = wordCell?.closest('*|tbl');
    if (!wordCell || !wordTable) return undefined;
    let converted = this.tables.get(wordTable);
    if (!converted) {
      const { left, right } = this.docx.getPageMargins(wp);
      converted = convertWordTable(wordTable, this.docx.getPageSize(wp).width - left - right, this.docx);
      this.tables.set(wordTable, converted);
      body.append(converted.table);
    }
    return converted.cellFor(wordCell);
  }
}

/** Our tables hold no others: the paragraphs of an inner one stand in the cell around it. */
export function outermostCell(wp: Element): Element | null {
  let cell = wp.closest('*|tc');
  for (let outer = cell; outer; outer = outer.parentElement!.closest('*|tc')) cell = outer;
  return cell;
}
