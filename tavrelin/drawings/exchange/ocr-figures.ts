/**
 * Puts scanned drawing sheets behind the document's figures, and its own labels and part numbers over the printed ones.
 * Figures and parts exist already, from the text of the application; text recognition says where they are printed.
 */
import type { LayoutPage, LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import type { Box } from '../cells/box-geometry.ts';
import type { Size } from '../cells/cell-attributes.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Figure } from '../figures/figure.ts';
import {
  findFiguresInAzureOcrPage,
  Rect,
  replaceFigureLabels,
  replacePartNumberLabels,
  spreadFigureLabels,
  type MapPolygon,
} from './ocr-labels.ts';
import { addPageToFigure, importPdfDrawings, pageMargins, RENDER_SCALE, sheetPixels, type ImportedPage } from './pdf-drawings.ts';
import type { PdfPreview } from './pdf-preview.ts';

/** Places the selected pages. True when their captions were found, and in order. */
export async function importFiguresWithOcr(services: DrawingDocument, preview: PdfPreview, result?: LayoutResult): Promise<boolean> {
  const { drawings } = services;
  const numbers = [...preview.selectedPages];
  const ocrPages = numbers.map((number) => result?.pages[number - 1]);
  for (const [index, number] of numbers.entries()) {
    const angle = ocrPages[index]?.angle;
    if (angle !== undefined && Math.abs(angle) > 45 !== preview.rotatedPages.has(number)) await preview.rotatePage(number);
  }
  const pages = await importPdfDrawings(preview);
  const shown = ocrPages.map((page) => (page ? figuresOnPage(page, drawings.figures) : []));
  const isComplete = areInOrder(shown.flat());
  let last = -1;
  for (const [index, page] of pages.entries()) {
    const figures = shown[index]!;
    let figure: Figure | undefined;
    if (isComplete && figures.length) {
      figure = arrangePageFigures(drawings, figures, last + 1);
      last = drawings.figures.indexOf(figure);
    } else {
      last++;
      figure = drawings.figures[last]?.sheet.figures[0];
    }
    const isTurned = preview.pageIsLandscape(numbers[index]!);
    await placePage(services, figure ?? drawings.addSheet().figures[0]!, page, isTurned, ocrPages[index]);
  }
  return isComplete;
}

const figuresOnPage = (page: LayoutPage, figures: readonly Figure[]): readonly Figure[] =>
  findFiguresInAzureOcrPage(page, figures)
    .map(({ figure }) => figure)
    .sort((a, b) => compareFigureNumbers(a.fullNumber, b.fullNumber));

const areInOrder = (figures: readonly Figure[]): boolean =>
  figures.length > 0 &&
  figures.every(({ fullNumber }, index) => !index || compareFigureNumbers(figures[index - 1]!.fullNumber, fullNumber) < 0);

/** 2 < 2A < 2B < 10 */
export function compareFigureNumbers(a: string, b: string): number {
  const [first, second] = [a, b].map((text) => /(\d+)(\D*)/.exec(text));
  if (!first || !second) return a.localeCompare(b);
  return Number(first[1]) - Number(second[1]) || first[2]!.localeCompare(second[2]!);
}

/** Brings the figures of a page onto one sheet, with those before them that no page shows. Gives the last. */
function arrangePageFigures(drawings: DrawingsService, found: readonly Figure[], start: number): Figure {
  const { figures } = drawings;
  const first = Math.min(start, figures.indexOf(found[0]!));
  const moving = figures.slice(first, figures.indexOf(found.at(-1)!) + 1);
  return moving.reduce((previous, figure) => {
    if (figure.sheet !== previous.sheet) figure.moveTo(previous.sheet, previous);
    return figure;
  });
}

async function placePage(
  services: DrawingDocument,
  figure: Figure,
  page: ImportedPage,
  isTurned: boolean,
  ocr: LayoutPage | undefined,
): Promise<void> {
  const cell = await addPageToFigure(services.media, figure, page);
  cell.isLocked = true;
  if (!ocr) return;
  const { sheet } = figure;
  const { width, height } = page.meta.metrics.viewportSize;
  const paper = { width: width / RENDER_SCALE, height: height / RENDER_SCALE };
  const map = mapOntoPicture(ocr, paper, { ...cell.position, ...cell.size }, isTurned);
  const captions = findFiguresInAzureOcrPage(ocr, sheet.figures);
  services.drawings.drawTogether(() => {
    replaceFigureLabels(captions, map);
    spreadFigureLabels(sheet);
    replacePartNumberLabels(services, ocr, sheet, map, captions, figure);
  });
}

/** The picture lacks the margins of the printed page, and was turned after they had been cut off. */
function mapOntoPicture(ocr: LayoutPage, paper: Size, picture: Box, isTurned: boolean): MapPolygon {
  const { top, left } = pageMargins(1);
  return (polygon) => {
    const box = Rect.fromOcrPolygon(ocr, polygon, paper.width, paper.height);
    const [x, y, width, height] = [box.x - left, box.y - top, box.width, box.height].map(sheetPixels) as [number, number, number, number];
    return isTurned
      ? { position: { x: picture.x + picture.width - y - height, y: picture.y + x }, size: { width: height, height: width } }
      : { position: { x: picture.x + x, y: picture.y + y }, size: { width, height } };
  };
}
