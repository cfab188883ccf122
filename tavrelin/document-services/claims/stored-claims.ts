/** `claims/index.json` and the templates beside it. The text of each claim is an HTML file named by the claim's id. */
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import type { DependencyKind } from '../../claim-language/claims/dependency-kind.ts';
import type { ClaimStatusAction, StatusCapitalization } from './amending-state.ts';

export interface StoredClaimsIndex {
  /** In claim order. */
  readonly claims: readonly StoredClaim[];
  /** For readers of the file; never read back. */
  readonly numIndependent: number;
  readonly statusStyleData?: StatusStyle;
}

export interface StoredClaim {
  /** The id and ".html". */
  readonly filename: string;
  /** Status before this response. A claim without it is not being amended. */
  readonly previousStatus?: ClaimStatus;
  readonly statusAction?: ClaimStatusAction;
}

/** Older documents list the file name alone. */
export type LegacyStoredClaim = string;

/** How status words are written, for all claims. Missing: "lower", neither bold nor italic. */
export interface StatusStyle {
  readonly capitalization?: StatusCapitalization;
  readonly bold?: boolean;
  readonly italic?: boolean;
}

/** `multiple-dependent-text.json`: wording of claim references, by the id of the set ("default" or a UUID). Always written. */
export type ClaimReferenceWordings = Readonly<Record<string, Readonly<Partial<Record<DependencyKind, string>>>>>;

/** As read. */
export interface ClaimsData {
  readonly claims: readonly ClaimData[];
  readonly numIndependent: number;
  readonly statusStyleData?: StatusStyle;
}

/** A claim whose file is gone has no text and a new id. */
export interface ClaimData extends Omit<StoredClaim, 'filename'> {
  readonly html: string;
  /** The claim's id. */
  readonly tagValue: string;
  /** Milliseconds. */
  readonly lastModified: number;
}

/** null: the built-in template counts. */
export interface TransformationTemplates {
  readonly crm: unknown;
  readonly apparatus: unknown;
  readonly claimToSummary: unknown;
  readonly claimPhrases: unknown;
}
