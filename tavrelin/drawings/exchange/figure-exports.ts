/** Drawings as files for others. What could not be drawn is reported, so that nobody files an incomplete document. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Sheet } from '../figures/sheet.ts';

export interface ExportedDrawings<File> {
  readonly file: File;
  /** Numbers of sheets that are incomplete in the file; tell the user. */
  readonly failedSheets: readonly number[];
}

export interface FigureExports {
  /** The text of an SVG file that Visio opens for editing. */
  exportSheetAsVisioSvg(sheet: Sheet): Promise<string>;
  /** One `.vsdx` with a page per sheet; save it with DEFLATE. */
  exportVsdx(drawings: DrawingsService): Promise<ExportedDrawings<ZipArchive>>;
}
