/**
 * What sentences of US office actions say of claims and of the law. Scans read "1" as "l" or "I" and "0" as "O", and put blanks between digits.
 * No pattern holds a repeated group that matches one text in two ways, so that none slows down on long paragraphs.
 */

const DIGIT = '[0-9lIO]';
/** A digit-like letter before one of these belongs to a word. */
export const wordLetter = '[A-HJ-NP-Za-km-z]';

const CLAIM_NUMBER = String.raw`\d{1,4}(?!\d)|[lI](?=\s?[-–—,]\s?\d)`;
/** "claim", "Claims 1", "Claim(s) 1", "Claims: l-5". */
export const claimMentions = new RegExp(String.raw`\bclaims?\b(?:\s?\(s\))?(?::?\s{0,3}(?<number>${CLAIM_NUMBER}))?`, 'gi');

/** "Applicant submits that claim 1 is allowable": nothing that the examiner grants. */
export const applicantsView =
  /\bapplicants?(?:['’]s?\s\w+)?(?:\s(?:\w+ly|also|further|then|has|have)){0,2}\s(?:argu|submit|assert|conten[dt]|alleg|believ|stat(?:e|ing)|urg|request)\w*\s(?:[^,.;]{0,60}\s)?(?:that|claims?)\b/i;

/** "Regarding the rejection of claims 1-5, …" answers what the applicant said of a rejection that stands elsewhere. */
export const answerToArguments =
  /^\W{0,3}(?:Regarding|Concerning|As\s(?:to|for)|(?:In|With)\s(?:regards?|respect|response)\s(?:to|of))\s[^,]{0,60}\brejections?\b(?!.*\bmaintained\b)/is;

/** Not "allowability", which announces the opposite, nor "should claim 3 be found allowable". */
export const allowance = /\b(?:allowed|(?<!\b(?:found|indication\sof)\s)allowable|patentable\s+subject\s+matter)\b/i;

const SUBSECTION = String.raw`(?:\s?\(\s?(?:[a-z]|[0-9lI]|[a-z][0-9lI]|pre-AIA|AIA)\s?\))`;
const ORDINAL = '(?:first|second|third|fourth|fifth|sixth|1st|2nd|3rd|4th|5th|6th)';
const PARAGRAPH = String.raw`(?:,?\s{1,2}${ORDINAL}(?:\s{1,2}(?:paragraph|para\.?|¶)|(?=\s{1,2}and\b)))`;
const SECTION_NUMBER = String.raw`(?:[1-3lI]\s?${DIGIT}\s?${DIGIT}(?![0-9A-Za-z]))`;
const SECTION_SIGN = String.raw`(?:\s{0,2}(?:§{1,2}|[Ss]ec(?:tions?|s?\.)?))?`;
const STATUTE = String.raw`(?:\bpre-AIA\s{1,2})?(?:\b35\s{0,2})?\bU\s?[.,]?\s?[SF]\s?[.,]?\s?C\s?[.,]?${SECTION_SIGN}\s{0,2}${SECTION_NUMBER}`;
const BARE_SECTION = String.raw`(?:§{1,2}|\b[Ss]ections?)\s{0,2}${SECTION_NUMBER}(?!\.\d)`;
const MORE_SECTIONS = String.raw`(?:\s?(?:\/|,|and\/or|and|or|&)\s?(?:(?:§\s?)?${SECTION_NUMBER}${SUBSECTION}{0,3}|\([a-z]\)(?:\(\d\))?)){0,3}`;
const RULE_SIGN = String.raw`(?:\s{0,2}(?:§|[Ss]ec(?:tion|\.)?|[Rr]ule|[Pp]art))?`;
const RULE = String.raw`(?:\b37\s{0,2})?\bC\s?[.,]?\s?F\s?[.,]?\s?R\s?[.,]?${RULE_SIGN}\s{0,2}\d{1,2}\.\d{1,4}(?:\s?\([a-z0-9]{1,3}\)){0,4}`;
const DOUBLE_PATENTING_KIND = String.raw`(?:non-?\s?statutory|obviousness[\s-]type|statutory|same\s+invention(?:\s+type)?)`;
const DOUBLE_PATENTING = String.raw`\b(?:${DOUBLE_PATENTING_KIND}\s+){0,2}double[\s-]+patent(?:ing)?\b`;

/** "35 U.S.C. 112 (pre-AIA), sixth paragraph", "35 USC 1O3(a)", "§ 102/103", "37 CFR 1.83(a)", "nonstatutory double patenting". */
export const authorities = new RegExp(
  `(?:${STATUTE}|${BARE_SECTION})${SUBSECTION}{0,4}${PARAGRAPH}?${MORE_SECTIONS}|${RULE}|${DOUBLE_PATENTING}`,
  'g',
);
