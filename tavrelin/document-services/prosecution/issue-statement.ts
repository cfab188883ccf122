/**
 * Reads what a sentence of a US office action says about claims:
 * "Claims 1-5 are rejected under 35 USC 102(a)(1)" is a rejection of claims 1 to 5 under 35 U.S.C. § 102(a)(1).
 */
import { findLabeledRanges } from '../../claim-language/number-ranges.ts';
import { allowance, answerToArguments, applicantsView, authorities, claimMentions, wordLetter } from './issue-patterns.ts';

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

/** The last number before another code or a longer gap belongs to the same ground. */
const LONGEST_GAP = 25;

export function getIssueType(statement: string): IssueType | null;
export function getIssueType<Fallback>(statement: string, fallback: Fallback): IssueType | Fallback;
export function getIssueType(text: string, fallback: unknown = null): unknown {
  if (/\bwithdrawn\b/i.test(text) && /\bnon-?elected\b/i.test(text)) return 'non-elected-withdrawal';
  return typeOfMention(text) ?? typeOfWording(text) ?? fallback;
}

function typeOfMention(text: string): IssueType | undefined {
  const mentions = [...text.matchAll(claimMentions)];
  if (!mentions.length || applicantsView.test(text)) return undefined;
  if (allowance.test(text) && mentions.some(({ groups }) => groups!['number'])) {
    if (/\bobject(?:ed|ion)\b|\bwould\s+(?:\w+\s+)?be\b/i.test(text)) return 'allowance-conditional';
    if (/\b(?:is|are)\b/.test(text)) return 'allowance';
  }
  const isArgument = /\bapplicants?\b/i.test(text) && /\bargu(?:e|me)/.test(text);
  const isPast = /\b(?:moot|withdrawn|incorporated|overcomes?|overcame|had\s+been\s+rejected)\b|\b[Ss][ai]m\w*\s+rationale?\b/.test(text);
  const isHistory =
    /\b(?:was|were)\s+rejected\b/.test(text) && /\b(?:previous|last|earlier|Office\s+[Aa]ction\s+(?:of|mailed|dated))\b/.test(text);
  const isLive = !isArgument && !isPast && !isHistory && !answerToArguments.test(text);
  if (isLive && /\breject(?:ed|ions?)\b/.test(text.replace(/above\s*rejections?/g, ''))) return 'rejection';
  const grounds = text.match(authorities) ?? [];
  if (grounds.some((ground) => /112.*(?:six|\bf\b)/is.test(ground))) return 'advice';
  const isUnpatentable = isLive && /\breject|\bunpatentable\b/i.test(text);
  return isUnpatentable && grounds.some((ground) => /double[\s-]*patent/i.test(ground)) ? 'rejection' : undefined;
}

function typeOfWording(text: string): IssueType | undefined {
  if (hasBefore(text, /restrict/i, /\brequire/i) || hasBefore(text, /require/i, /\belect/i)) return 'restriction';
  const isDemand =
    hasBefore(text, /applicant/i, /\b(?:require|must\b)/i) || hasBefore(text, /\b(?:correct|new\b)/i, /\b(?:is|are) required/i);
  if (isDemand && text !== 'Appropriate correction is required.') return 'requirement';
  if (hasBefore(text, /applicant/i, /\badvised\b/i)) return 'advice';
  return /\bobjected\b/i.test(text) ? 'objection' : undefined;
}

/** In one pattern, `first.*then` would take quadratic time on a long text. */
function hasBefore(text: string, first: RegExp, then: RegExp): boolean {
  const at = first.exec(text);
  return !!at && then.test(text.slice(at.index + at[0].length));
}

const CLAIMS_OF_LIST = /\b\d{1,4}(?:\s*[-–—]\s*\d{1,4})?\b/;
/** A design application has one claim, which needs no number. */
const ONLY_CLAIM = /^(?:\d+\.\s*)?The\s+claim\s+(?:is|stands)\b/;

/** Sentences beside a rejection may name its claims; beside an objection they are about something else. */
export function getIssueMetadata(statement: string, neighbouringSentences: readonly string[] = []): IssueMetadata {
  const [, main = '', see = ''] = /^(.*?)(\.\s*see\b.*)?$/is.exec(statement)!;
  const neighbours = /\breject/i.test(statement) ? neighbouringSentences : [];
  const lists = findLabeledRanges([main, ...neighbours].join('\n'), { item: CLAIMS_OF_LIST });
  const claimList = lists.find(({ label }) => /claim/i.test(label));
  const claims = claimList?.list.length ? claimList.list : ONLY_CLAIM.test(statement) ? [1] : null;
  // what stands behind the list keeps its place
  const withoutClaims = claimList ? main.replace(claimList.match, (match) => ' '.repeat(match.length)) : main;
  return { claims, authority: findAuthority(withoutClaims, see), subject: findSubject(main + see, claims !== null) };
}

interface Place {
  readonly start: number;
  readonly text: string;
}

function findAuthority(main: string, see: string): string | null {
  const matches = (text: string, offset = 0): Place[] =>
    Array.from(text.matchAll(authorities), ({ index, 0: match }) => ({ start: offset + index, text: match }));
  const found = matches(main);
  const gap = found.findIndex(({ start }, index) => {
    const previous = found[index - 1];
    return previous && start > previous.start + previous.text.length + LONGEST_GAP;
  });
  const places = gap < 0 ? found : found.slice(0, gap);
  if (see) {
    const cited = matches(see, main.length);
    const [, other = ''] = /see\s+(.*?)\.?$/is.exec(see) ?? [];
    if (cited.length) places.push(...cited);
    else if (/\d/.test(other)) places.push({ start: main.length + see.indexOf(other), text: other }); // not "See below"
  }
  const text = main + see;
  const pieces = places.map((place, index) => {
    const previous = places[index - 1];
    const between = previous ? text.slice(previous.start + previous.text.length, place.start) : '';
    return (between.length > 10 ? '; ' : between) + normalizeAuthority(place.text).trim();
  });
  return pieces.join('') || null;
}

/** "35 USC l 02" becomes "35 U.S.C. § 102". */
function normalizeAuthority(authority: string): string {
  let text = authority
    .replace(/(?<!\w)([\dlIO])\s+([\dlIO])\s+([\dlIO])(?!\w)/g, '$1$2$3')
    .replace(digitLikeLetters, (letter) => (letter === 'O' ? '0' : '1'))
    .replace(/([UC])[.,]? ?([SF])[.,]? ?([CR])\b[.,]?/gi, '$1.$2.$3.')
    .replace(/([CR]\.) ?(?:[^\d§]|§|sec\.?)? ?(?=\d)/i, '$1 § ');
  if (/^U\.S\.C\./i.test(text)) text = `35 ${text}`;
  if (/^C\.F\.R\./i.test(text)) text = `37 ${text}`;
  const count = (character: string) => text.split(character).length;
  return text.endsWith(')') && count(')') > count('(') ? text.slice(0, -1) : text;
}
const digitLikeLetters = new RegExp(`[lIO](?!${wordLetter})`, 'g');

/** What is objected to stands before the reason: "The specification is objected to because the drawings …". */
function findSubject(text: string, hasClaims: boolean): IssueSubject | null {
  if (hasClaims || /\b(?:elected|election|restricted|restriction)\b/i.test(text)) return 'claims';
  return findTopic(/^.*?(?=\b(?:objected|required)\b)/is.exec(text)?.[0] ?? '') ?? findTopic(text);
}

function findTopic(text: string): IssueSubject | null {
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
