/**
 * What the fields of a response template tell of the claims: "Claims 1–8 and 10 are pending". In the text of a response such a field
 * is a tag, whose value is the field's instruction, so that it stays right while claims are amended, canceled and added.
 */
import type { ModelDocumentFragment } from 'ckeditor5';
import { cached } from '@glimmer/tracking';
import { formatList } from '../../claim-language/format-list.ts';
import { evaluateInstruction, type FieldValues } from '../../docx-library/templates/field-instructions.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import type { Taggable, TextFragment } from '../../editor/taggable.ts';
import { contentFromText, matchesTagText } from '../base/tag-rendering.ts';
import type { Claim } from './claim.ts';
import { summarizeStatuses } from './status-summary.ts';

/** Name of the rendering; its tags are of the type "claim". */
export const CLAIM_FIELD = 'field';

type DescribedClaim = Pick<Claim, 'number' | 'amendingState' | 'isIndependent'>;

const lists = {
  Pending: ({ amendingState }) => amendingState.isPending,
  Independent: ({ isIndependent }) => isIndependent,
  Canceled: ({ amendingState }) => amendingState.isCanceled,
  Withdrawn: ({ amendingState }) => amendingState.isWithdrawn,
} as const satisfies Readonly<Record<string, (claim: DescribedClaim) => boolean>>;

type ListName = keyof typeof lists;

export type ClaimFieldValues = { readonly [List in ListName as `${Uncapitalize<List>}Claims`]: string } & {
  readonly [List in ListName as `num${List}Claims`]: number;
} & { readonly statusSummary: string };

/** "pendingClaims" and "numPendingClaims" */
export const claimListFields = <Name extends string>(name: Name, numbers: readonly number[]) =>
  ({ [`${name[0]!.toLowerCase()}${name.slice(1)}Claims`]: formatList(numbers), [`num${name}Claims`]: numbers.length }) as {
    readonly [List in Name as `${Uncapitalize<List>}Claims`]: string;
  } & { readonly [List in Name as `num${List}Claims`]: number };

export function claimFieldValues(claims: readonly DescribedClaim[]): ClaimFieldValues {
  const numbersOf = (list: ListName) => claims.filter(lists[list]).map(({ number }) => number);
  return Object.assign(
    { statusSummary: summarizeStatuses(claims) },
    ...(Object.keys(lists) as ListName[]).map((list) => claimListFields(list, numbersOf(list))),
  ) as ClaimFieldValues;
}

/** Stands where a condition has nothing to say, as a tag without a letter would be gone for good. */
const NOTHING = '\u2060';

const textOf = (instruction: string, values: FieldValues): string => evaluateInstruction(instruction, values) || NOTHING;

export const claimFieldTag = (instruction: string, values: FieldValues): HTMLSpanElement =>
  createTagSpan('claim', instruction, textOf(instruction, values), { rendering: CLAIM_FIELD });

export class ClaimFieldRendering implements Taggable {
  readonly tagType = 'claim';
  /** The instruction. */
  readonly tagValue: string;
  readonly name = CLAIM_FIELD;
  /** Never searched for: the same words elsewhere may tell of an earlier listing. */
  readonly matchingText = '';
  private readonly claims: readonly DescribedClaim[];

  constructor(tagValue: string, claims: readonly DescribedClaim[]) {
    this.tagValue = tagValue;
    this.claims = claims;
  }

  @cached
  private get text(): string {
    return textOf(this.tagValue, claimFieldValues(this.claims));
  }
  getContent(): ModelDocumentFragment {
    return contentFromText(this.text);
  }
  matches(fragment: TextFragment): boolean {
    return matchesTagText(fragment, this.text);
  }
}
