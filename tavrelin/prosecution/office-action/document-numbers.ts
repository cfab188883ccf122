/** Numbers of patents and publications as examiners write them, and ids made of them. "10/123,456" is an application, "571-272-1000" a telephone. */

const US = String.raw`U\.?\s?S\.?`;
export const FOREIGN = 'WIPO|WO|EP|JP|CN|KR|DE|GB|FR|CA|AU|TW|RU|SE|IT|ES|NL|CH|AT|BE|DK|FI|IL|BR|MX|SG|PL|CZ|IN|NZ|ZA|HK|SU';
/** Words between country and number: "Patent Application Publication No.". */
const NUMBER_WORD = String.raw`(?:[Pp]re-?[Gg]rant|PG-?\s?P(?:ubs?|UBS?)|PGP|(?<![EJP])PN?|PAT|[Pp]at(?:ent)?s?|[Aa]ppl(?:ication|n)?s?|[Pp]ubl?(?:ication)?s?|NO|[Nn]os?|[Nn]umbers?|[Dd]oc(?:ument)?|#)(?![A-Za-z])\.?:?`;
const NUMBER_WORDS = String.raw`(?:[\s-]{0,2}${NUMBER_WORD}){0,5}[\s-]{0,2}`;
const KIND = String.raw`(?:[,-]?\s{0,2}(?:[ABCEHPSUTY]\d|[ABCEHSUY])(?![A-Za-z\d]))`;

/** "US Patent Application Publication No." */
export const countryAndWords = String.raw`\b(?:${US}|${FOREIGN})(?![a-z])${NUMBER_WORDS}`;

/** "A1", "B2", "S", directly after a number. */
export const kindCode = /(?<=\d[\s,-]{0,3})(?:[ABCEHPSUTY]\d|[ABCEHSUY])(?![A-Za-z\d])/;
/** "US" of "US20190123456A1". */
export const countryPrefix = new RegExp(String.raw`^\s*(?:${US}|${FOREIGN})(?![a-z])`);

const GRANTED = String.raw`\d{1,2},\d{3},\d{3}`;
/** As the European office writes it. */
const SPACED_GRANTED = String.raw`\d{1,2}(?:\s\d{3}){2}`;
const PLAIN_GRANTED = String.raw`\d{7,8}`;
const SPECIAL = String.raw`(?:RE|PP|[DHT])\s?\d{1,3},?\d{3}`;
const PRE_GRANT = String.raw`(?:19|20)\d\d\s?[\/-]?\s?0{0,2}\d{6,7}`;
const WORLD = String.raw`(?:19|20)?\d\d\s?[\/-]?\s?\d{5,6}`;
/** "10-2015-0012345" in Korea, "10 2013 123 456" in Germany. */
const LONG_FOREIGN = String.raw`10[-\s]?(?:19|20)\d\d[-\s]?(?:\d{7}|\d{3}\s?\d{3})`;
/** "JP H08 999123" names the emperor's reign, "TW I 999 789" the kind of patent. */
const OTHER = String.raw`(?:(?:(?<=JP\s?)[HSTR]|(?<=TW\s?)[IM])\s?)?\d[\d\s.\/-]{4,15}\d`;

/** Publications of US applications: "US20190123456A1", "2019/0123456". */
export const usPublicationNumber = new RegExp(String.raw`(?:${US}\s?)?(?<!\d)${PRE_GRANT}(?!\d)`);

/** With its country, words and kind code. "10/123,456" is an application, "571-272-1000" a telephone. */
export const patOrPubNumber = new RegExp(
  [
    String.raw`(?:\b(?:WIPO|WO)${NUMBER_WORDS}${WORLD}(?!\d)`,
    String.raw`\b(?:${FOREIGN})(?![a-z])${NUMBER_WORDS}(?:10[-\s])?${OTHER}(?!\d)`,
    String.raw`(?:\b${US}${NUMBER_WORDS}|(?<![\d,.\/-]))(?:${PRE_GRANT}|${GRANTED})(?![\d\/])`,
    String.raw`\b${US}${NUMBER_WORDS}(?:${SPECIAL}|${PLAIN_GRANTED}|${SPACED_GRANTED})(?![\d\/]))${KIND}?`,
  ].join('|'),
);

/** Prefix, number and kind code of a US or WO number, for writing it anew. */
export const numberWithParts = new RegExp(
  String.raw`(?<prefix>\b(?:${US}|${FOREIGN})(?![a-z])${NUMBER_WORDS}|${NUMBER_WORDS}(?<![\d,.\/-]))(?<number>${LONG_FOREIGN}|${SPECIAL}|${PRE_GRANT}|${GRANTED}|${PLAIN_GRANTED}|${WORLD}|\d(?:\s\d{3}){2})(?![\d\/])(?<kind>${KIND})?`,
);
/** Everything of a prefix but the country. */
export const numberWordsAll = new RegExp(String.raw`${NUMBER_WORD}\s*`, 'g');

/** Without separators: "20190123456", "10234567", and the short numbers of designs and reissues. */
export const plainNumber = /(?<![\d,.\/-])(?:(?:19|20)\d{9}|\d{7,8})(?![\d,\/-])|\b(?:US )?(?:RE|PP|[DHT])\d{3,6}\b(?: S\d?\b)?/;

const EUROPEAN_APPLICATION = /^EP\d{8}/;
const COMPACT_SEPARATORS = /[\s,./-]/g;

/** "US20190123456A1", "WO2018111111", in order of appearance, each once. Numbers of applications are left out. */
export function findPubNums(text: string): string[] {
  const found = new Set<string>();
  for (const { 0: match } of text.matchAll(new RegExp(patOrPubNumber.source, 'g'))) found.add(compactNumber(match));
  return [...found].filter((number) => !EUROPEAN_APPLICATION.test(number));
}

export function compactNumber(match: string): string {
  const country = countryPrefix.exec(match)?.[0] ?? '';
  const kind = kindCode.exec(match);
  const digits = match.slice(country.length, kind?.index).replace(numberWordsAll, '').replace(COMPACT_SEPARATORS, '');
  const code = country.replace(/[^A-Z]/g, '').replace('WIPO', 'WO') || 'US';
  return code + fullYear(code, digits) + (kind?.[0] ?? '');
}

/** Old world numbers have two digits for the year and five behind it; US ones sometimes lack a zero. */
function fullYear(code: string, digits: string): string {
  if (code === 'WO') {
    const [, year, rest] = /^((?:19|20)\d\d(?=\d{5,6}$)|\d\d)(\d{5,6})$/.exec(digits) ?? [];
    if (year && rest) return (year.length === 4 ? year : (Number(year) > 70 ? '19' : '20') + year) + rest.padStart(6, '0');
  }
  if (code === 'US' && /^(?:19|20)\d{8}$/.test(digits)) return `${digits.slice(0, 4)}0${digits.slice(4)}`;
  return digits;
}

/** "us20190123456-alder": the same with and without kind code, so that a document is not looked up twice. It is part of a class name. */
export function makeCiteId(documentNumber: string, firstInventor: string): string {
  const number = documentNumber && /\d/.test(documentNumber) ? compactNumber(documentNumber.trim()) : '';
  const bare = number.replace(/(?<=\d)[A-Z]\d?$/, '').toLowerCase();
  const name = firstInventor
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '');
  // The name may be "Kim '456", or only the number again.
  const inventor = bare ? (/\d{7}/.test(name) ? '' : name.replace(/\d+/g, '')) : name;
  return [bare, inventor].filter(Boolean).join('-') || 'unnamed';
}
