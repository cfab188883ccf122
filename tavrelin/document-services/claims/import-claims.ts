/** Takes a claim listing in place of the document's claims. */
import { toClaimStatus, type ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import { claimSpanClasses, type HtmlClaimset, type HtmlLinkedClaim } from '../../claim-language/claims/html-claimset.ts';
import { importClaims, isEmptyBlock } from '../../claim-language/claims/import-claims.ts';
import type { ClaimsService } from './claims-service.ts';
import { tagClaimReferences } from './tag-claim-references.ts';

/**
 * One entry per claim, in the order of the listing. It has no number, as the place in the list
 * decides that.
 */
export interface ImportedClaimData {
  readonly html: string;
  readonly previousStatus?: ClaimStatus;
}

/** A blank paragraph before a figure does not end the claim that the figure belongs to. */
export const findClaims = (html: string): HtmlClaimset =>
  importClaims(html, { isEmpty: (block) => isEmptyBlock(block) && !block.nextElementSibling?.matches('img, :has(img)') });

export const parseClaimsFromHtml = async (html: string): Promise<HtmlClaimset> => findClaims(html);

/** "5-7. (Canceled)" gives three claims without text. */
export function extractDataFromClaims({ claims }: Pick<HtmlClaimset, 'claims'>): ImportedClaimData[] {
  // A claim with several numbers has one body for all of them, so its text is dropped and each
  // number gets an equal, empty entry. Only a claim with a single number keeps its content.
  return claims.flatMap((claim) => {
    const previousStatus = toClaimStatus(claim.statusKey);
    const html = claim.numbers.length === 1 ? contentOf(claim) : '';
    return claim.numbers.map(() => ({ html, ...(previousStatus && { previousStatus }) }));
  });
}

function contentOf({ blocks }: HtmlLinkedClaim): string {
  return blocks
    .map((block) => {
      // Works on a copy because the blocks are still needed in their tree: `readListing` removes
      // them there afterwards to see which text is left.
      const copy = block.cloneNode(true) as HTMLElement;
      for (const label of copy.querySelectorAll(`.${claimSpanClasses.label}, .${claimSpanClasses.status}`)) label.remove();
      // Taking out the number and status leaves the space that stood behind them at the start.
      copy.innerHTML = copy.innerHTML.trim();
      return copy.outerHTML;
    })
    .join('');
}

export async function importClaimsIntoServices(
  { claims }: { readonly claims: ClaimsService },
  data: readonly ImportedClaimData[],
): Promise<void> {
  // The order matters: the old claims go first, and references are tagged last, when every claim
  // they may name has been added.
  claims.deleteClaims(claims.claims);
  await claims.addClaims(data.map((claim) => ({ ...claim, autoIndent: true })));
  tagClaimReferences(claims);
}
