/** Findings of parsed claims in one list: the same finding in several claims is one entry. */
import { formatList } from '../../claim-language/format-list.ts';
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import type { ClaimsetTreebank } from './claimset-treebank.ts';
import { readMarkup } from './comment-markup.ts';

export interface IssueSummary {
  readonly validator: string;
  readonly type: 'comment' | 'suggestion';
  /** Only annotations have one. */
  readonly issueId?: number;
  readonly meta: string;
  readonly anchorText?: string;
  /** "2–4 and 7". */
  readonly claimNumber?: string;
  readonly count: number;
  /** Claims of the findings that were merged into this one before. */
  readonly otherClaims?: readonly string[];
}

export function summarizeAnnotation(treebank: ClaimsetTreebank, annotation: Element): IssueSummary {
  const read = (name: string): string | undefined => annotation.getAttribute(name) ?? undefined;
  const type = read('type') === 'suggestion' ? 'suggestion' : 'comment';
  const phraseText = type === 'suggestion' && read('phraseId') ? treebank.getPhraseById(read('phraseId')!)?.text : undefined;
  return {
    validator: read('validator') ?? '',
    type,
    issueId: Number(read('issueId')),
    meta: read('meta') ?? '',
    anchorText: type === 'comment' ? read('anchorText') : phraseText,
    claimNumber: treebank.getClaimForParagraphId(read('paragraphId') ?? '')?.number,
    count: 1,
    otherClaims: [...readMarkup(read('duplicates') ?? '').children].flatMap(({ localName, id }) => {
      const claim = localName === 'phrase' ? treebank.getClaimForPhraseId(id) : treebank.getClaimForParagraphId(id);
      return claim?.number ?? [];
    }),
  };
}

export function summarizeValidation({ claimset }: ClaimsetTreebank, validation: Element): IssueSummary {
  const hasMessage = !!validation.querySelector('message')?.textContent;
  return {
    validator: validation.getAttribute('validator') ?? '',
    type: hasMessage ? 'comment' : 'suggestion',
    meta: validation.getAttribute('meta') ?? '',
    claimNumber: claimset?.getClaimById(validation.getAttribute('claimid') ?? '')?.number,
    count: 1,
  };
}

export function mergeSummaries(summaries: readonly IssueSummary[]): IssueSummary[] {
  const merged: IssueSummary[] = [];
  for (let left = summaries; left.length;) {
    const [first] = left as [IssueSummary];
    const group = left.filter((each) => isSameIssue(first, each));
    left = left.filter((each) => !group.includes(each));
    const counted = [...new Map(group.map((each) => [each.issueId ?? each, each])).values()];
    const claims = [...group.flatMap(({ claimNumber = '' }) => expandNumberRanges(claimNumber)), ...group.flatMap(otherClaimsOf)];
    const count = counted.reduce((sum, each) => sum + each.count, 0);
    merged.push({ ...withoutOtherClaims(first), count, claimNumber: formatList([...new Set(claims)]) });
  }
  return merged;
}

const withoutOtherClaims = ({ otherClaims: _otherClaims, ...summary }: IssueSummary): IssueSummary => summary;
const otherClaimsOf = ({ otherClaims = [] }: IssueSummary): number[] => otherClaims.flatMap((number) => expandNumberRanges(number));

const isSameIssue = (one: IssueSummary, other: IssueSummary): boolean =>
  one === other ||
  (one.issueId !== undefined && one.issueId === other.issueId) ||
  (['validator', 'type', 'meta', 'anchorText'] as const).every((field) => one[field] === other[field]);
