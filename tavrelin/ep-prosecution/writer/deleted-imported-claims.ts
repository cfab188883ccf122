/** Claims that were imported and then deleted. The response shows them in their old places, where they can come back. */
import { cached } from '@glimmer/tracking';
import { fieldsWithImportedClaims, isPlaceholderField, type ClaimPlaceholder } from '../../document-services/prosecution/claim-groups.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { DeletedClaim, DeletedClaims, ShownClaim } from '../../text-window/shown-document.ts';

type Services = Pick<ServicesManager, 'claims' | 'spec' | 'epProsecution'>;

export class DeletedImportedClaims implements DeletedClaims {
  private readonly services: Services;

  constructor(services: Services) {
    this.services = services;
  }

  /** By the id of the next claim that is still there. */
  @cached
  private get byNext(): ReadonlyMap<string | undefined, readonly ClaimPlaceholder[]> {
    const { spec, epProsecution } = this.services;
    const section = spec.dynamicSections.find(({ proxyType }) => proxyType === 'claims');
    const entries = fieldsWithImportedClaims(
      section as Parameters<typeof fieldsWithImportedClaims>[0],
      epProsecution.importedClaimList ?? [],
    );
    const nextOf = (placeholder: ClaimPlaceholder) => entries.slice(entries.indexOf(placeholder)).find(({ claim }) => claim)?.claim?.id;
    return Map.groupBy(entries.filter(isPlaceholderField), nextOf);
  }

  get all(): readonly DeletedClaim[] {
    return [...this.byNext.values()].flat();
  }

  before = (claim: ShownClaim | undefined): readonly DeletedClaim[] => this.byNext.get(claim?.id) ?? [];

  /** Its id makes it the imported one again. */
  restore = async ({ id, html }: DeletedClaim): Promise<void> => {
    const { claims } = this.services;
    const [next] = Array.from(this.byNext).find(([, deleted]) => deleted.some((claim) => claim.id === id)) ?? [];
    const following = claims.claims.findIndex((claim) => claim.id === next);
    await claims.addClaim({ html, tagValue: id, index: following < 0 ? claims.claims.length : following });
  };
}
