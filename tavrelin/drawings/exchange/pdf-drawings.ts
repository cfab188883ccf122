/** The selected pages of a PDF as pictures for sheets: cropped, turned, and sized as they are printed. */
import type { PDFPageProxy } from 'pdfjs-dist';
import { captureException } from '../../common/report.ts';
import type { MediaService } from '../../document-services/base/media-service.ts';
import type { Size } from '../cells/cell-attributes.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { ElementCell } from '../cells/cell.ts';
import { getPageMetrics } from '../cells/page-metrics.ts';
import type { Figure } from '../figures/figure.ts';
import { addImageToFigure } from './figure-pictures.ts';
import { drawPdfPage, readPdf, toPng, turnPicture } from './pdf-file.ts';
import type { PdfPreview } from './pdf-preview.ts';

export interface ImportedPage {
  /** PNG. */
  readonly img: File;
  readonly meta: {
    readonly metrics: {
      readonly isLandscape: boolean;
      /** On the sheet, in pixels; undefined when the paper was not recognised. */
      readonly pageSize: Size | undefined;
      /** Rendered at `RENDER_SCALE`, before any turn. */
      readonly viewportSize: Size;
    };
    /** For the new element; the caller adds its position. */
    readonly attrs: { readonly size?: Size };
  };
}

export const RENDER_SCALE = 3;
const POINTS_PER_INCH = 72;
/** Pages are scanned or rounded: no paper has exactly its sides. Those of published US patents are 7 % narrower than A4. */
const TOLERANCE = 0.01;
const SIZE_TOLERANCE = 0.08;

/** Around the drawing area of a printed patent. In points; at a scale, in pixels of a page that was drawn at it. */
export const pageMargins = (scale: number) => {
  const [top, bottom, left, right] = [25, 10, 25, 15].map((mm) => ((mm * POINTS_PER_INCH) / 25.4) * scale) as [
    number,
    number,
    number,
    number,
  ];
  return { top, bottom, left, right } as const;
};

/** From points to pixels of a sheet. */
export const sheetPixels = (points: number): number => (points / POINTS_PER_INCH) * 2.54 * pixelsPerCm;

/** Behind everything on the figure's sheet, in its middle. A page of known paper turns the sheet. */
export async function addPageToFigure(media: MediaService, figure: Figure, { img, meta }: ImportedPage): Promise<ElementCell> {
  const { isLandscape, pageSize } = meta.metrics;
  if (pageSize) figure.sheet.setLandscape(isLandscape);
  const { width, height } = figure.canvas;
  const attributes = { ...meta.attrs, position: { x: width / 2, y: height / 2 } };
  const { cell } = await addImageToFigure(img, attributes, 'background', (file) => media.createMediaFile(file), figure);
  return cell;
}

/** In the order of the selection. */
export async function importPdfDrawings(preview: PdfPreview): Promise<ImportedPage[]> {
  const { pdf: file, selectedPages } = preview;
  if (!file || !selectedPages.size) return [];
  try {
    return await readPdf(file, async (pdf) => {
      const pages: ImportedPage[] = [];
      for (const number of selectedPages) pages.push(await importPage(await pdf.getPage(number), number, preview));
      return pages;
    });
  } catch (error) {
    captureException(error, { message: 'Failed to import pdf drawings' });
    throw error;
  }
}

async function importPage(page: PDFPageProxy, number: number, preview: PdfPreview): Promise<ImportedPage> {
  const { width, height } = page.getViewport({ scale: RENDER_SCALE });
  const { top, bottom, left, right } = preview.cropsToDrawingArea ? pageMargins(RENDER_SCALE) : { top: 0, bottom: 0, left: 0, right: 0 };
  const area = { x: left, y: top, width: width - left - right, height: height - top - bottom };
  const upright = preview.cropsToDrawingArea ? printedSize(area) : sizeOnSheet({ width, height });
  const turn = preview.rotatedPages.get(number) ?? 0;
  const isTurned = preview.pageIsLandscape(number);
  const pageSize = upright && isTurned ? { width: upright.height, height: upright.width } : upright;
  const canvas = await drawPdfPage(page, RENDER_SCALE);
  const share = canvas.width / width; // a very large page is drawn less finely
  const drawn = { x: area.x * share, y: area.y * share, width: area.width * share, height: area.height * share };
  const picture = await toPng(turnPicture(canvas, turn, drawn), `Error fetching blob from ${turn ? 'rotated ' : ''}canvas`);
  return {
    img: new File([picture], '', { type: picture.type }),
    meta: {
      metrics: { isLandscape: width > height !== (isTurned && !!pageSize), pageSize, viewportSize: { width, height } },
      attrs: pageSize ? { size: pageSize } : {},
    },
  };
}

const printedSize = ({ width, height }: Size): Size => ({
  width: sheetPixels(width / RENDER_SCALE),
  height: sheetPixels(height / RENDER_SCALE),
});

/** A page of known paper fills the sheet as far as its proportions allow. */
function sizeOnSheet({ width, height }: Size): Size | undefined {
  const printed = printedSize({ width, height });
  const isNear = (side: number, other: number, tolerance: number) => Math.abs(side / other - 1) < tolerance;
  const isSame = ({ size }: { readonly size: Size }) =>
    isNear(width / height, size.width / size.height, TOLERANCE) ||
    (isNear(printed.width, size.width, SIZE_TOLERANCE) && isNear(printed.height, size.height, SIZE_TOLERANCE));
  const paper = [false, true].map((isA4) => getPageMetrics(isA4, width > height)).find(isSame);
  if (!paper) return undefined;
  const { contentRect } = paper;
  const scale = Math.min(contentRect.width / width, contentRect.height / height);
  return { width: width * scale, height: height * scale };
}
