/** The US response package of the document: office action, imported claims, attorneys and response template. */
import type { DocumentService } from '../base/document-service.ts';
import type { USIssue } from './office-action-issue.ts';

/** Any field may be missing. */
export interface AttorneyRecord {
  readonly name?: string;
  readonly regNum?: string;
  readonly org?: string;
  readonly address1?: string;
  readonly address2?: string;
  readonly city?: string;
  readonly state?: string;
  readonly zip?: string;
  readonly country?: string;
  readonly phone?: string;
  readonly fax?: string;
  readonly email?: string;
}

/** A Word template. */
export interface ResponseTemplateFile {
  readonly filename: string;
  readonly arrayBuffer: Uint8Array;
  /** Object URL, revoked by `destroy`. */
  readonly url: string;
  destroy(): void;
}

/** Setting a property marks the document changed. */
export interface ProsecutionPackageService extends DocumentService {
  /** With issue markers. */
  officeActionHtml: string;
  claimsHtml: string;
  claimsDocUrls: readonly string[];
  /** The first one signs. */
  attorneyData: readonly AttorneyRecord[];
  readonly signingAttorney: AttorneyRecord | undefined;
  templateFile: ResponseTemplateFile | undefined;
  readonly issues: readonly USIssue[];
  readonly artIssues: readonly USIssue[];
  /** Replaces the attorney at that place; without a place, adds one. */
  insertAttorneyData(attorney: AttorneyRecord, index?: number): void;
  setSigningAttorney(index: number): void;
  addTemplateFile(file: File): Promise<void>;
  claimsToJson(): { readonly claimsDocUrls: readonly string[]; readonly html: string };
  setDirty(): void;
}
