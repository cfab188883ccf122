/** Puts the paragraphs of Word tables into HTML tables, which come into being with their first paragraph. */
import type { Docx } from '../../docx-library/docx.ts';
import type { WordAnnotation } from '../../docx-library/word-html.ts';
import { convertWordTable, mergeOf, type ChangedRow, type ConvertedTable } from './word-tables.ts';

export class TableWriter {
  private readonly docx: Docx;
  private readonly tables = new Map<Element, ConvertedTable>();
  private readonly changedRows: ChangedRow[];

  /** Adds to the list what it finds. */
  constructor(docx: Docx, changedRows: ChangedRow[]) {
    this.docx = docx;
    this.changedRows = changedRows;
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
      this.changedRows.push(...converted.changedRows);
    }
    return converted.cellFor(wordCell);
  }
}

/** Where the cell above goes on, Word has an empty paragraph that nobody sees. */
export function isFiller(wp: Element, p: Element, annotations: readonly WordAnnotation[]): boolean {
  const cell = outermostCell(wp);
  const isBreak = (each: WordAnnotation) => each.type !== 'comment' && !each.text && !each.locator.text;
  return !!cell && mergeOf(cell) === 'continue' && !p.textContent.trim() && !p.querySelector('img, math') && annotations.every(isBreak);
}

/** Our tables hold no others: the paragraphs of an inner one stand in the cell around it. */
export function outermostCell(wp: Element): Element | null {
  let cell = wp.closest('*|tc');
  for (let outer = cell; outer; outer = outer.parentElement!.closest('*|tc')) cell = outer;
  return cell;
}
