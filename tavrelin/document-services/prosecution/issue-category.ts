/** Which category an issue of an office action has, and how screens call it. */
import { epIssueCategories, usIssueCategories, type UsIssueCategory } from '../../editor/issue-categories.ts';
import { getIssueMetadata, getIssueType } from './issue-statement.ts';

export const isUsIssueCategory = (category: string | null): category is UsIssueCategory =>
  usIssueCategories.some((known) => known.category === category);

/** "112" is what a statement without a paragraph of that section has. It also stands for "112_a" and "112_b". */
export type FoundUsCategory = UsIssueCategory | '112';

export const isKnownIssueCategory = (category: string): boolean => category === '112' || isUsIssueCategory(category);

export function issueCategoryLabel(category: string): string {
  const known: readonly { readonly category: string; readonly label: string }[] = [...usIssueCategories, ...epIssueCategories];
  return category === '112' ? '§112' : (known.find((entry) => entry.category === category)?.label ?? 'Unknown');
}

export function getIssueCategory(type: string, authority: string, subject: string): FoundUsCategory {
  if (subject === 'drawings' || subject === 'title' || subject === 'abstract' || subject === 'specification') return subject;
  if (subject !== 'claims') return 'unknown';
  if (type === 'allowance' || type === 'allowance-conditional') return 'allowance';
  if (/\b112\s*\(a\)|\b112\b.*\bfirst\b/is.test(authority)) return '112_a';
  if (/\b112\s*\(b\)|\b112\b.*\bsecond\b/is.test(authority)) return '112_b';
  const [section] = /\b(?:101|102|103|112)\b/.exec(authority) ?? [];
  if (section) return section as FoundUsCategory;
  if (/\bdouble\Wpatenting\b/i.test(authority)) return 'doublePatenting';
  return type === 'restriction' ? 'restriction' : 'claimsGeneral';
}

/** Double patenting of the same invention is rejected under § 101 and answered as double patenting. */
export function usCategoryFromText(statement: string, { authority, subject } = getIssueMetadata(statement)): FoundUsCategory {
  const category = getIssueCategory(getIssueType(statement, ''), authority ?? '', subject ?? '');
  return category === '101' && /\bsame\s+invention\s+as\b|\bdouble[\s-]+patent/i.test(statement) ? 'doublePatenting' : category;
}
