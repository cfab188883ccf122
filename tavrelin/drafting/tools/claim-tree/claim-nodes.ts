/** The claims as trees, one for each independent claim. A claim that depends on several stands below the first of them. */
import { expandClaimNumbers, findClaimReference, textBehindReference } from '../../../claim-language/claims/claim-references.ts';
import { formatList } from '../../../claim-language/format-list.ts';

export interface TreeClaim {
  readonly id: string;
  readonly number: number;
  /** A line for each paragraph. */
  readonly text: string;
  readonly parents: readonly TreeClaim[];
}

export interface ClaimNode<Claim extends TreeClaim = TreeClaim> {
  readonly claim: Claim;
  readonly children: readonly ClaimNode<Claim>[];
  /** What it says beyond its reference. */
  readonly words: string;
  /** "2–4": on what else it depends. */
  readonly otherParents: string;
  /** It names a claim that does not exist, or depends on itself. */
  readonly isBroken: boolean;
}

export function claimTrees<Claim extends TreeClaim>(claims: readonly Claim[]): ClaimNode<Claim>[] {
  const shown = new Set<Claim>();
  const childrenOf = Map.groupBy(claims, ({ parents }) => parents[0]);
  const nodeOf = (claim: Claim, isInCircle = false): ClaimNode<Claim> => {
    shown.add(claim);
    const { number, text, parents } = claim;
    const { parentString, index } = findClaimReference(text);
    const isDependent = parents.length > 0;
    const namesMissing =
      !isDependent && !!index && expandClaimNumbers(parentString).some((other) => other > claims.length || other === number);
    return {
      claim,
      children: (childrenOf.get(claim) ?? []).filter((child) => !shown.has(child)).map((child) => nodeOf(child)),
      words: isDependent ? textBehindReference(text) : text,
      otherParents: formatList(parents.slice(1).map((parent) => parent.number)),
      isBroken: isInCircle || namesMissing,
    };
  };
  const trees = (childrenOf.get(undefined) ?? []).map((claim) => nodeOf(claim));
  for (const claim of claims) if (!shown.has(claim)) trees.push(nodeOf(claim, true));
  return trees;
}
