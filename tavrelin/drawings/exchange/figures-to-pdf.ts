/** All sheets as one PDF for filing: a portrait page per sheet, as a picture with searchable text over it. */
import type { jsPDF } from 'jspdf';
import { HiddenMeasureDiv } from '../../common/page/hidden-measure-div.ts';
import { captureException } from '../../common/report.ts';
import { inlineSvgImages } from '../canvas/inline-svg-images.ts';
import { getBundledFonts, getFontStylesheet } from '../canvas/font-files.ts';
import { loadDrawingFonts } from '../canvas/load-fonts.ts';
import { setAttributes } from '../canvas/svg-nodes.ts';
import type { Size } from '../cells/cell-attributes.ts';
import { drawingTextStyles } from '../cells/drawing-fonts.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { ExportedDrawings } from './figure-exports.ts';
import { finishPdf } from './finish-pdf.ts';
import { registerPdfFonts, renderTextElement, type FontRegistry } from './pdf-text-layer.ts';
import { hasAllPictures, toCanvasContext } from './svg-raster.ts';

export interface PdfPageOptions extends Size {
  readonly landscape: boolean;
  /** Printed above the sheet; may be empty. */
  readonly docketNumber: string;
  readonly fontStylesheet: string;
  /** Marks at two corners of the printable area. */
  readonly crossHairs?: boolean;
}

interface TextOptions {
  readonly debugTextLayer?: boolean | undefined;
}

/** Millimetres on a portrait page. */
export const portraitMargins = { top: 25, bottom: 10, left: 25, right: 15 } as const;
/** Device pixels for a pixel of the drawing: 300 dots per inch. */
export const PIXEL_RATIO = 3.125;
const HEADING_POINTS = 14;
const defaultFamily = drawingTextStyles.cell.fontFamily;

export async function exportFiguresToPdf(
  { caseData, drawings }: DrawingDocument,
  { debugTextLayer }: TextOptions = {},
): Promise<ExportedDrawings<Uint8Array>> {
  await loadDrawingFonts();
  const { isPageSizeA4: isA4, docketNumber } = caseData;
  const pdf = await createSheetPdf({ isA4 });
  const styles = Object.values(drawings.drawingTextStyles);
  const fonts = await getBundledFonts([defaultFamily, ...styles.map(({ fontFamily }) => fontFamily)]);
  const fontRegistry = registerPdfFonts(pdf, fonts, defaultFamily);
  const fontStylesheet = getFontStylesheet(fonts);
  const failedSheets: number[] = [];
  for (const sheet of drawings.sheets) {
    if (sheet.number > 1) pdf.addPage(formatOf(isA4), 'portrait');
    const options = { ...sheet.pageMetrics.clientSize, landscape: sheet.isLandscape, docketNumber, fontStylesheet };
    const isComplete = await exportSvgToPdf(sheet.getSvg(), options, pdf, { debugTextLayer, fontRegistry });
    if (!isComplete) failedSheets.push(sheet.number);
  }
  return { file: finishPdf(pdf), failedSheets };
}

/**
 * On the PDF's last page, with fonts of its own unless some are given. False when the sheet is not all there; the page keeps what could
 * be drawn.
 */
export async function exportSvgToPdf(
  svg: SVGSVGElement,
  { width, height, landscape, docketNumber, fontStylesheet, crossHairs }: PdfPageOptions,
  pdf: jsPDF,
  { debugTextLayer, fontRegistry: known }: TextOptions & { readonly fontRegistry?: FontRegistry } = {},
): Promise<boolean> {
  const fontRegistry = known ?? registerPdfFonts(pdf, await getBundledFonts([defaultFamily]), defaultFamily);
  const copy = svg.cloneNode(true) as SVGSVGElement;
  await inlineSvgImages(copy);
  setAttributes(copy, { width, height });
  if (docketNumber) drawHeading(pdf, docketNumber, fontRegistry.defaultFontName);
  const { top, bottom, left, right } = portraitMargins;
  const [pageWidth, pageHeight] = [pdf.internal.pageSize.getWidth(), pdf.internal.pageSize.getHeight()];
  if (crossHairs) drawCrossHairs(pdf, pageWidth, pageHeight, landscape);
  const holder = new HiddenMeasureDiv();
  holder.el.append(copy);
  try {
    const orientation = landscape ? 'landscape' : 'portrait';
    const { canvas } = await toCanvasContext(copy, {
      orientation,
      stylesheet: fontStylesheet,
      area: { width, height },
      pixelRatio: PIXEL_RATIO,
    });
    const [across, down] = landscape ? [height, width] : [width, height];
    const scale = Math.min((pageWidth - left - right) / across, (pageHeight - top - bottom) / down);
    pdf.addImage(await toJpeg(canvas), 'JPEG', left, top, across * scale, down * scale);
    const layer = { pdf, landscape, pageW: width, margins: portraitMargins, scale, fontRegistry, debugTextLayer };
    for (const text of copy.querySelectorAll('text')) renderTextElement(text, layer);
    return hasAllPictures(copy);
  } catch (error) {
    captureException(error, { message: 'A sheet is incomplete in the PDF' });
    return false;
  } finally {
    holder.destroy();
  }
}

/** Beside the page's own work, which the PDF writer's way would stop for a tenth of a second. */
async function toJpeg(canvas: HTMLCanvasElement): Promise<Uint8Array> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 1));
  if (!picture) throw new Error('The sheet could not be drawn');
  return new Uint8Array(await picture.arrayBuffer());
}

const formatOf = (isA4: boolean): 'a4' | 'letter' => (isA4 ? 'a4' : 'letter');

/** The writer of PDFs loads with the first one. */
export async function createSheetPdf({ isA4 }: { readonly isA4: boolean }): Promise<jsPDF> {
  const { jsPDF: Pdf } = await import('jspdf');
  return new Pdf({ orientation: 'portrait', unit: 'mm', format: formatOf(isA4), compress: true, putOnlyUsedFonts: true });
}

export function drawHeading(pdf: jsPDF, text: string, font: string): void {
  pdf.setFont(font, 'normal');
  pdf.setFontSize(HEADING_POINTS);
  pdf.text(text, portraitMargins.left, 11 + (HEADING_POINTS * 25.4) / 72, { align: 'left' });
}

/** At the first and the last corner of the sheet as it is read. */
export function drawCrossHairs(pdf: jsPDF, width: number, height: number, landscape: boolean): void {
  const { top, bottom, left, right } = portraitMargins;
  const [start, end] = landscape ? [width - right, left] : [left, width - right];
  pdf.setLineWidth(0.5);
  for (const [x, y] of [
    [start, top],
    [end, height - bottom],
  ] as const) {
    pdf.line(x, y - 4, x, y + 4);
    pdf.line(x - 4, y, x + 4, y);
  }
}
