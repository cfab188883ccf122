/** Claims as lists and exports show them: canceled neighbours together, deleted imported claims in their old places. */
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import type { Claim } from '../claims/claim.ts';
import type { EPProsecutionService, ImportedClaim } from './ep-prosecution-service.ts';
import type { ClaimField, ProxySection } from '../spec/spec-section.ts';

/** An imported claim that the document no longer has. Unlike a claim, it has no editor. */
export interface ClaimPlaceholder extends ImportedClaim {
  /** 1-based place in the imported list. */
  readonly number: number;
  readonly claim?: undefined;
  readonly editor?: undefined;
}

export type ClaimEntry = ClaimField | ClaimPlaceholder;

export interface ClaimGroup<Entry = ClaimEntry> {
  /** Null for a placeholder, and for claims that are not amending. */
  readonly status: ClaimStatus | null;
  readonly fields: readonly Entry[];
}

export const isPlaceholderField = (entry: ClaimEntry): entry is ClaimPlaceholder => !entry.claim;

/** Neighbours that are canceled or not entered form one group; with `allowCanceledContent`, only empty ones. */
export type GroupClaimsByStatus = <Entry extends Claim | ClaimEntry>(
  entries: readonly Entry[],
  options?: { readonly allowCanceledContent?: boolean },
) => ClaimGroup<Entry>[];
export type FieldsWithImportedClaims = (section: ProxySection | undefined, imported: readonly ImportedClaim[]) => ClaimEntry[];
export type ImportedClaimFor = (service: EPProsecutionService, claim: Claim) => ImportedClaim | null;
