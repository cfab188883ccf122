/** An issue that an examiner raised, read out of the office action's stored HTML. */
import type { EpIssueCategory, EpIssueDefinition, UsIssueCategory, UsIssueSuperCategory } from '../../editor/issue-categories.ts';

export interface IssueMetadata {
  readonly claims: readonly number[];
  readonly subject: string | null;
  readonly authority: string | null;
}

export interface BaseIssue {
  readonly id: string;
  /** The `issue-start` element and the `issue-end` element of the same name. */
  readonly startMarker: Element;
  readonly endMarker: Element;
  readonly range: Range;
  readonly text: string;
  readonly metadata: IssueMetadata;
  /** "1–3 and 5". */
  readonly claims: string;
  readonly claimsArray: readonly number[];
  /** "1-3, 5", for the attribute of the displayed issue. */
  readonly claimsAttr: string;
  readonly subject: string | null;
}

export interface USIssue extends BaseIssue {
  /** Chosen by a person; wins over the computed category when it is one of ours. */
  readonly categoryAnnotation: string | null;
  readonly category: UsIssueCategory;
  readonly displayCategory: string;
  readonly superCategory: UsIssueSuperCategory;
  readonly authority: string | null;
  /** Over prior art, or for double patenting. */
  readonly isArtRejection: boolean;
  readonly citationsArray: readonly Element[];
  /** "claims 1–3 are rejected"; empty when the issue names no claims. */
  formatClaims(singularSuffix?: string, pluralSuffix?: string): string;
  formatCitations(): string;
  /** "Smith in view of Jones and Lee". */
  formatShortCitations(): string;
}

export interface EPIssue extends BaseIssue {
  readonly issueDefinition: EpIssueDefinition;
  readonly category: EpIssueCategory;
  readonly displayCategory: string;
  /** Type, "-" and number, such as "Article-56". */
  readonly authority: string;
}

/** Around an issue in displayed office actions; both carry `data-issue-id`. */
export const issueStatementClasses = { start: 'js-issue-statement-start', end: 'js-issue-statement-end' } as const;
