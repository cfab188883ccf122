/** Marks in the HTML of an office action: issues, cited documents and cited passages. Attributes keep what was found. */
import { issueStatementClasses } from '../../document-services/prosecution/office-action-issue.ts';

/** "-start" and "-end" follow. @public */
export const ISSUE_STATEMENT_CLASS = 'js-issue-statement';
export const PINCITE_CLASS = 'js-pin-cite';

export const officeActionClasses = {
  issueStart: issueStatementClasses.start,
  issueEnd: issueStatementClasses.end,
  /** Around the statement, only while asked for. */
  issueStatement: 'js-issue-statement ui-issue-statement',
  citedArt: 'js-cited-art',
  /** The short name inside a citation. */
  citedArtShort: 'js-cited-art-short ui-cited-art-short citation-short-ref',
  /** A later mention by the short name. */
  shortReference: 'citation-short-ref',
  pinCite: PINCITE_CLASS,
  leftIndent: 'ui-left-indent',
  firstLineIndent: 'ui-first-line-indent',
} as const;

/** The class that finds one citation. */
export const citedArtClass = (citationId: string): string => `${officeActionClasses.citedArt}-${citationId}`;

export const officeActionAttributes = {
  issueId: 'data-issue-id',
  issueType: 'data-issue-type',
  /** "1-3, 5". */
  claims: 'data-claims',
  authority: 'data-authority',
  subject: 'data-subject',
  citedArtId: 'data-art-id',
  citation: 'data-citation',
  paragraphs: 'data-paragraphs',
  lines: 'data-lines',
} as const;

/** "001" for the first issue of an office action. */
export const issueIdAt = (index: number): string => String(index + 1).padStart(3, '0');
