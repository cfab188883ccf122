/** "11 claims, 2 amended, 2 new, 1 canceled" */
import type { AmendingState } from '../../document-services/claims/amending-state.ts';

const kinds: readonly (readonly [label: string, isOfKind: (state: AmendingState) => boolean])[] = [
  ['amended', ({ isCurrentlyAmended }) => isCurrentlyAmended],
  ['new', ({ isNew }) => isNew],
  ['withdrawn', ({ isWithdrawn }) => isWithdrawn],
  ['canceled', ({ isCanceled }) => isCanceled],
];

export function countStatuses(claims: readonly { readonly amendingState: AmendingState }[]): string {
  const counts = kinds.map(([label, isOfKind]) => [claims.filter(({ amendingState }) => isOfKind(amendingState)).length, label] as const);
  const all = claims.length === 1 ? '1 claim' : `${claims.length} claims`;
  return [all, ...counts.filter(([count]) => count).map((entry) => entry.join(' '))].join(', ');
}
