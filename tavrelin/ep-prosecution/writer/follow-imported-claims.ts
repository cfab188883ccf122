/** Keeps what a European response shows of its imported claims: their changes are tracked, and a new number stands beside the old one. */
import { showImportedClaimNumbers } from '../../document-services/prosecution/claim-groups.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { syncClaimsTrackChanges } from '../builder/claims-import.ts';

/** Gives what ends it. */
export function followImportedClaims(services: Pick<ServicesManager, 'claims' | 'epProsecution'>): () => void {
  const { claims, epProsecution } = services;
  const follow = () => {
    showImportedClaimNumbers(claims.claims, epProsecution);
    syncClaimsTrackChanges(services);
  };
  follow();
  claims.on('claimNumbersUpdated', follow);
  return () => claims.off('claimNumbersUpdated', follow);
}
