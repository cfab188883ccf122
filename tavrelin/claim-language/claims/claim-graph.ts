/** Who refers to whom in a list of claims, and walks from claim to claim. */
import type { ClaimsetMember, MissingClaim } from './claim-base.ts';

type NumberedClaim = Pick<ClaimsetMember, 'numbers' | 'intNumber' | 'parentNumbers'>;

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

interface Place {
  /** In the list. */
  readonly index: number;
  readonly number: number;
  readonly parentNumbers: readonly number[];
}

/** Reads the claims once, when it is made. */
export class ClaimGraph<Claim extends NumberedClaim> {
  readonly #places = new Map<Claim, Place>();
  readonly #byNumber = new Map<number, Claim[]>();
  readonly #byParent = new Map<number, Claim[]>();

  constructor(claims: readonly Claim[]) {
    const add = (lists: Map<number, Claim[]>, number: number, claim: Claim): void => {
      const list = lists.get(number);
      if (list) list.push(claim);
      else lists.set(number, [claim]);
    };
    for (const [index, claim] of claims.entries()) {
      const place = readPlace(claim, index);
      this.#places.set(claim, place);
      for (const number of new Set(claim.numbers)) add(this.#byNumber, number, claim);
      for (const number of new Set(place.parentNumbers)) add(this.#byParent, number, claim);
    }
  }

  #placeOf(claim: Claim): Place {
    return this.#places.get(claim) ?? readPlace(claim, 0);
  }

  /**
   * The claim with that number nearest to the given one: a list may hold the claims of several applications.
   * Lower numbers are looked for before the claim first, others after it.
   */
  closest(claim: Claim, number: number | string): Claim | undefined {
    const wanted = parseInt(String(number), 10);
    const place = this.#placeOf(claim);
    const claims = this.#byNumber.get(wanted) ?? [];
    const before = claims.findLast((other) => this.#placeOf(other).index < place.index);
    const after = claims.find((other) => this.#placeOf(other).index >= place.index);
    return wanted < place.number ? (before ?? after) : (after ?? before);
  }
  /** One for each number that the claim refers to; nothing for a number that no claim has. */
  parents(claim: Claim): (Claim | undefined)[] {
    return this.#placeOf(claim).parentNumbers.map((number) => this.closest(claim, number));
  }
  children(claim: Claim): Claim[] {
    const { number } = this.#placeOf(claim);
    return (this.#byParent.get(number) ?? []).filter((other) => this.#placeOf(other).number !== number);
  }
}

const readPlace = ({ intNumber, parentNumbers }: NumberedClaim, index: number): Place => ({ index, number: intNumber, parentNumbers });

/** For a single question. @public */
export const closestClaim = <Claim extends NumberedClaim>(
  claims: readonly Claim[],
  claim: Claim,
  number: number | string,
): Claim | undefined => new ClaimGraph(claims).closest(claim, number);
