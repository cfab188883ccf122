/**
 * An issue has two forms: spans that say what the issue is about, for showing and for responses, and markers that an editor keeps
 * while the text around them changes.
 */
import { formatList } from '../../claim-language/format-list.ts';
import { epIssueCategories } from '../../editor/issue-categories.ts';
import { epAuthorityTypes, type EpIssueStartData } from '../../editor/ep-issue-data.ts';
import { encodeEpIssueData, getCategoryAnnotation, getIssueId } from '../../editor/marker-names.ts';
import { encodeEpIssueStartData, readEpIssueStartData } from './ep-issue-categories.ts';
import { claimsAttribute, getIssueType, type IssueMetadata } from './issue-statement.ts';
import { EPIssue, issueStatementClasses, type BaseIssue } from './office-action-issue.ts';

const ISSUE_ID = 'data-issue-id';

/** Reads a US office action. */
export function issueStatementsToMarkers(content: Element | string): string {
  return toMarkers(content, (span) => span.getAttribute(ISSUE_ID));
}

/** Category and data go into the names, so that they stay with the issue. */
export function epIssueStatementsToMarkers(content: Element | string): string {
  return toMarkers(content, (span) => {
    const data = readEpIssueStartData((name) => span.getAttribute(name));
    return data && encodeEpIssueData(data.issueId, epCategoryOf(data), data);
  });
}

/** The class says more than the authority: Article 54(5) has a category of its own. */
function epCategoryOf({ issueClass, authorityType, authorityNumber }: EpIssueStartData): string {
  const authority = `${authorityType}-${authorityNumber}`;
  return issueClass || (epIssueCategories.find((definition) => definition.authority === authority)?.category ?? 'unknown');
}

/** A start without a name marks no issue. */
function toMarkers(content: Element | string, nameOf: (start: Element) => string | null): string {
  const container = typeof content === 'string' ? parse(content) : content;
  const names = new Map<string | null, string>();
  const replace = (span: Element, tagName: string, name: string | null) => {
    const marker = container.ownerDocument.createElement(tagName);
    if (name !== null) marker.setAttribute('name', name);
    span.replaceWith(marker);
  };
  for (const span of container.querySelectorAll(`span.${issueStatementClasses.start}`)) {
    const name = nameOf(span);
    if (name !== null) names.set(span.getAttribute(ISSUE_ID), name);
    replace(span, 'issue-start', name);
  }
  for (const span of container.querySelectorAll(`span.${issueStatementClasses.end}`)) {
    const id = span.getAttribute(ISSUE_ID);
    replace(span, 'issue-end', names.get(id) ?? id);
  }
  return container.innerHTML;
}

/** `decorate` marks what else is shown, such as cited passages. A start whose issue is unknown stays a marker. */
export function issueMarkersToStatements(
  html: string,
  issues: Readonly<Record<string, BaseIssue>>,
  decorate: (container: Element) => void = () => {},
): string {
  const container = parse(html);
  for (const marker of container.querySelectorAll('issue-start')) {
    const name = marker.getAttribute('name') ?? '';
    const id = getIssueId(name);
    if (!Object.hasOwn(issues, id)) continue;
    const span = container.ownerDocument.createElement('span');
    const issue = issues[id]!;
    const { authority, subject, claims } = issue.metadata;
    decorateIssueStart(issue.text, id, span, issue instanceof EPIssue ? {} : { authority, subject, claims });
    if (issue instanceof EPIssue) describeEpIssue(span, issue);
    const annotation = getCategoryAnnotation(name);
    if (annotation) span.setAttribute('data-issue-type-override', annotation);
    marker.replaceWith(span);
  }
  for (const marker of container.querySelectorAll('issue-end')) {
    const span = container.ownerDocument.createElement('span');
    decorateIssueEnd(getIssueId(marker.getAttribute('name') ?? ''), span);
    marker.replaceWith(span);
  }
  decorate(container);
  return container.innerHTML;
}

export function decorateIssueStart(
  statement: string,
  id: string,
  span: Element,
  { claims, authority, subject }: Partial<IssueMetadata>,
): void {
  span.classList.add(issueStatementClasses.start);
  span.setAttribute(ISSUE_ID, id);
  span.setAttribute('data-issue-type', getIssueType(statement, 'unknown'));
  if (claims?.length) span.setAttribute('data-claims', claimsAttribute(claims));
  if (authority) span.setAttribute('data-authority', authority);
  if (subject) span.setAttribute('data-subject', subject);
}

export function decorateIssueEnd(id: string, span: Element): void {
  span.classList.add(issueStatementClasses.end);
  span.setAttribute(ISSUE_ID, id);
}

function describeEpIssue(span: Element, { id, authority, category, claimsArray, metadata, subject }: EPIssue): void {
  const [type, number] = (metadata.authority ?? authority).split(/-(.*)/s);
  const data: EpIssueStartData = {
    issueId: id,
    authorityType: epAuthorityTypes.find((known) => known === type) ?? null,
    authorityNumber: number ?? null,
    claims: formatList(claimsArray),
    subject,
    issueClass: category === 'unknown' ? null : category,
  };
  for (const [name, value] of Object.entries(encodeEpIssueStartData(data))) span.setAttribute(name, value);
}

const parse = (html: string): HTMLElement => new DOMParser().parseFromString(html, 'text/html').body;
