/** Reads what a claim is about from its first paragraph: "A fluid coupling, having two ends, comprising:" is about a "fluid coupling". */
import { regex } from '../../common/text/regex.ts';

const NOUN = 'system|method|device|apparatus|medium|product|assembly|structure|arrangement|machine|compound|composition';
const FOLLOWERS = 'for|of|with which|which|configured|suitable|characterized|provided by|based on|adapted|used|operable|that|with|having';
/** Up to three longer words. */
const run = String.raw`(?:[\w\/\-]{3,}(?![\w\/\-])\s*){0,3}`;
const words = String.raw`${run}(?!(?:that|which)\b)[\w\/\-]+`;
const comprising = String.raw`(?:(?:that|which)\ )?(?:compris|includ|consist)(?:ing|[es]{0,2})(?!\w)`;
const start = String.raw`^(?:an?\s+)?`;

/** Group 1 is the subject. The first that gives one counts. */
const patterns: readonly RegExp[] = [
  regex`/${start} (${words}) ,? \s ${comprising}/i`,
  regex`/(article\ of\ manufacture | non-transitory .*? \b medi(?:um|a) \b)/i`,
  regex`/${start} (${words}) ,? \s (?:${FOLLOWERS.replaceAll(' ', '\\ ')}) (?!\w)/i`,
  regex`/(\( [A-Z]{2,} \) \s+ (?:${NOUN})) (?!\w)/`,
  regex`/(\( [a-z]{2,} \) \s+ ${run}) ${comprising}/i`,
  regex`/, \s+ (?:the|said)\  (${run}) ${comprising}/i`,
  regex`/${start} (${run} (?:${NOUN})) (?!\w)/i`,
  regex`/^ .*? (${words}) ,? \s ${comprising}/i`,
  regex`/${start} ([\w\/\-]+ (?:\s[\w\/\-]+){0,5}?) \s (?:\w+ing|\w+ed|in|on|to) (?!\w)/i`,
];
const NO_SUBJECT = /^(?:an?|the|said|which|improvement)\b/i;
/** "(10)" and "(10, 12a)" stand for parts. */
const referenceSigns = /\s*\(\d+[a-z]?(?:[,;\s]+\d+[a-z]?)*\)/gi;
/** A subject comes early, and the patterns take long for long texts. */
const SEARCHED_LENGTH = 1000;
const insertedClause = regex`/, [^,]* , (?=\s* ${comprising})/i`;

/** "thing" when nothing better is found. */
export function getClaimSubject(text: string): string {
  const preamble = text
    .slice(0, SEARCHED_LENGTH)
    .replaceAll(referenceSigns, '')
    .split(/[:;\n]/, 1)[0]!;
  const joined = /\b(?:combination|pair|set) of \w+/.exec(preamble)?.[0] ?? '';
  const searched = preamble.replace(joined, joined.replaceAll(' ', '_')).replace(insertedClause, '');
  const found = patterns.map((pattern) => pattern.exec(searched)?.[1]).find((match) => match && !NO_SUBJECT.test(match));
  if (found)
    return withSmallLetter(
      found
        .replace(/\(([a-z]+)\)/i, '$1')
        .replace(joined.replaceAll(' ', '_'), joined)
        .trimEnd(),
    );
  const [first] = text.replace(/^(?:an?|the|said)\s+/i, '').split(/\s/);
  return withSmallLetter(first!.replace(/\W+$/, '')) || 'thing';
}

/** "System" becomes "system", "LED" stays. */
const withSmallLetter = (text: string): string => text.replace(/^[A-Z](?=[a-z])/, (letter) => letter.toLowerCase());
