/** How a rejection names the documents that it relies on. */
import { FOREIGN, patOrPubNumber } from './document-numbers.ts';

const join = (...parts: readonly (RegExp | string)[]): string =>
  parts.map((part) => (typeof part === 'string' ? part : part.source)).join('');

/** Scans read "al" as "ai", "at" or "a1". */
export const etAl = /\bet[\s.,]{0,3}a[lit1]?\b\.?/i;
export const apostropheLike = "['’‘`´]";

/** Between two documents of a rejection, but not before "hereinafter Smith" or a kind code. Numbers, names with "Jr." and brackets are protected first. */
export const referenceSeparator =
  /\s{0,6}(?:[,;]\s{0,6})?(?:\b(?:and|or)\s{1,6})?(?:\bfurther\s{1,6})?\b(?:in\s{1,6}(?:further\s{1,6})?view(?:\s{1,6}o\s?f)?|in\s{1,6}combination\s{1,6}with|as\s{1,6}(?:further\s{1,6})?(?:modified|evidenced|taught)\s{1,6}by|taken\s{1,6}with|with)\b\s{0,6}|\s{0,6}[,;](?!\s{0,6}(?:here(?:in)?|[ABCEHPSUTY]\d\b))\s{0,6}(?:(?:and|or)\s{1,6})?(?:further\s{1,6})?|\s{1,6}(?:and|or|&)\s{1,6}(?:further\s{1,6})?/;

const NAME = String.raw`(?:(?:[Vv][ao]n|[Dd]e[nrl]?|[Ll]a|[Dd]i|[Dd]u|Mc|Mac|St\.)\s){0,2}\p{Lu}(?:\p{L}|['’](?=\p{L}))+(?:-(?:\p{L}|['’](?=\p{L}))+){0,2}`;
const NOT_A_NAME =
  'U|US|USPN?|USPG-?P(?:ub|UB)s?|WO|WIPO|EP|JP|CN|KR|DE|GB|PG|PGP|PGPUB|PN|NPL|The|Patents?|Publ?|Publication|Application|Appl|Pat|Pub|Pubs|PGPub|No|Nos|Pre|Grant|International|Document|Claims?|January|February|March|April|May|June|July|August|September|October|November|December';

/** Group 1 is the name by which the office action goes on: (hereinafter "Wilson"), "herein referred to as Wilson '348", "(Feuer)" at the end. */
export const hereinafter = new RegExp(
  join(
    String.raw`[,;]?\s{0,6}(?:[([]?\s{0,6}\bhere(?:in)?-?\s?(?:after|in)?\b,?(?:\s{1,6}(?:simply|referred|to|known|called|as|the)\b){0,5}[\s:,]*["“'‘]*|[([]\s{0,6}["“'‘]*(?=${NAME}(?:\s${apostropheLike}\d{3})?(?:\set\sal\.?)?\s{0,6}["”'’]*\s{0,6}[)\]]\s{0,6}$)(?!(?:${NOT_A_NAME})\b))`,
    String.raw`((?<=["“])[^"“”]{2,40}(?=["”])|\d?${NAME}(?:\s${apostropheLike}\d{3})?)(?![\p{L}\d])["”'’]*(?:(?<=[([]\s{0,6}["“'‘]*(?:here[^()[\]]{0,60})?\1["”'’]*)\s{0,6}[)\]])?`,
  ),
  'u',
);

/** A name alone in brackets or quotes at the end: "(Feuer)". */
export const shortName = new RegExp(String.raw`(?<=[("“]\s?["“]?)${NAME}(?:\s${apostropheLike}\d{3})?(?=["”]?\s?["”)]+\s*\)?$)`, 'u');
/** The first name that is no word of a citation. */
export const inventorName = new RegExp(
  String.raw`(?<![\p{L}'’-])(?!(?:${NOT_A_NAME})(?![\p{L}'’]))${NAME}(?:\s?${apostropheLike}\d{3}(?!\d))?`,
  'u',
);

/** From the section number up to the first document; also "over claims 1-10 of", so that no claims are left in front of a patent. */
export const artRejection = new RegExp(
  join(
    /^[^]{0,700}?\b(?:(?:anticipated|taught)\s{1,6}by|claiming\s{1,6}the\s{1,6}same\s{1,6}invention\s{1,6}as(?:\s{1,6}that)?(?=\s{1,6}of)|(?:unpatentable|obvious)(?:\s{1,6}(?:and\s{1,6}obvious|subject\s{1,6}matter))?\s{1,6}(?:over|in\s{1,6}view\s{1,6}of)|obvious\s{1,6}in\s{1,6}light\s{1,6}of|not\s{1,6}patentably\s{1,6}distinct\s{1,6}from)/,
    /(?:\s{1,6}or,?\s{1,6}(?:in\s{1,6}the\s{1,6})?alternative(?:ly)?,?[^]{0,120}?\b(?:obvious|unpatentable)\s{1,6}over)?/,
    /(?:\s{1,6}(?:the\s{1,6}combination\s{1,6}of|either(?:\s{1,6}one)?\s{1,6}of))?/,
    /(?:(?:\s{1,6}of)?\s{1,6}claims?(?:\(s\))?\s{1,6}\d[\d\s,–—-]{0,80}(?:\s?(?:and|or|&|to|through)\s{1,6}\d{1,4}[\d\s,–—-]{0,20})?\s{0,6}of(?:\s{1,6}prior)?)?\s{1,6}/,
  ),
  'i',
);

/** What stands before the claims of a copending application; it is cut off, so that "Application No. 17/999,999" is left. */
export const copendingApplication =
  /^[^]{0,700}?\b(?:over|not\s+patentably\s+distinct\s+from|same\s+invention\s+as(?:\s+that\s+of)?)\s(?=[^;]{0,160}\bco-?\s?pending\b)/i;

/** What an examiner explains behind the documents. */
export const explanation =
  /(?:[.;,]\s{0,6}|\s{1,6})(?:because|since|wherein|whereby|in\s{1,6}that|as\s{1,6}(?:set\s{1,6}forth|discussed|explained|detailed|described|noted|shown|follows|best\s{1,6}understood)|for\s{1,6}the\s{1,6}(?:same\s{1,6})?reasons?|for\s{1,6}failing|although|note\s{1,6}that|see\b|this\s{1,6}is\s{1,6}a|regarding\s{1,6}claims?)\b|(?<!\bNos?\.?\s?):\s{0,6}(?=\S)/i;

/** "as applied to claims 1 and 3 above, and": stands between two documents and is cut out wherever it stands. */
export const trailingPhraseAll =
  /,?\s{0,6}(?:as\s{1,6}applied\s{1,6}(?:to|in|for|above)(?:\s{1,6}(?:the\s{1,6}rejection\s{1,6}of\s{1,6})?(?:parent\s{1,6}|independent\s{1,6}|base\s{1,6})?claims?(?:\(s\))?\s{1,6}\d[\d\s,–—-]{0,60}(?:\s?(?:and|or|&|to)\s{1,6}\d{1,4})?)?(?:\s{0,6},?\s{0,6}above)?|,?\s{0,6}(?:as\s{1,6})?(?:cited|listed|provided)\s{1,6}(?:by\s{1,6}applicant|in\s{1,6}(?:the\s{1,6})?(?:IDS|PTO-892))[^,;)]{0,30}|,?\s{0,6}(?:both\s{1,6})?of\s{1,6}record)/gi;

const PROTECTED: readonly RegExp[] = [
  /[([](?:[^()[\]]|[([][^()[\]]{0,40}[)\]]){0,160}[)\]]/, // "(US 2006/0085254 A1, 04/20/2006)"
  // The title of an article, with the comma behind its author and the journal up to year and pages.
  /(?:(?<=\p{L}\.?),\s{0,6})?["“][^"“”]{3,250}["”](?:(?:,?\s{1,6}by\b)?(?:(?!\b(?:in\s+view|and|with|or|by|here(?:in)?after)\b)[^"“”;()]){0,160}(?:\bpp?\.?\s?\d[\d–-]*|\b(?:19|20)\d\d\b)(?:\s?\((?:19|20)\d\d\))?)?/u,
  /\d{1,3}(?:,\d{3}){1,3}(?!\d)/,
  /,\s*(?=(?:Jr|JR|Sr|SR|II|III|IV)\b)/,
  // A comma or semicolon between a name and the number or date that goes with it.
  new RegExp(
    String.raw`[,;]\s*(?=(?:U\.?\s?S\.?|${FOREIGN}|Pat|Pub|PG-?\s?Pub|Publication|herein|[ABCEHPSUTY]\d|\(?(?:19|20)\d\d)(?![a-z]))`,
  ),
  /;\s*(?=\p{Lu}[\p{L}.]+\s+(?:\p{Lu}\.\s+)?et\s+al)/u, // "Fink; Patrick W. et al."
];
const protectedAll = new RegExp(PROTECTED.map((pattern) => pattern.source).join('|'), 'gu');

/** Puts one private character in place of each stretch that must stay whole. */
export function protect(text: string): {
  readonly text: string;
  readonly placeholders: ReadonlyMap<string, string>;
  readonly placeholder: RegExp;
} {
  const placeholders = new Map<string, string>();
  const shortened = text.replace(protectedAll, (stretch) => {
    const character = String.fromCodePoint(0xf0000 + placeholders.size);
    placeholders.set(character, stretch);
    return character;
  });
  return { text: shortened, placeholders, placeholder: /[\u{F0000}-\u{F1FFF}]/u };
}

export const restore = (text: string, placeholders: ReadonlyMap<string, string>): string =>
  text.replace(/[\u{F0000}-\u{F1FFF}]/gu, (character) => placeholders.get(character) ?? '');

/** A name and a number, with all brackets closed: enough for one document. */
export function isCompleteCitation(text: string): boolean {
  const open = text.split(/[([]/).length - text.split(/[)\]]/).length;
  return open === 0 && patOrPubNumber.test(text) && inventorName.test(text.replace(new RegExp(patOrPubNumber.source, 'g'), ' '));
}

/** Before a citation is read: straight blanks and dashes, no soft hyphens, no blank inside "o f" or "A1". */
export const normalizeCitation = (text: string): string =>
  text
    .replace(/\u00ad/g, '')
    .replace(/[\u00a0\u2000-\u200a\u202f\s]+/g, ' ')
    .replace(/[‐‑‒−]/g, '-')
    .replace(/\bo f\b/g, 'of')
    .replace(/\b(?:issued|granted) to\b/g, 'to')
    .replace(/(?<=\d\s?)([AB])\s(?=\d\b)/g, '$1')
    .replace(/(?<=\d\s?[AB])[lI]\b/g, '1')
    .replace(/,\s*(?:Jr|JR|Sr|SR|II|III|IV)\b\.?/g, '')
    .replace(/\s*\((?:the\s+)?["“]?reference application["”]?\)/i, '')
    .trim();
