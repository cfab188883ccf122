/** Makes sheets, figures, cells and parts of the pages that `visio/import-visio-page` has read. */
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Sheet } from '../figures/sheet.ts';
import type { VisioPageData } from './visio/import-visio-page.ts';

export interface VisioImport {
  /** In page order, after the document's sheets. */
  makeVisioDrawings(drawings: DrawingsService, pages: readonly VisioPageData[]): Promise<Sheet[]>;
}
