/** The folder `styles`: page margins, page numbers and the Word parts of the document's style. */
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readRecord, type StoredRecord } from '../storage/stored-record.ts';
import type { PageSides } from '../base/page-dimensions.ts';

/**
 * The names a stored format may have. `readStyles` looks the stored value up here, so a name that
 * is not in the list is read as 'decimal'.
 */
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

/** `styles/index.json`. Margins are in twips. */
export interface StoredStylesIndex {
  readonly margins: PageSides;
  readonly pageNumber: { readonly start: number; readonly format: PageNumberFormat };
}

/**
 * A part whose file is missing has no key at all, while an empty file gives an empty string.
 */
export interface PageStyles extends StoredStylesIndex {
  readonly stylesXml?: string;
  readonly numberingXml?: string;
  readonly headerXml?: string;
  readonly footerXml?: string;
}

/** In twips; about 2 cm, 2.5 cm on the left. */
export const defaultPageMargins: PageSides = { top: 1134, right: 1134, bottom: 1134, left: 1418, header: 705, footer: 705 };

export async function readStyles(filesystem: Filesystem): Promise<PageStyles> {
  const { index, styles, numbering, header, footer } = entryPaths.styles;
  // A missing or damaged index comes back as an empty record, so margins and page number then take
  // their defaults.
  const stored: { margins?: Partial<PageSides>; pageNumber?: StoredRecord } = await readRecord(filesystem, index);
  // `getFile` gives null for a missing file, which turns into undefined here. The order of the
  // four paths must match the names taken out of `texts` below.
  const texts = await Promise.all([styles, numbering, header, footer].map(async (path) => filesystem.getFile(path)?.getText()));
  const [stylesXml, numberingXml, headerXml, footerXml] = texts;
  const { start, format } = stored.pageNumber ?? {};
  // Margins are filled in side by side: a stored `{ top: 10 }` keeps 10 and takes the other five
  // from the defaults. A start of '3' is a string, not a number, and becomes 1.
  return {
    margins: { ...defaultPageMargins, ...stored.margins },
    pageNumber: { start: typeof start === 'number' ? start : 1, format: pageNumberFormats.find((known) => known === format) ?? 'decimal' },
    ...(stylesXml !== undefined && { stylesXml }),
    ...(numberingXml !== undefined && { numberingXml }),
    ...(headerXml !== undefined && { headerXml }),
    ...(footerXml !== undefined && { footerXml }),
  };
}
