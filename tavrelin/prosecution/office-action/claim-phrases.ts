/** Writes the claim lists and numbers of a scanned paragraph in one way, and leaves every line break in its place. */
import { formatList } from '../../claim-language/format-list.ts';
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';

const ITEM = String.raw`\d{1,4}(?:\s{0,2}[-–—]\s{0,2}\d{1,4})?(?![\d/.])`;
const CONJUNCTION = String.raw`(?:and\s?\/\s?or|and|or|&)`;
const LIST = String.raw`${ITEM}(?:(?:\s{0,2}[,;]\s{0,2}(?:${CONJUNCTION}\s{1,2})?|\s{1,2}${CONJUNCTION}\s{1,2}|\s?&\s?)${ITEM})*`;

const claimList = new RegExp(String.raw`(\bclaims?(?:\(s\))?:?\s{1,3})(${LIST})`, 'gi');
/** "Claim(s) 1-4 is/are rejected", but not "the rejection of claims 1-4 is withdrawn". */
const claimsAndVerb = new RegExp(
  String.raw`(?<!\b(?:of|to|for|in)\s{1,3})\b(claims?)(?:\(s\))?(:?\s{0,3})(${LIST})(\s{0,3})(?:is\s?\/\s?are|are\s?\/\s?is|is|are)` +
    String.raw`(?=\s{1,3}(?:also\s+|further\s+|provisionally\s+)?(?:rejected|objected|allowed|allowable|pending|withdrawn|subject|cancell?ed)\b)`,
  'gi',
);
const doubledWord = /\b(claims?|is|are|rejected|under|as|being|over)\s+\1\b/gi;
const publicationNumber =
  /\b(?:U\.?S\.?\s*)?(?:Patent\s+Application\s+Publication|Pre-?\s?Grant\s+Publication|PG-?\s?Pub(?:lication|s)?|Pub(?:lication|\.)?)\s*(?:Nos?\.?:?\s*)?((?:19|20)\d\d\s?\/?\s?\d{6,7})/gi;

export const normalizeClaimPhrases = (text: string): string =>
  text
    .replace(claimList, (_, before: string, list: string) => before + withLineBreaks(list, rewriteList(list)))
    .replace(claimsAndVerb, (match, word: string, before: string, list: string, behind: string) => {
      const isSeveral = expandNumberRanges(list).length > 1;
      const noun = isSeveral && !/s$/i.test(word) ? word + (/[A-Z]$/.test(word) ? 'S' : 's') : word;
      return withLineBreaks(match, `${noun}${before || ' '}${list}${behind || ' '}${isSeveral ? 'are' : 'is'}`);
    })
    .replace(doubledWord, (match, word: string) => withLineBreaks(match, word))
    .replace(publicationNumber, (match, number: string) => withLineBreaks(match, `PGPub ${number}`));

function rewriteList(list: string): string {
  const [found = 'and'] = new RegExp(String.raw`\b${CONJUNCTION}\b|&`, 'i').exec(list) ?? [];
  const conjunction = found === '&' ? 'and' : found.replace(/\s/g, '');
  return formatList(expandNumberRanges(list), { conjunction }).replaceAll('–', '-');
}

/** Puts the line breaks that were lost where a line of the same length would end. */
function withLineBreaks(original: string, rewritten: string): string {
  const lines = original.split('\n');
  const lost = lines.length - rewritten.split('\n').length;
  let text = rewritten;
  let length = 0;
  for (const line of lines.slice(0, lost)) {
    length += line.length;
    const blank = text.slice(Math.max(0, length - 1)).search(/[^\S\n]/);
    const place = blank < 0 ? text.length : Math.max(0, length - 1) + blank;
    text = `${text.slice(0, place)}\n${text.slice(place + 1)}`;
    length++;
  }
  return text.replace(/\n([.,;:]+)/g, '$1\n');
}
