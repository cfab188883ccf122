/** What an objection of the European Patent Office rests on, by its sentence alone, and the marks around it. */
import { claimsAttribute } from './issue-statement.ts';
import { EP_ISSUE_CATEGORIES, encodeEpIssueStartData, findEpIssueCategory, type EpIssueCategoryRule } from './ep-issue-categories.ts';
import type { EpIssueClass, EpIssueSubject } from '../../editor/ep-issue-data.ts';
import { issueStatementClasses } from './office-action-issue.ts';

/** An authority with the numbers that belong to it: "Articles 52(1), 54 and 56". Group 1 is there for Articles only. */
const NUMBERS =
  /(?<!\p{L})(?:(art(?:icles?|ikeln?|s?\.|s)?)|rules?|regeln?|règles?|r\.)\s?((?:\d+[a-z]?|\(\w{1,3}\)|[\s,]|and|und|et|or|oder|ou)+)/giu;

const byAuthority: readonly [category: EpIssueClass, kind: 'Article' | 'Rule', number: RegExp][] = [
  ['therapeutic-exclusion', 'Article', /(?<!\d)53\s?\(?c/],
  ['medical-use-format-error', 'Article', /(?<!\d)54\s?\(5\)/],
  ['lack-of-novelty', 'Article', /(?<!\d)54(?!\d)/],
  ['lack-of-inventive-step', 'Article', /(?<!\d)56(?!\d)/],
  ['lack-of-unity', 'Article', /(?<!\d)82(?!\d)/],
  ['insufficient-disclosure', 'Article', /(?<!\d)83(?!\d)/],
  ['lack-of-clarity', 'Article', /(?<!\d)84(?!\d)/],
  ['description-deficiency', 'Rule', /(?<!\d)42(?!\d)/],
  ['claim-format-requirements', 'Rule', /(?<!\d)43(?!\d)/],
  ['excluded-subject-matter', 'Article', /(?<!\d)52\s?\([23]\)/],
];
const byWords: readonly [category: EpIssueClass, words: RegExp][] = [
  ['lack-of-novelty', /\b(?:not new|novel|novelty|anticipate[sd]?|nicht neu|neuheit|pas nouve(?:au|lle)|nouveauté)\b/i],
  ['lack-of-inventive-step', /\binventive\s+step\b|\bobvious\b|\berfinderischen?\s+tätigkeit|\bactivité\s+inventive\b/i],
  ['lack-of-unity', /\bunity\b|\bsingle general inventive concept\b|einheitlichkeit|\bunité d.invention\b/i],
  ['insufficient-disclosure', /\bcarried out by\b|\bsufficiently clear and complete\b/i],
  ['lack-of-clarity', /\b(?:not clear|unclear|clarity|not concise|nicht klar|unklar|pas claire?s?)\b/i],
  ['therapeutic-exclusion', /\bmethods? (?:for|of) treatment\b/i],
];
const PRAISE = /\b(?:is|are) (?:new|novel)\b|\binvolves? an inventive step\b|(?<!\bto )\bmeets? the requirements\b/i;
const DENIAL = /\b(?:not|no|nor|neither|lacks?|lacking|without|contrary|fails?)\b/i;

/** By the authority it names, else by its words, else by Article 52 alone. Null for a statement that a requirement is met. */
export function classifyEpIssueStatement(text: string): EpIssueCategoryRule | null {
  if (PRAISE.test(text) && !DENIAL.test(text)) return null;
  const numbers = { Article: '', Rule: '' };
  for (const [, article, list] of text.matchAll(NUMBERS)) numbers[article ? 'Article' : 'Rule'] += `${list} `;
  const found = byAuthority.find(([, kind, number]) => number.test(numbers[kind])) ?? byWords.find(([, words]) => words.test(text));
  const classification = found?.[0] ?? (/(?<!\d)52(?!\d)/.test(numbers.Article) ? 'excluded-subject-matter' : null);
  return EP_ISSUE_CATEGORIES.find((category) => category.classification === classification) ?? null;
}

/** Stands before the statement and says what it is about. */
export function epIssueStartSpan(
  issueId: string,
  category?: EpIssueCategoryRule | null,
  claims?: readonly number[] | null,
  subject?: EpIssueSubject | null,
): HTMLSpanElement {
  const { type: authorityType, number: authorityNumber } = category?.authority ?? {};
  const issueClass = findEpIssueCategory(category?.authority)?.classification;
  const data = { issueId, authorityType, authorityNumber, claims: claimsAttribute(claims ?? []), issueClass };
  return newMark(issueStatementClasses.start, encodeEpIssueStartData({ ...data, subject: subject === 'other' ? null : subject }));
}

export const epIssueEndSpan = (issueId: string): HTMLSpanElement => newMark(issueStatementClasses.end, encodeEpIssueStartData({ issueId }));

function newMark(className: string, attributes: Readonly<Record<string, string>>): HTMLSpanElement {
  const span = document.createElement('span');
  span.className = className;
  for (const [name, value] of Object.entries(attributes)) span.setAttribute(name, value);
  return span;
}
