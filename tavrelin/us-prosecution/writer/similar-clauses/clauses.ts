/** Clauses that stand word for word in several pending claims, so that they can be amended alike. */
import type { ModelNode } from 'ckeditor5';
import type { Claim } from '../../../document-services/claims/claim.ts';
import { markerGroup, markerGroups } from '../../../editor/marker-names.ts';

export interface Clause {
  readonly claim: Claim;
  /** Its place among the paragraphs of the claim. */
  readonly index: number;
}

/** By the place of the clause in the claim. */
export type SimilarClauses = ReadonlyMap<number, readonly Clause[]>;

type ReadClause = Clause & { readonly text: string };

/** Formulas and pictures have no letters, but must be the same ones. */
const textOf = (block: ModelNode): string =>
  block.is('element') ? Array.from(block.getChildren(), (node) => (node.is('$text') ? node.data : JSON.stringify(node))).join('') : '';

export const isSameClause = (one: Clause, other: Clause): boolean => one.claim === other.claim && one.index === other.index;

/** "claim 2 ¶3" */
export const clauseName = ({ claim, index }: Clause): string => `claim ${claim.number} ¶${index + 1}`;

function clausesOf(claim: Claim): readonly ReadClause[] {
  return Array.from(claim.domContainer.modelRoot.getChildren(), (block, index) => ({ claim, index, text: textOf(block) }));
}

/** Clauses that were changed already are left alone. */
function isAmended({ claim, index }: Clause): boolean {
  const { model, modelRoot } = claim.domContainer;
  const markers = model.markers.getMarkersIntersectingRange(model.createRangeOn(modelRoot.getChild(index)!));
  return [...markers].some(({ name }) => markerGroup(name) === markerGroups.suggestion);
}

export function findSimilarClauses(claims: readonly Claim[], claim: Claim): SimilarClauses {
  const own = clausesOf(claim).filter((clause) => clause.text.trim() && !isAmended(clause));
  const found = new Map<string, ReadClause[]>(own.map(({ text }) => [text, []]));
  for (const other of claims)
    if (other.amendingState.isPending)
      for (const clause of clausesOf(other)) if (found.has(clause.text) && !isAmended(clause)) found.get(clause.text)!.push(clause);
  return new Map(
    own
      .map((clause) => [clause.index, found.get(clause.text)!.filter((other) => !isSameClause(other, clause))] as const)
      .filter(([, matches]) => matches.length),
  );
}

/** As the page shows it, with its changes; empty beyond the first and last one. */
export function drawClause({ claim, index }: Clause): string {
  const drawn = claim.body.draw().filter((node) => node instanceof Element);
  return index < 0 ? '' : cleanClause(drawn[index]);
}

/** Without what the editor adds for itself. */
export function cleanClause(clause: Element | undefined): string {
  const copy = clause?.cloneNode(true) as Element | undefined;
  for (const added of copy?.querySelectorAll('[data-similar-clause-btn], [data-claim-ui-element]') ?? []) added.remove();
  return copy?.outerHTML ?? '';
}
