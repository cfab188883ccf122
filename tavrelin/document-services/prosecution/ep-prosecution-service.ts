/** What the document keeps of a European prosecution: register documents, office action, cited art, imported claims. */
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { EPCitation, EPCitationPdf } from './citation-record.ts';
import type { DocumentService } from '../base/document-service.ts';

/** Setting a property marks the document changed, except the signature. */
export interface EPProsecutionService extends DocumentService {
  /** The event that the response answers; absent in a new document. */
  prosecutionEvent: { readonly applicationNumber: string; readonly date: string } | undefined;
  /** With issue markers. */
  officeActionHtml: string | undefined;
  claimsHtml: string | undefined;
  originalDescriptionHtml: string | undefined;
  readonly bibliographicData: EPBibliographicData | undefined;
  epRegisterDocuments: EPMediaDocuments | undefined;
  uploadedOA: EPRegisterDocument | undefined;
  citedArt: readonly EPCitation[] | undefined;
  citationPdfs: readonly EPCitationPdf[] | undefined;
  /** The claims as imported, in their original order. */
  importedClaimList: readonly ImportedClaim[] | undefined;
  /** HTML page. */
  rejectionNavigatorData: string | undefined;
  rejectionNavigatorError: string | undefined;
  isPackageBuilt: boolean;
  /** HTML; the user's own, shared by all European documents and never written into one. */
  attorneySignature: string;
  readonly mediaFilesInUse: readonly string[];
  readonly claimsHtmlMediaHashes: readonly string[];
  initBibliographicData(data: Partial<EPBibliographicFields>): EPBibliographicData;
  getTaggables(): readonly Taggable[];
  setDirty(): void;
}

export interface ImportedClaim {
  readonly id: string;
  readonly html: string;
}

/** PDFs in the document's media. */
export interface EPMediaDocuments {
  readonly officeAction: EPMediaDocument;
  readonly claims?: EPMediaDocument;
  readonly originalDescription?: EPMediaDocument;
  readonly otherDocuments: readonly EPMediaDocument[];
}

export interface EPMediaDocument {
  readonly docType: string;
  readonly hash: string;
}

/** Empty when unknown. In stored order. */
export interface EPBibliographicFields {
  readonly title: string;
  readonly filingDate: string;
  readonly firstApplicant: string;
  readonly docketNumber: string;
  readonly examinerName: string;
}

export interface EPBibliographicData extends EPBibliographicFields {
  get(key: keyof EPBibliographicFields): string;
  set(key: keyof EPBibliographicFields, value: string): void;
  toJSON(): EPBibliographicFields;
}
