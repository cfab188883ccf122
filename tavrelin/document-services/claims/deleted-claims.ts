/** Deletes claims so that they can come back as they were, with all that referred to them. */
import { claimTags, setTagData } from './claim-references.ts';
import type { Claim, NewClaimData } from './claim.ts';
import type { ClaimsService } from './claims-service.ts';

/** Finds those that are still there and in which nobody has written since. */
export function untouchedAmong(service: ClaimsService, claims: readonly Claim[]): () => readonly Claim[] {
  const texts = new Map(claims.map(({ id, html }) => [id, html]));
  return () => service.claims.filter((claim) => texts.has(claim.id) && texts.get(claim.id) === claim.html);
}

/** Gives what brings them back. */
export function deleteRevocably(service: ClaimsService, claims: readonly Claim[]): () => Promise<void> {
  service.tagTypedReferences();
  const ids = new Set(claims.map(({ id }) => id)); // the result would keep the claims themselves, with their editors
  const inOrder = service.claims.filter(({ id }) => ids.has(id));
  const deleted = inOrder.map(({ number, id: tagValue, html, amendingState: { previousStatus, statusAction } }) => {
    return { index: number - 1, tagValue, html, previousStatus, statusAction } satisfies NewClaimData & { index: number };
  });
  const references = service.claims.flatMap((claim) =>
    claimTags(claim).map(({ id, tagData: { value } }) => ({ claimId: claim.id, id, value })),
  );
  service.deleteClaims(inOrder);

  return async () => {
    const count = service.claims.length;
    await service.addClaims(deleted.map((claim, added) => ({ ...claim, index: Math.min(claim.index, count + added) })));
    for (const { claimId, id, value } of references) {
      const claim = service.index.get(claimId);
      const tag = claim && claimTags(claim).find((each) => each.id === id);
      if (tag && tag.tagData.value !== value) setTagData(claim.domContainer, tag, { value });
    }
    service.setTaggablesDirty();
  };
}
