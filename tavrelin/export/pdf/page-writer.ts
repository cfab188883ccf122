/** Puts strips on pages, with header and footer around them. */
import type { jsPDF } from 'jspdf';
import { pause } from '../../common/in-steps.ts';
import { formatCounter } from '../../docx-library/formatting/counter-formats.ts';
import { stack, type BlockLayout, type Strip } from './lay-out-blocks.ts';
import type { PrintedSection, TextLook } from './print-blocks.ts';

/** A row that takes more of a page than this may go on on the next. */
const HIGHEST_ROW = 1 / 3;
const LINE_NUMBER_GAP = 18;
/** By which columns grow until all text is in them. */
const LINE_STEP = 6;
const lineNumberLook: TextLook = { family: 'serif', bold: false, italic: false, size: 9, underline: false, strike: false, rise: 0 };

export class PageWriter {
  private readonly pdf: jsPDF;
  private readonly layout: BlockLayout;
  private section!: PrintedSection;
  private isFirstPageOfSection = true;
  private pageCount = 0;
  private number = 0;
  /** Where the text of the page begins and ends, and where it has come to. */
  private top = 0;
  private bottom = 0;
  private y = 0;
  /** The room below the last strip. */
  private below = 0;
  private isEmpty = true;
  private lineCount = 0;

  constructor(pdf: jsPDF, layout: BlockLayout) {
    this.pdf = pdf;
    this.layout = layout;
  }

  /** The page gets its turn after each block. */
  async write(sections: readonly PrintedSection[]): Promise<void> {
    for (const section of sections) {
      this.section = section;
      if (!this.pageCount || !section.isContinuous) {
        if (section.firstNumber !== undefined) this.number = section.firstNumber - 1;
        this.isFirstPageOfSection = true;
        this.startPage();
      }
      if (section.columns > 1) {
        this.placeInColumns(section);
        continue;
      }
      let group: Strip[] = [];
      for (const block of section.blocks) {
        await pause();
        for (const strip of this.layout.layOut([block], this.textWidth)) {
          group.push(strip);
          if (strip.keepsNext) continue;
          this.placeGroup(group);
          group = [];
        }
      }
      this.placeGroup(group);
    }
  }

  private get textWidth(): number {
    const { width, margins } = this.section;
    return width - margins.left - margins.right;
  }

  private startPage(): void {
    const { pdf, section } = this;
    const { width, height, margins, firstPage, banners } = section;
    if (this.pageCount) pdf.addPage([width, height], width > height ? 'landscape' : 'portrait');
    this.pageCount++;
    this.number++;
    this.layout.pageNumber = formatCounter(section.numberFormat, this.number) ?? String(this.number);
    const { header, footer } = (this.isFirstPageOfSection && firstPage) || banners;
    this.isFirstPageOfSection = false;
    const [headerStrips, footerStrips] = [header, footer].map((blocks) => this.layout.layOut(blocks, this.textWidth)) as [Strip[], Strip[]];
    const headerEnd = this.draw(headerStrips, margins.header);
    const footerStart = height - margins.footer - stack(footerStrips).height;
    this.draw(footerStrips, footerStart);
    this.top = headerStrips.length ? Math.max(margins.top, headerEnd) : margins.top;
    this.bottom = Math.min(height - margins.bottom, footerStrips.length ? footerStart : Infinity);
    this.y = this.top;
    this.below = 0;
    this.isEmpty = true;
    this.lineCount = 0;
  }

  private draw(strips: readonly Strip[], top: number): number {
    const { tops, height } = stack(strips);
    for (const [index, strip] of strips.entries()) strip.draw(this.section.margins.left, top + tops[index]!);
    return top + height;
  }

  private placeGroup(strips: readonly Strip[]): void {
    const [first] = strips;
    if (!first) return;
    const { tops } = stack(strips);
    const height = tops.at(-1)! + strips.at(-1)!.height - first.above;
    const isBetterOnNext = this.y + this.roomAbove(first) + height > this.bottom && height <= this.bottom - this.top;
    if (!this.isEmpty && (first.startsPage || (isBetterOnNext && !first.cut))) this.startPage();
    for (const strip of strips) this.place(strip);
  }

  /** None where a page begins by itself. */
  private roomAbove({ above, startsPage }: Strip): number {
    return this.isEmpty ? (startsPage || this.pageCount === 1 ? above : 0) : Math.max(this.below, above);
  }

  private place(strip: Strip): void {
    const isHigh = strip.height > (this.bottom - this.top) * HIGHEST_ROW;
    let rest = strip;
    for (;;) {
      const room = this.bottom - this.y - this.roomAbove(rest);
      if (rest.height <= room + 0.01) break;
      const halves = isHigh ? rest.cut?.(room) : undefined;
      if (halves) this.put(halves[0]);
      else if (this.isEmpty) break; // it is higher than a page
      this.startPage();
      if (halves) rest = { ...halves[1], ...(strip.heading && { heading: strip.heading }) };
    }
    this.put(rest);
  }

  private put(strip: Strip): void {
    const above = this.roomAbove(strip);
    if (this.isEmpty && strip.heading?.length) this.y = this.draw(strip.heading, this.y);
    strip.draw(this.section.margins.left, this.y + above);
    if (strip.isTextLine) this.countLine(this.y + above + strip.height);
    this.y += above + strip.height;
    this.below = strip.below;
    this.isEmpty = false;
  }

  /** The columns of the last page are about as high as each other. */
  private placeInColumns({ blocks, columns, columnGap, margins }: PrintedSection): void {
    const width = (this.textWidth - columnGap * (columns - 1)) / columns;
    let rest = this.layout.layOut(blocks, width);
    while (rest.length) {
      const start = this.y + this.roomAbove(rest[0]!);
      const room = this.bottom - start;
      const fill = (height: number) => fillColumns(rest, columns, height, this.isEmpty);
      let height = Math.min(room, stack(rest).height / columns);
      while (height < room && fill(height).flat().length < rest.length) height = Math.min(room, height + LINE_STEP);
      const filled = fill(height);
      for (const [index, strips] of filled.entries()) {
        const { tops } = stack(strips);
        for (const [place, strip] of strips.entries())
          strip.draw(margins.left + index * (width + columnGap), start + tops[place]! - strips[0]!.above);
      }
      rest = rest.slice(filled.flat().length);
      this.y = start + Math.max(0, ...filled.map((strips) => stack(strips).height - (strips[0]?.above ?? 0)));
      this.below = 0;
      this.isEmpty = false;
      if (rest.length) this.startPage();
    }
  }

  private countLine(bottom: number): void {
    if (!this.section.hasLineNumbers || ++this.lineCount % 5) return;
    const text = String(this.lineCount);
    const x = this.section.margins.left - LINE_NUMBER_GAP - this.layout.widthOf(text, lineNumberLook);
    this.layout.drawText(text, lineNumberLook, x, bottom - 3, 0);
  }
}

/** An empty page takes a strip that is higher than itself. */
function fillColumns(strips: readonly Strip[], columns: number, height: number, takesAny: boolean): Strip[][] {
  let from = 0;
  return Array.from({ length: columns }, () => {
    const rest = strips.slice(from);
    const { tops } = stack(rest);
    const over = rest.findIndex((strip, index) => tops[index]! - rest[0]!.above + strip.height > height + 0.01);
    const count = over < 0 ? rest.length : Math.max(over, takesAny ? 1 : 0);
    from += count;
    return rest.slice(0, count);
  });
}

export const linesNeed = (sections: readonly PrintedSection[]): TextLook[] =>
  sections.some(({ hasLineNumbers }) => hasLineNumbers) ? [lineNumberLook] : [];
