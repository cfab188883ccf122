/** Names exported files after the document: its docket number, else its title. */
import type { CaseDataService } from '../base/case-data-service.ts';

/** "A1 - Figures.pdf"; the suffix alone for a document with neither. A long title is cut. */
export type ExportFileName = (
  caseData: Pick<CaseDataService, 'docketNumber' | 'title'>,
  suffix: string,
  options?: { readonly prefix?: string; readonly replaceIllegalCharWith?: string },
) => string;
