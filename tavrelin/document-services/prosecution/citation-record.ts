/** Cited documents as office-action data keeps them. */
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';

/** Cited in a US office action. */
export interface CitationRecord extends CitationAnswer {
  readonly id: string;
  readonly docId: string;
  readonly firstInventor: string;
  readonly canDownload?: boolean;
  /** Added or edited by the user. */
  readonly download?: boolean;
}

/** Cited in a European office action. Only patent documents have more than the first two fields. */
export interface EPCitation {
  /** "D1". */
  readonly id: string;
  /** As the office action cites it, or as typed. */
  readonly fullReference: string;
  readonly docNumber?: string;
  readonly formattedDocNumber?: string;
  /** Empty when the document can't be had. */
  readonly pdfLink?: string;
  readonly firstInventor?: string;
  readonly publicationDate?: string;
}

/** Media hashes of a cited document's PDF. */
export interface EPCitationPdf {
  readonly citationId: string;
  readonly cleanHash: string | null;
  readonly annotatedHash: string | null;
}
