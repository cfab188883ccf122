/** References to documents in the text of an office action. */
import type { CitationRecord } from '../../document-services/prosecution/citation-record.ts';

export interface CitedArtEntry {
  /** Citation id. */
  readonly id: string;
  /** The name by which the office action goes on. */
  readonly shortRef: string;
  readonly longRef: string;
  /** As found. */
  readonly wholeMatch: string;
  /** May be empty. */
  readonly number: string;
  /** When several documents have the same `shortRef`. */
  readonly uniqShortRef?: string;
}

export interface CitedArtRange {
  readonly id: string;
  readonly start: number;
  readonly end: number;
}

export interface MatchedCitedArt {
  /** The known entries and, behind them, the new ones. */
  readonly citedArtArray: CitedArtEntry[];
  /** One list per text. */
  readonly issueMaps: readonly (readonly CitedArtRange[])[];
}

/** Documents that are known to be cited. */
export type CitationHints = readonly CitationRecord[];
