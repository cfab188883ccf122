/** References to claims, written after the document's example phrases ("any one of claims 1-3 or 5"). */
import type { ModelDocumentFragment } from 'ckeditor5';
import { cached } from '@glimmer/tracking';
import { dependencyKindOf, DependencyKind, groupConsecutiveClaims } from '../../claim-language/claims/dependency-kind.ts';
import type { Taggable, TextFragment } from '../../editor/taggable.ts';
import { contentFromText, matchesTagText } from '../base/tag-rendering.ts';
import type { ClaimTagTemplates } from './claim-templates.ts';

export const BROKEN_CLAIM_REFERENCE = 'BROKEN CLAIM REFERENCE';

/** What a reference reads of the claims it names. */
export interface ReferencedClaim {
  readonly tagValue: string;
  readonly number: number;
  readonly service: { readonly claimTagTemplateData: Pick<ClaimTagTemplates, 'getExample'> };
}

/** Its name is the wording set it is written with. */
export class ClaimTagRendering implements Taggable {
  readonly tagType = 'claim';
  /** One claim's id, or several joined by ",". */
  readonly tagValue: string;
  readonly name: string;
  private readonly claimset: readonly ReferencedClaim[];

  constructor(tagValue: string, claimset: readonly ReferencedClaim[] = [], name = 'default') {
    this.tagValue = tagValue;
    this.claimset = claimset;
    this.name = name;
  }

  get tagText(): string {
    const ids = this.tagValue.split(',');
    const claims = this.claimset.filter(({ tagValue }) => ids.includes(tagValue));
    if (!claims[0]) return BROKEN_CLAIM_REFERENCE;
    const { claimTagTemplateData } = claims[0].service;
    const example = claimTagTemplateData.getExample(dependencyKindOf(claims), this.name);
    if (example && !/\d/.test(example)) return example; // "any preceding claim"
    return claimRefFromExamples(claims, claimTagTemplateData, this.name).claimRef;
  }

  @cached
  get matchingText(): string {
    return this.tagText;
  }
  getContent(): ModelDocumentFragment {
    return contentFromText(this.tagText);
  }
  matches(fragment: TextFragment): boolean {
    return matchesTagText(fragment, this.matchingText);
  }
}

export const isClaimTag = ({ tagType }: Pick<Taggable, 'tagType'>): boolean => tagType === 'claim';

export interface ClaimReferenceText {
  readonly parentScenario: DependencyKind;
  readonly claimRef: string;
}

/** Takes the claims in order. */
export function claimRefFromExamples(
  parents: readonly Pick<ReferencedClaim, 'number'>[],
  phrases: Pick<ClaimTagTemplates, 'getExample'>,
  setName = 'default',
): ClaimReferenceText {
  if (!parents.length) throw new Error('No parents provided');
  if (parents.some(({ number }) => !number)) throw new Error('Parent claims not properly initialized');
  const parentScenario = dependencyKindOf(parents);
  const example = phrases.getExample(parentScenario, setName) ?? phrases.getExample(parentScenario, 'default');
  if (!example) throw new Error(`No example for parent scenario ${parentScenario}`);
  const runs = groupConsecutiveClaims(parents).map((run) => run.map(({ number }) => number));
  const isList = parentScenario === DependencyKind.NonContiguousMany || example.match(/\d+/g)!.length > 2;
  const claimRef = isList && parents.length > 2 ? writeList(example, runs, parents) : writeNumbers(example, runs);
  return { parentScenario, claimRef };
}

/**
 * "any one of claims 1-3 or 5" for 1, 2, 3, 5 and 7 gives "any one of claims 1-3, 5 or 7". In "claims 1, 2 or 5" no sign says
 * that there is more between two numbers, so all are written.
 */
function writeList(example: string, runs: readonly (readonly number[])[], parents: readonly Pick<ReferencedClaim, 'number'>[]): string {
  const [, intro, thru, and] = /^(\D*)\d+(\D+)(?:\d+\2)*\d+(\D+)\d+$/.exec(example) ?? /^(.*?)\d+(\D+)\d+(\D+)\d+$/s.exec(example) ?? [];
  if (intro === undefined) throw new Error(`Could not parse example: ${example}`);
  const isRange = /[-–—]|\b(?:to|thru|through)\b/i.test(thru!);
  const items = isRange ? runs.map((run) => run.join(thru)) : parents.map(({ number }) => String(number));
  const last = items.pop();
  return [intro, items.join(isRange ? ', ' : thru), and, last]
    .join(' ')
    .replaceAll(/\s+(?=[\s,])/g, '')
    .trim();
}

function writeNumbers(example: string, runs: readonly (readonly number[])[]): string {
  const numbers = runs.flat();
  return example.replace(/\d+/g, () => {
    const number = numbers.shift();
    if (number === undefined) throw new Error('Too many claim numbers in example');
    return String(number);
  });
}
