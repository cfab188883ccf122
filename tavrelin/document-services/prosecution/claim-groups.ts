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

/** A claim itself, or what stands for it in a list. */
type ListedClaim = Claim | ClaimEntry;

const claimOf = (entry: ListedClaim): Claim | undefined => ('amendingState' in entry ? entry : entry.claim);

/** Neighbours that are canceled or not entered form one group; with `allowCanceledContent`, only empty ones. */
export function groupClaimsByStatus<Entry extends ListedClaim>(
  entries: readonly Entry[],
  { allowCanceledContent = false }: { readonly allowCanceledContent?: boolean } = {},
): ClaimGroup<Entry>[] {
  const groups: { readonly status: ClaimStatus | null; readonly fields: Entry[] }[] = [];
  for (const entry of entries) {
    const claim = claimOf(entry);
    const status = claim?.amendingState.status ?? null;
    const group = groups.at(-1);
    const before = group && claimOf(group.fields.at(-1)!);
    const isGone = status === 'canceled' || status === 'not_entered';
    const joins = isGone && before && group.status === status && !(allowCanceledContent && (before.text || claim!.text));
    if (joins) group.fields.push(entry);
    else groups.push({ status, fields: [entry] });
  }
  return groups;
}

/** Claims that were deleted since the import stand in their old places. */
export function fieldsWithImportedClaims(
  section: Pick<ProxySection, 'fields'> | undefined,
  imported: readonly ImportedClaim[],
): ClaimEntry[] {
  if (!section) return [];
  const entries: ClaimEntry[] = [...(section.fields as readonly ClaimField[])];
  const ids = new Set(entries.map((entry) => entry.claim?.id));
  for (const [index, claim] of imported.entries()) if (!ids.has(claim.id)) entries.splice(index, 0, { ...claim, number: index + 1 });
  return entries;
}

type ImportedClaims = Pick<EPProsecutionService, 'importedClaimList'>;

/** Null for a claim that was added since. */
export const importedClaimFor = ({ importedClaimList = [] }: ImportedClaims, { id }: Pick<Claim, 'id'>): ImportedClaim | null =>
  importedClaimList.find((imported) => imported.id === id) ?? null;

/** "32." stands before a claim that was number 3 and is number 2 now, the old number struck. For every change of numbers. */
export function showImportedClaimNumbers(claims: readonly Claim[], { importedClaimList = [] }: ImportedClaims): void {
  const numbers = new Map(importedClaimList.map(({ id }, index) => [id, index + 1]));
  for (const claim of claims) {
    claim.importedNumber = numbers.get(claim.id);
    claim.showLabel();
  }
}
