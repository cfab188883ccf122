/** Finds claims without going through all of them, as every key in a claim asks for them. */
import { cached } from '@glimmer/tracking';
import type { Claim } from './claim.ts';

export class ClaimIndex {
  /** The list itself, which changes in place. */
  private readonly claims: readonly Claim[];

  constructor(claims: readonly Claim[]) {
    this.claims = claims;
  }

  @cached
  private get byId(): ReadonlyMap<string, Claim> {
    return new Map(this.claims.map((claim) => [claim.id, claim]));
  }
  @cached
  private get byParent(): ReadonlyMap<Claim, readonly Claim[]> {
    const children = new Map<Claim, Claim[]>(this.claims.map((claim) => [claim, []]));
    for (const claim of this.claims) for (const parent of claim.parents) children.get(parent)?.push(claim);
    return children;
  }
  @cached
  private get byContainer(): ReadonlyMap<string, Claim> {
    return new Map(this.claims.flatMap((claim) => ('id' in claim.domContainer ? [[claim.domContainer.id as string, claim]] : [])));
  }

  get(id: string): Claim | undefined {
    return this.byId.get(id);
  }
  childrenOf(claim: Claim): readonly Claim[] {
    return this.byParent.get(claim) ?? [];
  }
  /** The claim whose text sleeps in that hidden field. */
  inContainer(containerId: string): Claim | undefined {
    return this.byContainer.get(containerId);
  }

  /** Ids of canceled claims and of those that were not entered: no other claim refers to them. */
  @cached
  get lapsed(): ReadonlySet<string> {
    const lapsed = this.claims.filter(({ amendingState }) => amendingState.isAmending && !amendingState.isPending);
    return new Set(lapsed.map(({ id }) => id));
  }
}
