/** What can be done with the selected claims, in every window that has claims. */
import type { OpenWindowOptions } from '../../shell/ipc/document-windows.ts';
import { Action, type ActionClass, type ActionInit } from '../../tolvenic/action.ts';
import { isPlaceholderField, type ClaimEntry } from '../document-services/prosecution/claim-groups.ts';
import type { Claim } from '../document-services/claims/claim.ts';
import type { ClaimsService } from '../document-services/claims/claims-service.ts';

export interface ClaimActionHost {
  readonly services: { readonly claims: ClaimsService };
  readonly getSelectedClaimFields: () => readonly ClaimEntry[];
  readonly openWindow: (options: OpenWindowOptions) => unknown;
  /** Address of the page where the wordings of new claims are set. */
  readonly getTemplatesPath: () => string;
}

export abstract class ClaimAction extends Action {
  protected readonly host: ClaimActionHost;

  constructor(init: ActionInit & ClaimActionHost) {
    super(init);
    this.host = init;
  }

  /** Without imported claims that the document no longer has. */
  protected get selectedClaims(): readonly Claim[] {
    return this.host.getSelectedClaimFields().flatMap((entry) => (isPlaceholderField(entry) ? [] : [entry.claim]));
  }

  override get isEnabled(): boolean {
    return this.selectedClaims.length > 0;
  }
}

const onSelected = (actionId: string, run: (service: ClaimsService, claims: readonly Claim[]) => unknown): ActionClass<ClaimActionHost> =>
  class extends ClaimAction {
    static readonly actionId = actionId;

    exec(): unknown {
      return run(this.host.services.claims, this.selectedClaims);
    }
  };

/** One after another, so that the new claims keep the order of their sources. */
const transformEach = (kind: 'crm-short' | 'apparatus-short') => async (service: ClaimsService, claims: readonly Claim[]) => {
  for (const claim of claims) await service.transformToDependentClaim(claim, kind);
};

class DefineClaimTemplate extends ClaimAction {
  static readonly actionId = 'defineClaimTemplate';

  override get isEnabled(): boolean {
    return true;
  }
  exec(): unknown {
    return this.host.openWindow({ type: 'tools', urlPath: this.host.getTemplatesPath() });
  }
}

export const generateClaimActions: readonly ActionClass<ClaimActionHost>[] = [
  onSelected('crmClaims', (service, claims) => service.transformClaimFamily(claims, 'family-crm')),
  onSelected('apparatusClaims', (service, claims) => service.transformClaimFamily(claims, 'family-apparatus')),
  onSelected('dependentCrmClaims', transformEach('crm-short')),
  onSelected('dependentApparatusClaims', transformEach('apparatus-short')),
];

export const claimActions: readonly ActionClass<ClaimActionHost>[] = [
  DefineClaimTemplate,
  onSelected('duplicateClaims', (service, claims) => service.duplicateClaims(claims)),
  onSelected('deleteClaims', (service, claims) => service.deleteClaims(claims)),
];
