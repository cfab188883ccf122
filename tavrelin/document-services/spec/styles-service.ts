/** Page margins, page numbers and the Word style parts of the document. */
import type { DocumentService, DocumentServiceEvents } from '../base/document-service.ts';

export const pageNumberFormats = [
  'cardinalText',
  'decimal',
  'decimalEnclosedCircle',
  'decimalEnclosedFullstop',
  'decimalEnclosedParen',
  'decimalZero',
  'lowerLetter',
  'lowerRoman',
  'none',
  'ordinalText',
  'upperLetter',
  'upperRoman',
] as const;
export type PageNumberFormat = (typeof pageNumberFormats)[number];

export interface PageSides {
  top: number;
  right: number;
  bottom: number;
  left: number;
  /** Distance from the edge of the page. */
  header: number;
  footer: number;
}

/** In twips (1/1440 inch). */
export interface PageMargins extends PageSides {
  /** In pixels, 15 twips each. */
  readonly pixelData: Readonly<PageSides>;
  toJSON(): PageSides;
}

/** In twips; about 2 cm, 2.5 cm on the left. */
export const defaultPageMargins: Readonly<PageSides> = { top: 1134, right: 1134, bottom: 1134, left: 1418, header: 705, footer: 705 };

/** Setting a property marks the document changed. */
export interface StylesService extends DocumentService<DocumentServiceEvents & { marginsChanged: [] }> {
  readonly margins: PageMargins;
  pageNumberStart: number;
  pageNumberFmt: PageNumberFormat;
  styleXml: string;
  numberingXml: string;
  headerXml: string;
  footerXml: string;
}
