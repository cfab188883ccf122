/** Marks what an examiner rejects, objects to, requires or allows. */
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import { getIssueCategory } from '../../document-services/prosecution/issue-category.ts';
import { decorateIssueEnd, decorateIssueStart } from '../../document-services/prosecution/issue-markers.ts';
import { getIssueMetadata, getIssueType } from '../../document-services/prosecution/issue-statement.ts';
import type { TextRange } from '../../document-services/prosecution/office-action-sentences.ts';
import { issueIdAt, officeActionAttributes as attributes, officeActionClasses as classes } from './office-action-markers.ts';
import { findStatements, oneLine } from './sentences.ts';
import { isStandardSentence } from './standard-sentences.ts';
import { wrapText } from './wrap-text.ts';

/** `before`: how many issues the office action has before the paragraph. Gives how many there are now. */
export function markIssues(paragraph: Element, before: number): number {
  const text = paragraph.textContent;
  const ranges = findStatements(text);
  const textOf = (range: TextRange | undefined) => (range ? oneLine(text.slice(range.start, range.end)) : '');
  const issues = ranges.flatMap((range, index) => {
    const statement = textOf(range);
    const type = isStandardSentence(statement) ? null : getIssueType(statement);
    const metadata = type && getIssueMetadata(statement, [textOf(ranges[index - 1]), textOf(ranges[index + 1])]);
    return metadata && (metadata.claims || type !== 'rejection') ? [{ range, statement, metadata }] : [];
  });
  for (const [index, { range, statement, metadata }] of [...issues.entries()].reverse()) {
    const id = issueIdAt(before + index);
    const [start, wrapper, end] = ['span', 'span', 'span'].map((name) => paragraph.ownerDocument.createElement(name));
    decorateIssueStart(statement, id, start!, metadata);
    wrapper!.className = classes.issueStatement;
    decorateIssueEnd(id, end!);
    wrapText(paragraph, range, wrapper!);
    wrapper!.before(start!);
    wrapper!.after(end!);
  }
  return before + issues.length;
}

/** "The rejection of claims 1-5 under 35 U.S.C. 103 is maintained." */
const isReminder = (statement: string): boolean =>
  /\brejections?\b/.test(statement) && /\b(?:maintained|sustained|proper)\b/.test(statement) && !/\brejected\b/.test(statement);

/**
 * "Claims 1-20 are rejected." at the beginning says only what the rejections behind it say again, and so do reminders in the answer to
 * arguments. One that names a claim for which there is no other rejection of its kind stays.
 */
export function dropRepeatedRejections(root: Element): void {
  const rejections = Array.from(root.querySelectorAll(`.${classes.issueStart}[${attributes.issueType}="rejection"]`), (start) => {
    const authority = start.getAttribute(attributes.authority);
    const claims = expandNumberRanges(start.getAttribute(attributes.claims) ?? '');
    const category = authority && getIssueCategory('rejection', authority, 'claims');
    return { start, claims, category, isRepeated: !category || isReminder(start.nextElementSibling?.textContent ?? '') };
  });
  const full = rejections.filter(({ isRepeated }) => !isRepeated);
  const explained = Map.groupBy(full, ({ category }) => category).set(null, full);
  const explainedClaims = new Map(Array.from(explained, ([category, list]) => [category, new Set(list.flatMap(({ claims }) => claims))]));
  const ends = Map.groupBy(root.querySelectorAll(`.${classes.issueEnd}`), (end) => end.getAttribute(attributes.issueId));
  for (const { start, claims, category, isRepeated } of rejections) {
    if (!isRepeated || !claims.every((claim) => explainedClaims.get(category)?.has(claim))) continue;
    const wrapper = start.nextElementSibling;
    if (wrapper?.className === classes.issueStatement) wrapper.replaceWith(...wrapper.childNodes);
    ends.get(start.getAttribute(attributes.issueId))?.[0]?.remove();
    start.remove();
  }
}

/** An office action that is read again starts from its plain text. */
export function removeMarks(root: Element): void {
  for (const mark of root.querySelectorAll(`.${classes.issueStart}, .${classes.issueEnd}`)) mark.remove();
  const wrappers = ['js-issue-statement', classes.citedArt, classes.shortReference, classes.pinCite];
  for (const mark of root.querySelectorAll(wrappers.map((name) => `.${name}`).join())) mark.replaceWith(...mark.childNodes);
}
