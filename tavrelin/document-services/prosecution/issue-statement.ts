/**
 * Reads what a sentence of a US office action says about claims:
 * "Claims 1-5 are rejected under 35 USC 102(a)(1)" is a rejection of claims 1 to 5 under 35 U.S.C. § 102(a)(1).
 */
import { findLabeledRanges } from '../../claim-language/number-ranges.ts';

export const issueTypes = [
  'rejection',
  'objection',
  'allowance',
  'allowance-conditional',
  'restriction',
  'requirement',
  'advice',
  'non-elected-withdrawal',
  'unknown',
] as const;
export type IssueType = (typeof issueTypes)[number];

export const issueSubjects = ['claims', 'drawings', 'title', 'abstract', 'specification'] as const;
export type IssueSubject = (typeof issueSubjects)[number];

export interface IssueMetadata {
  /** Ascending, each once. */
  readonly claims: readonly number[] | null;
  readonly authority: string | null;
  readonly subject: IssueSubject | null;
}

const MENTION = /\bclaims?\b(?:\(s\))?\s*(?<number>\d+)?/gi;
const ALLOWANCE = /\ballow(?:ed|able)\b|\bpatentable subject matter\b/i;

/** Recognised text takes "l", "I" and "O" for digits, and blanks come between them. */
const DIGIT = '[\\dlIO]';
const SECTION = `(?:1\\.\\d+|${DIGIT}\\s?${DIGIT}\\s?${DIGIT})(?!\\d)`;
const PARAGRAPH = '(?:\\s?\\(\\w{1,3}\\))*(?:,?\\s+(?:first|second|third|fourth|fifth|sixth|[1-6](?:st|nd|rd|th))\\s+paragraph)?';
const CODE = '(?:\\b3[57]\\s*)?\\b[UC]\\.?\\s?[SF]\\.?\\s?[CR]\\b\\.?(?:\\s?§+|\\s?sec(?:tion|\\.)?)?';
const AUTHORITY = new RegExp(
  `${CODE}\\s*${SECTION}${PARAGRAPH}|§+\\s*${SECTION}${PARAGRAPH}|\\b1(?:01|02|03|12)(?=\\s?\\()${PARAGRAPH}|` +
    `(?:\\b(?:non-?statutory|statutory|obviousness[- ]type|provisional)\\s+)*\\bdouble\\s+patent(?:ing)?\\b`,
  'gi',
);

/** The last number before another code or a longer gap belongs to the same ground. */
const LONGEST_GAP = 25;

export function getIssueType(statement: string): IssueType | null;
export function getIssueType<Fallback>(statement: string, fallback: Fallback): IssueType | Fallback;
export function getIssueType(text: string, fallback: unknown = null): unknown {
  if (/\bwithdrawn\b/i.test(text) && /\bnon-?elected\b/i.test(text)) return 'non-elected-withdrawal';
  return typeOfMention(text) ?? typeOfWording(text) ?? fallback;
}

function typeOfMention(text: string): IssueType | undefined {
  const mentions = [...text.matchAll(MENTION)];
  if (!mentions.length) return undefined;
  if (ALLOWANCE.test(text) && mentions.some(({ groups }) => groups!['number'])) {
    if (/\bobject(?:ed|ion)\b|\bwould be\b/i.test(text)) return 'allowance-conditional';
    if (/\b(?:is|are)\b/.test(text)) return 'allowance';
  }
  const isRejected = /\breject(?:ed|ions?)\b/.test(text.replace(/above\s*rejections?/g, ''));
  const isArgument = /\bapplicants?\b/i.test(text) && /\bargu(?:e|me)/.test(text);
  const isPast = /\b(?:moot|withdrawn|incorporated|overcome)\b|\bs[ai]m\w* rationale?\b/.test(text);
  if (isRejected && !isArgument && !isPast) return 'rejection';
  const authorities = text.match(AUTHORITY) ?? [];
  if (authorities.some((authority) => /112.*(?:six|\bf\b)/i.test(authority))) return 'advice';
  return authorities.some((authority) => /double\s*patent/i.test(authority)) ? 'rejection' : undefined;
}

function typeOfWording(text: string): IssueType | undefined {
  if (/restrict.*\brequire|require.*\belect/is.test(text)) return 'restriction';
  const isDemand = /applicant.*\b(?:require|must\b)|(?:\bcorrect|\bnew\b).*\b(?:is|are) required/is.test(text);
  if (isDemand && text !== 'Appropriate correction is required.') return 'requirement';
  if (/applicant.*\badvised\b/is.test(text)) return 'advice';
  return /\bobjected\b/i.test(text) ? 'objection' : undefined;
}

/** Sentences beside it may name the claims. */
export function getIssueMetadata(statement: string, neighbouringSentences: readonly string[] = []): IssueMetadata {
  const [, main = '', see = ''] = /^(.*?)(\.\s*see\b.*)?$/is.exec(statement)!;
  const item = /\b\d{1,4}(?:\s*[-–—]\s*\d{1,4})?\b/;
  const lists = findLabeledRanges([main, ...neighbouringSentences].join('\n'), { item });
  const claimList = lists.find(({ label }) => /claim/i.test(label));
  const claims = claimList?.list.length ? claimList.list : null;
  const text = main + see;
  const subject = findSubject(text, claims !== null);
  return { claims, authority: findAuthority(claimList ? main.replace(claimList.match, '') : main, see), subject };
}

interface Place {
  readonly start: number;
  readonly text: string;
}

function findAuthority(main: string, see: string): string | null {
  const matches = (text: string, offset = 0): Place[] =>
    Array.from(text.matchAll(AUTHORITY), ({ index, 0: match }) => ({ start: offset + index, text: match }));
  const found = matches(main);
  const gap = found.findIndex(({ start }, index) => {
    const previous = found[index - 1];
    return previous && start > previous.start + previous.text.length + LONGEST_GAP;
  });
  const places = gap < 0 ? found : found.slice(0, gap);
  if (see) {
    const cited = matches(see, main.length);
    const [, other] = /see\s+(.*?)\.?$/is.exec(see) ?? [];
    if (cited.length) places.push(...cited);
    else if (other) places.push({ start: main.length + see.indexOf(other), text: other });
  }
  if (!places.length) return null;
  const text = main + see;
  return places
    .map((place, index) => {
      const previous = places[index - 1];
      const between = previous ? text.slice(previous.start + previous.text.length, place.start) : '';
      return (between.length > 10 ? '; ' : between) + normalizeAuthority(place.text).trim();
    })
    .join('');
}

/** "35 USC l 02" becomes "35 U.S.C. § 102". */
function normalizeAuthority(authority: string): string {
  let text = authority
    .replace(/(?<!\w)([\dlIO])\s?([\dlIO])\s?([\dlIO])(?!\w)/g, '$1$2$3')
    .replace(/(?<!\w)[\dlIO]{3}(?!\w)/g, (digits) => digits.replace(/[lI]/g, '1').replace(/O/g, '0'))
    .replace(/\b([UC])\.? ?([SF])\.? ?([CR])\b\.?/gi, '$1.$2.$3.')
    .replace(/([CR]\.)\s?(?:§+|sec(?:tion|\.)?)?\s?(?=\d)/i, '$1 § ');
  if (/^U\.S\.C\./i.test(text)) text = `35 ${text}`;
  if (/^C\.F\.R\./i.test(text)) text = `37 ${text}`;
  const count = (character: string) => text.split(character).length;
  return text.endsWith(')') && count(')') > count('(') ? text.slice(0, -1) : text;
}

function findSubject(text: string, hasClaims: boolean): IssueSubject | null {
  if (hasClaims || /\b(?:elected|election|restricted|restriction)\b/i.test(text)) return 'claims';
  if (/\bdrawing/i.test(text)) return 'drawings';
  if (/\btitle\b/i.test(text)) return 'title';
  if (/\babstract\b/i.test(text)) return 'abstract';
  return /\b(?:specification|disclosure)\b/i.test(text) ? 'specification' : null;
}

/** "1–3 and 5"; "1, 3, and 5". */
export function getClaimListString(claims: Iterable<number>, { sep = '–' }: { readonly sep?: string } = {}): string {
  const runs: [first: number, last: number][] = [];
  for (const claim of [...claims].sort((a, b) => a - b)) {
    const run = runs.at(-1);
    if (run && claim === run[1] + 1) run[1] = claim;
    else runs.push([claim, claim]);
  }
  const items = runs.map(([first, last]) => (first === last ? `${first}` : first + sep + last));
  if (items.length > 1) items.push(`and ${items.pop()}`);
  return items.join(items.length === 2 ? ' ' : ', ');
}

/** "1-3, 5", as attributes have it. */
export const claimsAttribute = (claims: Iterable<number>): string => getClaimListString(claims, { sep: '-' }).replace(/,? and/, ',');
