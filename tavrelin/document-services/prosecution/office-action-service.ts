/** Bibliographic data and cited art of the US office action that the document answers. */
import type { Taggable } from '../../editor/taggable.ts';
import type { CitationRecord } from './citation-record.ts';
import type { DocumentService } from '../base/document-service.ts';

export const finalityOptions = ['final', 'non-final'] as const;
/** The place in the list is the number of months; the first stands for no period. */
export const shortenedStatutoryPeriodOptions = ['Choose One', '1 month', '2 months', '3 months'] as const;

/** In stored order. Everything is kept as the screens show it; empty when unknown. */
export const officeActionDataKeys = [
  'firstApplicant',
  'numApplicants',
  'firstInventor',
  'numInventors',
  'artUnit',
  'confirmationNum',
  'filingDate',
  'examiner',
  'notificationDate',
  'finality',
  'customerNum',
  'classification',
  'pubNum',
  'applicationNumber',
  'sspMonths',
] as const;

type NumberKey = 'numApplicants' | 'numInventors' | 'sspMonths';

export type OfficeActionData = {
  [Key in (typeof officeActionDataKeys)[number]]: Key extends NumberKey
    ? number | ''
    : Key extends 'finality'
      ? (typeof finalityOptions)[number] | ''
      : string;
};

/** Setting a property marks the document changed. */
export interface OfficeActionService extends DocumentService, OfficeActionData {
  readonly data: Readonly<OfficeActionData>;
  citations: readonly CitationRecord[];
  /** Names of cited art that matched no citation. */
  unknownArt: readonly string[];
  /** Not stored. */
  oaCount: number;
  readonly isLoaded: boolean;
  /** Digits only. */
  readonly flatApplicationNumber: string;
  getTaggables(): readonly Taggable[];
  toJSON(): OfficeActionData & { readonly citationHints: readonly CitationRecord[]; readonly unknownArt: readonly string[] };
  setDirty(): void;
}
