/** The issues of an office action in a template: each gets a copy of the passage that is meant for its kind. */
import { isKnownIssueCategory } from '../../document-services/prosecution/issue-category.ts';
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { findAllBookmarks } from '../../docx-library/templates/word-bookmarks.ts';
import { findAllFields } from '../../docx-library/templates/word-fields.ts';
import { sortBookmarks, type IssueBookmark } from './template-bookmarks.ts';

export interface FilledIssueGroup {
  readonly sectionBookmark: IssueBookmark;
  /** With the paragraphs made for each. */
  readonly issueData: readonly { readonly issue: USIssue; readonly nodes: readonly Element[] }[];
}

/** Fills every group in its place. */
export function fillIssues(part: Document, issues: readonly USIssue[]): void {
  for (const group of getIssueGroups(part))
    for (const { sectionBookmark } of fillIssueGroup(part, group, issues)) sectionBookmark.unBookmark();
}

export const getIssueGroups = (part: Document): string[] => [
  ...new Set(sortBookmarks(findAllBookmarks(part)).issueSections.map(({ group }) => group)),
];

const OTHERS = 'unknown';

/** Passages without an issue go, and with them a section that has no other. */
export function fillIssueGroup(
  part: Document,
  group: string,
  issues: readonly USIssue[],
  { requireUnknownBookmark = false }: { readonly requireUnknownBookmark?: boolean } = {},
): FilledIssueGroup[] {
  const { issueSections, issueTypes } = sortBookmarks(findAllBookmarks(part));
  const types = issueTypes.filter((bookmark) => bookmark.group === group);
  const others = types.find(({ type }) => type === OTHERS);
  if (requireUnknownBookmark && !others) throw new Error('No unknown issues bookmark found');
  const placed = Map.groupBy(
    issues,
    ({ category, superCategory }) =>
      types.find(({ type }) => isKnownIssueCategory(type) && (type === category || type === superCategory)) ?? others,
  );

  return issueSections
    .filter((bookmark) => bookmark.group === group)
    .flatMap((sectionBookmark) => {
      const issueData: { readonly issue: USIssue; readonly nodes: readonly Element[] }[] = [];
      for (const bookmark of types.filter(({ section }) => section === sectionBookmark.section)) {
        const copies = (placed.get(bookmark) ?? []).map((issue) => ({ issue, nodes: bookmark.cloneContents() }));
        if (copies.length) bookmark.replaceParagraphs(copies.flatMap(({ nodes }) => nodes));
        else bookmark.remove();
        issueData.push(...copies);
      }
      if (!issueData.length) {
        sectionBookmark.remove();
        return [];
      }
      for (const { issue, nodes } of issueData) fillIssueFields(part, nodes, issue);
      return [{ sectionBookmark, issueData }];
    });
}

const values: Readonly<Record<string, (issue: USIssue) => string | number | null>> = {
  'issue.statement': ({ text }) => text,
  'issue.claims': (issue) => issue.formatClaims(),
  'issue.claims.count': ({ claimsArray }) => claimsArray.length,
  'issue.claims.were': (issue) => issue.formatClaims('was', 'were'),
  'issue.claims.are': (issue) => issue.formatClaims('is', 'are'),
  'issue.authority': ({ authority }) => authority,
  'issue.citations': (issue) => issue.formatCitations(),
  'issue.citations.count': ({ citationsArray }) => citationsArray.length,
  'issue.citations.short': (issue) => issue.formatShortCitations(),
};

/** A missing authority is left to the fields of the whole document. */
function fillIssueFields(part: Document, nodes: readonly Element[], issue: USIssue): void {
  for (const field of findAllFields(part, nodes).reverse()) {
    const instruction = field.getInstruction();
    if (instruction.type !== 'variable' || !Object.hasOwn(values, instruction.fieldName)) continue;
    const value = values[instruction.fieldName]!(issue);
    if (value !== null) field.fill(instruction.evaluate({ [instruction.fieldName]: value }), true);
  }
}
