/**
 * Makes references of the plain "claim 1 or 2" in imported claims, and learns how the user words those to several claims:
 * the first wording of each kind becomes the document's default, others get a set of their own.
 */
import { expandClaimNumbers, parseClaimReferences, type ClaimReference } from '../../claim-language/claims/claim-references.ts';
import { DependencyKind, dependencyKindOf, groupConsecutiveClaims } from '../../claim-language/claims/dependency-kind.ts';
import { textAt } from '../../common/text/element-text.ts';
import { createTagSpan, TAG_SELECTOR } from '../../editor/tag-data.ts';
import { claimRefFromExamples } from './claim-tag-rendering.ts';
import type { ClaimTagTemplates } from './claim-templates.ts';
import type { Claim } from './claim.ts';
import type { ClaimsService } from './claims-service.ts';

export function tagClaimReferences(service: ClaimsService): void {
  const wordings = new SeenWordings(service.claimTagTemplateData);
  for (const claim of service.claims) {
    const { body } = new DOMParser().parseFromString(claim.html, 'text/html');
    const { parent, references } = parseClaimReferences(body.textContent);
    const tags = [parent, ...references].flatMap((reference) => {
      const tag = reference && tagFor(reference, claim, wordings, reference === parent ? '' : 'claimReference');
      return tag ? [{ tag, place: textAt(body, reference.index, reference.claimReference.length)! }] : [];
    });
    const untagged = tags.filter(({ place }) => !place.range.startContainer.parentElement!.closest(TAG_SELECTOR));
    for (const { tag, place } of untagged) place.replaceWith(tag);
    if (untagged.length) claim.html = body.innerHTML;
  }
  service.setTaggablesDirty();
}

function tagFor({ claimReference, parentString }: ClaimReference, claim: Claim, wordings: SeenWordings, meta: string): HTMLElement | null {
  const text = claimReference.replaceAll('\u00a0', ' ');
  const hasNumbers = /\d/.test(text);
  const numbers = new Set(expandClaimNumbers(parentString));
  const { lapsed } = claim.service.index;
  const parents = hasNumbers
    ? claim.claimset.filter((other) => other !== claim && numbers.has(other.number) && !lapsed.has(other.id))
    : claim.getPrecedingClaims(text);
  const options = meta ? { meta } : {};
  if (!parents.length) return hasNumbers ? null : createTagSpan('claim', crypto.randomUUID(), text, { ...options, broken: true });
  const rendering = hasNumbers ? wordings.renderingFor(text, parents) : claim.service.claimTagTemplateData.addNumberless(text);
  return createTagSpan('claim', parents.map(({ id }) => id).join(','), text, { ...options, rendering });
}

/** Those of one import. */
class SeenWordings {
  private readonly templates: ClaimTagTemplates;
  private readonly seen = new Map<DependencyKind, Set<string>>();

  constructor(templates: ClaimTagTemplates) {
    this.templates = templates;
  }

  /** Gives the id of the set that words the reference. */
  renderingFor(text: string, parents: readonly Claim[]): string {
    const kind = dependencyKindOf(parents);
    if (kind === DependencyKind.One) return 'default';
    const example = exampleOf(text, kind, parents);
    const rendering = this.setWith(kind, example);
    const written = claimRefFromExamples(parents, { getExample: () => example }).claimRef;
    // "claims 1, 2, 3 or 5" must not become "claims 1-3 or 5": that would be a change of the claim which nobody has made
    return written.toLowerCase() === text.toLowerCase() || !namesOnly(text, parents) ? rendering : this.setWith(kind, text);
  }

  private setWith(kind: DependencyKind, example: string): string {
    const seen = this.seen.get(kind);
    if (!seen) {
      this.seen.set(kind, new Set([example]));
      this.templates.setExample(kind, example);
      return 'default';
    }
    const known = seen.has(example) && Object.entries(this.templates.templates).find(([, examples]) => examples[kind] === example);
    seen.add(example);
    return known ? known[0] : this.templates.addExample(kind, example);
  }
}

/** Else the words are of no use for a claim that was canceled or does not exist. */
const namesOnly = (text: string, parents: readonly Claim[]): boolean =>
  text.match(/\d+/g)!.every((number) => parents.some((parent) => parent.number === Number(number)));

const lastNumbers: Partial<Record<DependencyKind, string>> = {
  [DependencyKind.ContiguousTwo]: '2',
  [DependencyKind.NonContiguousTwo]: '3',
  [DependencyKind.ContiguousMany]: '4',
};

/** "any of claims 2 to 4 and 7" becomes "any of claims 1 to 3 and 5", the form in which examples are kept. */
function exampleOf(text: string, kind: DependencyKind, parents: readonly Claim[]): string {
  const start = text.slice(0, /\d/.exec(text)!.index);
  const between = (one: number, other: number) => new RegExp(`\\b${one}(\\D+)${other}\\b`).exec(text)?.[1];
  const runs = groupConsecutiveClaims(parents).map((run) => run.map(({ number }) => number));
  const range = runs.find((run) => run.length > 1) as [number, number] | undefined;
  if (kind === DependencyKind.NonContiguousMany) {
    const and = between(runs.at(-2)!.at(-1)!, runs.at(-1)![0]!) ?? ' or ';
    return `${start}1${(range && between(...range)) ?? '-'}3${and}5`;
  }
  const middle = /^\D*\d+(.*\D)\d+\D*$/s.exec(text)![1]!;
  // canceled claims may have stood between the two
  const separator = /\d/.test(middle) && kind !== DependencyKind.ContiguousMany ? ' or ' : middle;
  return `${start}1${separator}${lastNumbers[kind]}`;
}
