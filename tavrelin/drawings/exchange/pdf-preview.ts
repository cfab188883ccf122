/** A PDF whose pages the user chooses and turns before they become figures. Page numbers count from 1. */
import type { Size } from '../cells/cell-attributes.ts';

export interface PdfPreview {
  readonly title: string;
  /** undefined until it has loaded. */
  readonly pdf: File | undefined;
  readonly pdfContent: readonly (readonly PdfTextItem[])[];
  /** PNG, as turned. */
  readonly pageImages: readonly Blob[];
  readonly alert: { readonly message: string; readonly status: 'error' | 'info' } | undefined;
  /** Imported in the order in which they were added. The dialog changes it directly. */
  readonly selectedPages: Set<number>;
  /** Degrees clockwise; only turned pages. */
  readonly rotatedPages: ReadonlyMap<number, 90 | 180 | 270>;
  readonly orderedSelectedPages: readonly number[];
  readonly isLoading: boolean;
  /** Only the drawing area is imported, without the margins of printed patents. */
  readonly cropsToDrawingArea: boolean;
  pageIsLandscape(page: number): boolean;
  loadPdf(file: File, textOnly?: boolean): Promise<void>;
  rotatePage(page: number): Promise<void>;
  error(message: string): void;
  info(message: string): void;
  resetAlert(): void;
}

/** Of a published patent; finds its drawing sheets itself. `rotatePage` only goes back and forth between upright and a quarter turn. */
export interface PatentPdfPreview extends PdfPreview {
  readonly cropsToDrawingArea: true;
  readonly publicationNumber: string | undefined;
  readonly patentTitle: string | undefined;
  loadUsPdfFromUrl(url: string): Promise<void>;
}

/** Position in points from the top left corner. */
export interface PdfTextItem extends Size {
  readonly x: number;
  readonly y: number;
  readonly str: string;
  readonly dir: string;
  readonly fontName: string;
}

export interface ImportedPage {
  /** PNG. */
  readonly img: File;
  readonly meta: {
    readonly metrics: {
      readonly isLandscape: boolean;
      /** On the sheet, in pixels; undefined when the paper was not recognised. */
      readonly pageSize: Size | undefined;
      /** Rendered at scale 3, before any turn. */
      readonly viewportSize: Size;
    };
    /** For the new element; the caller adds its position. */
    readonly attrs: { readonly size?: Size };
  };
}

/** In the order of the selection. */
export type ImportPdfDrawings = (preview: PdfPreview) => Promise<ImportedPage[]>;

/** Millimetres around the drawing area of a printed patent. */
export const patentPageMargins = { top: 25, bottom: 10, left: 25, right: 15 } as const;
