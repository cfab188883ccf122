/** Figure captions and part numbers that text recognition found on drawing pages, and the cells placed over them. */
import type { LayoutLine, LayoutPage, LayoutResult, LayoutWord, Polygon } from '../../../lib/service-interfaces/layout-result.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { Point, Size } from '../cells/cell-attributes.ts';
import type { Figure } from '../figures/figure.ts';
import type { PdfPreview } from './pdf-preview.ts';
import type { Sheet } from '../figures/sheet.ts';

export interface FoundCaption {
  readonly figure: Figure;
  readonly line: LayoutLine;
  /** The words inside the line. */
  readonly words: readonly LayoutWord[];
}

/** From the page of the recognition to the sheet. */
export type MapPolygon = (polygon: Polygon) => { readonly position: Point; readonly size: Size };

export interface OcrFigureFunctions {
  /** Places the selected pages; the figures exist already. True when every caption was found, in order. */
  importFiguresWithOcr(services: DrawingDocument, preview: PdfPreview, result?: LayoutResult): Promise<boolean>;
  findFiguresInAzureOcrPage(page: LayoutPage, figures: readonly Figure[]): readonly FoundCaption[];
  replaceFigureLabels(captions: readonly FoundCaption[], map: MapPolygon): void;
  /** Parts that no figure of the sheet has are added to the fallback's series. */
  replacePartNumberLabels(
    services: DrawingDocument,
    page: LayoutPage,
    sheet: Sheet,
    map: MapPolygon,
    captions: readonly FoundCaption[],
    fallback: Figure,
  ): void;
}
