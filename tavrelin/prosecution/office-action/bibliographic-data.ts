/** What the cover page and summary of an office action say, and how it is kept in the package. */
import type { OfficeActionData } from '../../document-services/prosecution/office-action-service.ts';

/** Read from a scanned office action. Dates are MM/DD/YYYY. */
export interface OcrBibliographicData {
  readonly AppNo: string;
  readonly FirstInventor: string;
  readonly ArtUnit: string;
  readonly ConfirmationNo: string;
  readonly DocketNo: string;
  readonly FileDate: string;
  readonly Examiner: string;
  readonly NotificationDate: string;
  readonly sspMonths?: string | number;
  readonly sspDate: string;
  readonly dropDeadDate: string;
  readonly Finality: 'final' | 'non-final' | 'n/a';
  readonly PendingClaims: string;
  readonly RejectedClaims: string;
  /** Doubtful characters by field. */
  readonly _suspiciousChars: Readonly<Record<string, number>>;
}

/** Read from a Word file. */
export interface DocxBibliographicData {
  readonly appNum: string;
  readonly firstApplicant: string;
  readonly firstInventor: string;
  readonly artUnit: string;
  readonly filingDate: string;
  readonly documentModifiedDate?: Date;
  readonly examiner: string;
  readonly finality: string;
  readonly sspMonths: number | string;
  readonly title: string;
  readonly notificationDate?: string;
  readonly sspDate?: string;
  readonly dropDeadDate?: string;
}

/** Header fields of the package, with the names that scanned office actions give them. */
export const headerFieldSources = {
  appNum: 'AppNo',
  firstInventor: 'FirstInventor',
  artUnit: 'ArtUnit',
  confirmationNum: 'ConfirmationNo',
  docketNum: 'DocketNo',
  filingDate: 'FileDate',
  examiner: 'Examiner',
  notificationDate: 'NotificationDate',
  finality: 'Finality',
  sspMonths: 'sspMonths',
  sspDate: 'sspDate',
  dropDeadDate: 'dropDeadDate',
} as const satisfies Readonly<Record<string, keyof OcrBibliographicData>>;

export type HeaderField = keyof typeof headerFieldSources;

/** Stored as found; a launching program may give further fields. */
export type BiblioData = Partial<Record<HeaderField | 'title' | 'firstApplicant', string | number>>;
export type SuspiciousChars = Partial<Record<HeaderField, number>>;

/** From the patent office's data portal. */
export type PairBulkData = Partial<
  Pick<
    OfficeActionData,
    | 'firstApplicant'
    | 'numApplicants'
    | 'firstInventor'
    | 'numInventors'
    | 'customerNum'
    | 'classification'
    | 'pubNum'
    | 'artUnit'
    | 'confirmationNum'
    | 'filingDate'
    | 'examiner'
  >
> & { readonly title?: string; readonly docketNum?: string };

export interface ResponseDates {
  /** End of the shortened statutory period; absent unless the period is 1, 2 or 3 months. */
  readonly sspDate?: Date;
  readonly dropDeadDate?: Date;
}
