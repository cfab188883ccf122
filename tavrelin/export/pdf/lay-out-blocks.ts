/** Cuts content into strips, which a page takes as a whole: lines of text and rows of tables. */
import type { jsPDF } from 'jspdf';
import { alignLine, breakLines, isPicture, type LinePart, type Measures } from './break-lines.ts';
import { replaceMissingLetters } from './missing-letters.ts';
import type { PdfFonts } from './pdf-fonts.ts';
import type { Block, CellLine, ParagraphBlock, PicturePiece, TableBlock, TableCell, TextLook } from './print-blocks.ts';

export interface Strip {
  /** The greater one counts of this room and that below the strip before. */
  readonly above: number;
  readonly height: number;
  readonly below: number;
  /** Stands on one page with the next strip. */
  readonly keepsNext: boolean;
  readonly startsPage: boolean;
  readonly isTextLine: boolean;
  /** Rows that every page of a table repeats. */
  readonly heading?: readonly Strip[];
  draw(left: number, top: number): void;
  /** For a row that is too high for a page. */
  cut?(height: number): readonly [Strip, Strip] | undefined;
}

/** The PDF library would turn Hebrew words, which are in their places already. */
const AS_SEEN = { isInputVisual: true, isOutputVisual: true };

/** Left and right of the text in a cell. */
const CELL_PADDING = 5.4;

/** Above a picture, which may be a formula below the line of a table. */
const PICTURE_GAP = 1.5;

export class BlockLayout implements Measures {
  pageNumber = '1';
  private readonly pdf: jsPDF;
  private readonly fonts: PdfFonts;
  /** Names of pictures that the PDF has already. */
  private readonly pictures = new Map<Uint8Array, string>();

  constructor(pdf: jsPDF, fonts: PdfFonts) {
    this.pdf = pdf;
    this.fonts = fonts;
  }

  widthOf(text: string, look: TextLook): number {
    return this.fonts.widthOf(text, look);
  }

  layOut(blocks: readonly Block[], width: number): Strip[] {
    return blocks.flatMap((block) => ('rows' in block ? this.layOutTable(block) : this.layOutParagraph(block, width)));
  }

  private layOutParagraph(paragraph: ParagraphBlock, width: number): Strip[] {
    const { spacing, above, below, keepsNext, startsPage, alignment } = paragraph;
    const pieces = replaceMissingLetters(paragraph.pieces, this.fonts);
    const lines = breakLines({ ...paragraph, pieces }, width, this);
    return lines.map((line, index): Strip => {
      const parts = alignLine(line, alignment);
      const looks = parts.length ? parts.map(({ look }) => look) : [paragraph.look];
      const pictures = parts.flatMap(({ content }) => (isPicture(content) ? content : []));
      const texts = looks.map((look) => this.fonts.lineOf(look));
      const textHeight = Math.max(...texts.map(({ height }) => height));
      const ascent = Math.max(
        ...texts.map((text) => text.ascent),
        ...pictures.map((picture) => picture.height - picture.depth + PICTURE_GAP),
      );
      // what a line has beyond its text stands below it
      const depth = Math.max(...texts.map((text) => text.height - text.ascent), ...pictures.map((picture) => picture.depth));
      return {
        above: index ? 0 : above,
        height: ascent + depth + textHeight * (spacing - 1),
        below: index === lines.length - 1 ? below : 0,
        // never a single line of a paragraph at the end or at the top of a page
        keepsNext: keepsNext || (lines.length > 1 && (index === 0 || index === lines.length - 2)),
        startsPage: startsPage && index === 0,
        isTextLine: true,
        draw: (left, top) => this.drawLine(parts, left, top + ascent),
      };
    });
  }

  /** Neighbours that look the same are one text, so that words can be searched. */
  private drawLine(parts: readonly LinePart[], left: number, baseline: number): void {
    for (let index = 0; index < parts.length; index++) {
      const { content, look, x, width } = parts[index]!;
      if (typeof content !== 'string') {
        this.drawPicture(content, left + x, baseline);
        if (content.word) this.fonts.unseenText.write(content.word, { x: left + x, y: baseline, width, size: look.size });
        continue;
      }
      let text = content;
      let end = x + width;
      for (let next = parts[index + 1]; next; next = parts[index + 1]) {
        if (typeof next.content !== 'string' || next.look !== look || Math.abs(next.x - end) > 0.01) break;
        text += next.content;
        end = next.x + next.width;
        index++;
      }
      // the line below spread words has no gaps
      const following = parts[index + 1];
      this.drawText(text, look, left + x, baseline, (following?.look === look ? following.x : end) - x);
    }
  }

  drawText(text: string, look: TextLook, x: number, baseline: number, width: number): void {
    const { pdf, fonts } = this;
    const y = baseline - look.rise;
    if (look.highlight) {
      pdf.setFillColor(look.highlight);
      pdf.rect(x, y - 0.9 * look.size, width, 1.15 * look.size, 'F');
      pdf.setFillColor('#000000');
    }
    fonts.use(look);
    // one letter of a font can be read as one character only
    pdf.text(text.replaceAll('\u00a0', ' ').replace(/[\u2010\u2011]/g, '-'), x, y, AS_SEEN);
    for (const [isThere, place] of [
      [look.underline, 0.1],
      [look.strike, -0.27],
    ] as const) {
      if (!isThere) continue;
      pdf.setLineWidth(look.size / 20);
      pdf.line(x, y + place * look.size, x + width, y + place * look.size);
    }
  }

  private drawPicture({ picture, width, height, depth }: PicturePiece, x: number, baseline: number): void {
    const known = this.pictures.get(picture);
    const name = known ?? `picture-${this.pictures.size}`;
    this.pictures.set(picture, name);
    this.pdf.addImage(picture, picture[0] === 0xff ? 'JPEG' : 'PNG', x, baseline + depth - height, width, height, name, 'FAST');
  }

  private layOutTable({ rows }: TableBlock): Strip[] {
    const cells = rows.map((row) => row.cells.map((cell) => ({ cell, strips: this.layOut(cell.blocks, cell.width - 2 * CELL_PADDING) })));
    const heights = cells.map((row) => Math.max(4, ...row.filter(({ cell }) => cell.rows === 1).map(cellHeight)));
    for (const [index, row] of cells.entries())
      for (const content of row) {
        const last = index + content.cell.rows - 1;
        const missing = cellHeight(content) - heights.slice(index, last + 1).reduce((sum, height) => sum + height, 0);
        if (missing > 0) heights[last]! += missing;
      }
    /** Whether a cell goes on in the row below. */
    const isMerged = rows.map((_, index) =>
      rows.some((row, from) => row.cells.some((cell) => from <= index && from + cell.rows - 1 > index)),
    );
    const strips = cells.map((row, index): Strip => {
      const placed = row.map(({ cell, strips: content }) => ({
        cell,
        strips: content,
        height: heights.slice(index, index + cell.rows).reduce((sum, height) => sum + height, 0),
      }));
      return this.makeRow(placed, heights[index]!, rows[index]!.isHeading || isMerged[index]!);
    });
    const headings = strips.slice(
      0,
      Math.max(
        0,
        rows.findIndex(({ isHeading }) => !isHeading),
      ),
    );
    return strips.map((strip, index) => (index > headings.length ? { ...strip, heading: headings } : strip));
  }

  private makeRow(cells: readonly PlacedCell[], height: number, keepsNext: boolean): Strip {
    const cut = (limit: number): readonly [Strip, Strip] | undefined => {
      const parts = cells.map(({ cell, strips }) => {
        const { tops } = stack(strips);
        const room = limit - lineRoom(cell.lines.top) - lineRoom(cell.lines.bottom);
        const over = strips.findIndex((strip, index) => tops[index]! + strip.height > room);
        const count = over < 0 ? strips.length : over;
        return [strips.slice(0, count), strips.slice(count)].map((content) => ({
          cell,
          strips: content,
          height: cellHeight({ cell, strips: content }),
        }));
      });
      if (parts.every(([first]) => !first!.strips.length)) return undefined;
      const rowOf = (half: 0 | 1) => {
        const own = parts.map((part) => part[half]!);
        const rowHeight = Math.max(4, ...own.map((part) => part.height));
        return this.makeRow(
          own.map((part) => ({ ...part, height: rowHeight })),
          rowHeight,
          false,
        );
      };
      return [rowOf(0), rowOf(1)];
    };
    return {
      ...{ above: 0, height, below: 0, keepsNext, startsPage: false, isTextLine: false },
      ...(!keepsNext && { cut }),
      draw: (left, top) => {
        for (const placed of cells) this.drawCell(placed, left, top);
      },
    };
  }

  private drawCell({ cell, strips, height }: PlacedCell, left: number, top: number): void {
    const { tops, height: contentHeight } = stack(strips);
    const free = height - contentHeight - lineRoom(cell.lines.top) - lineRoom(cell.lines.bottom);
    const start = top + lineRoom(cell.lines.top) + (cell.placement === 'center' ? free / 2 : cell.placement === 'bottom' ? free : 0);
    const [x, bottom] = [left + cell.left - CELL_PADDING, top + height]; // its text stands in line with that around the table
    const right = x + cell.width;
    for (const [index, strip] of strips.entries()) strip.draw(x + CELL_PADDING, start + tops[index]!);
    this.drawBorder(cell.lines.top, x, top, right, top);
    this.drawBorder(cell.lines.left, x, top, x, bottom);
    this.drawBorder(cell.lines.bottom, x, bottom, right, bottom);
    this.drawBorder(cell.lines.right, right, top, right, bottom);
  }

  private drawBorder(line: CellLine | undefined, ...[x, y, endX, endY]: readonly [number, number, number, number]): void {
    if (!line) return;
    const { pdf } = this;
    pdf.setLineWidth(line.width);
    pdf.setDrawColor(line.color);
    pdf.setLineDashPattern([...line.dash], 0);
    pdf.line(x, y, endX, endY);
    pdf.setLineDashPattern([], 0);
    pdf.setDrawColor('#000000');
  }
}

interface PlacedCell {
  readonly cell: TableCell;
  readonly strips: readonly Strip[];
  readonly height: number;
}

/** Where each strip begins when the first one stands at 0 with its room above, and where the last one ends with its room below. */
export function stack(strips: readonly Strip[]): { readonly tops: readonly number[]; readonly height: number } {
  let below = 0;
  let end = 0;
  const tops = strips.map((strip) => {
    const top = end + Math.max(below, strip.above);
    end = top + strip.height;
    below = strip.below;
    return top;
  });
  return { tops, height: end + below };
}

const lineRoom = (line: CellLine | undefined): number => line?.width ?? 0;
const cellHeight = ({ cell: { lines }, strips }: Omit<PlacedCell, 'height'>): number =>
  stack(strips).height + lineRoom(lines.top) + lineRoom(lines.bottom);
