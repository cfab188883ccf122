/** Drawings as files for others. What could not be drawn is reported, so that nobody files an incomplete document. */
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { Sheet } from '../figures/sheet.ts';

export interface ExportedDrawings<File> {
  readonly file: File;
  /** Numbers of sheets that are incomplete in the file; tell the user. */
  readonly failedSheets: readonly number[];
}

export interface FigureExports {
  /** One portrait page per sheet, with searchable text. `debugTextLayer` draws that text visibly. */
  exportFiguresToPdf(services: DrawingDocument, options?: { readonly debugTextLayer?: boolean }): Promise<ExportedDrawings<Uint8Array>>;
  /** The text of an SVG file that Visio opens for editing. */
  exportSheetAsVisioSvg(sheet: Sheet): Promise<string>;
  /** One `.vsdx` with a page per sheet; save it with DEFLATE. */
  exportVsdx(drawings: DrawingsService): Promise<ExportedDrawings<ZipArchive>>;
  /** Replaces the addresses of linked pictures by their data. A picture that can't be had stays linked and is reported. */
  inlineSvgImages(root: SVGElement, transform?: (picture: Blob) => Blob | Promise<Blob>): Promise<void>;
  /** White, at `pixelRatio` device pixels per drawing pixel; "landscape" is turned onto a portrait canvas. */
  toCanvasContext(
    svg: SVGSVGElement,
    options: {
      readonly orientation: 'portrait' | 'landscape';
      readonly stylesheet: string;
      readonly area: { readonly width: number; readonly height: number };
      readonly pixelRatio?: number;
    },
  ): Promise<CanvasRenderingContext2D>;
}
