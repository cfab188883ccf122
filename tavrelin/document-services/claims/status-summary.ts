/** Says in a sentence for each status which claims have it: "Claims 1–3 and 5 are canceled. Claim 4 is pending." */
import { statusTextFromKey } from '../../claim-language/claims/claim-status.ts';
import { formatList } from '../../claim-language/format-list.ts';
import type { Claim } from './claim.ts';

/**
 * The order of the rows is the order of the sentences. A claim is tried against every row, so it
 * is named twice if two tests hold for its state, and not at all if none does.
 */
const groups: readonly (readonly [label: string, isIn: (state: Claim['amendingState']) => boolean])[] = [
  [statusTextFromKey('not_entered'), ({ isNotEntered }) => isNotEntered],
  [statusTextFromKey('canceled'), ({ isCanceled }) => isCanceled],
  [statusTextFromKey('withdrawn'), ({ isWithdrawn }) => isWithdrawn],
  [statusTextFromKey('new'), ({ isNew }) => isNew],
  [statusTextFromKey('currently_amended'), ({ isCurrentlyAmended }) => isCurrentlyAmended],
  ['pending', ({ isPending }) => isPending],
];

export function summarizeStatuses(claims: readonly Pick<Claim, 'number' | 'amendingState'>[]): string {
  const sentences = groups.map(([label, isIn]) => {
    // Filtering keeps the order of the claims passed in, so the caller decides the order in which
    // formatList gets the numbers.
    const numbers = claims.filter(({ amendingState }) => isIn(amendingState)).map(({ number }) => number);
    // A status without claims gives an empty string, dropped before joining; otherwise a blank too
    // many would stand between the sentences.
    if (!numbers.length) return '';
    return numbers.length === 1 ? `Claim ${numbers[0]} is ${label}.` : `Claims ${formatList(numbers, 'and')} are ${label}.`;
  });
  return sentences.filter(Boolean).join(' ');
}
