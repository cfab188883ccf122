/** Walks from claim to claim, whatever leads from one to the next. */
import type { ClaimsetMember, MissingClaim } from './claim-base.ts';

/** Claims in the order found, each once, with the loops that came back to the start. */
export interface ClaimWalk<Claim> extends ReadonlyArray<Claim> {
  readonly errors: readonly { readonly type: 'infinite loop'; readonly path: readonly (number | string)[] }[];
}

type Next<Claim> = (claim: Claim) => readonly (Claim | MissingClaim | undefined)[];

/** Depth first. The start is not among the claims found. */
export function walkClaimGraph<Claim extends Pick<ClaimsetMember, 'id'>>(next: Next<Claim>, start: Claim): ClaimWalk<Claim> {
  const found = new Set<Claim>();
  const errors: ClaimWalk<Claim>['errors'][number][] = [];
  const path: (number | string)[] = [];
  const visit = (claim: Claim): void => {
    for (const other of next(claim)) {
      if (!other || isMissing(other)) continue;
      path.push(other.id);
      if (other === start) {
        errors.push({ type: 'infinite loop', path: [...path] });
      } else if (!found.has(other)) {
        found.add(other);
        visit(other);
      }
      path.pop();
    }
  };
  visit(start);
  return Object.defineProperty([...found], 'errors', { value: errors }) as unknown as ClaimWalk<Claim>;
}

const isMissing = (claim: object): claim is MissingClaim => 'isMissing' in claim && !!claim.isMissing;

/** The claims of the first loop; none without one. */
export function claimsOfCycle<Claim extends Pick<ClaimsetMember, 'id'>>(
  errors: ClaimWalk<Claim>['errors'],
  claims: readonly Claim[],
): Claim[] {
  return (errors[0]?.path ?? []).flatMap((id) => claims.find((claim) => claim.id === id) ?? []);
}

/**
 * The claim with that number nearest to the given one: a list may hold the claims of several applications.
 * Lower numbers are looked for before the claim first, others after it.
 */
export function closestClaim<Claim extends Pick<ClaimsetMember, 'numbers' | 'intNumber'>>(
  claims: readonly Claim[],
  claim: Claim,
  number: number | string,
): Claim | undefined {
  const wanted = parseInt(String(number), 10);
  const place = claims.indexOf(claim);
  const before = claims.slice(0, Math.max(0, place)).reverse();
  const others = claims.slice(Math.max(0, place));
  const order = wanted < claim.intNumber ? [before, others] : [others, before];
  for (const group of order) {
    const found = group.find(({ numbers }) => numbers.includes(wanted));
    if (found) return found;
  }
  return undefined;
}
