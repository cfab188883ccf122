/** A response as its window shows it: a letter, which has no title page. */
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { ShownDocument } from '../../text-window/shown-document.ts';

/** `statusOfNew` is that of claims which the user adds; European ones have none. */
export function responseDocument(services: Pick<ServicesManager, 'spec' | 'claims'>, statusOfNew: ClaimStatus | null): ShownDocument {
  // the window was written for samples as well, which know less
  const { spec, claims } = services as unknown as ShownDocument;
  return {
    spec: {
      get dynamicSections() {
        return spec.dynamicSections;
      },
      addSectionFromTemplate: (template, position) => spec.addSectionFromTemplate(template, position),
      reorderSections: (sections) => spec.reorderSections(sections),
      deleteRevocably: (section) => spec.deleteRevocably(section),
    },
    claims: {
      get claims() {
        return claims.claims;
      },
      addClaim: ({ index }) => services.claims.addClaim({ index, previousStatus: statusOfNew }),
      moveClaims: (moved, after) => claims.moveClaims(moved, after),
      reorderClaims: (order) => claims.reorderClaims(order),
    },
  };
}
