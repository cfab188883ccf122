/** The words that the proofreader warns of until users store lists of their own. One entry a line; "!" marks an exception. */
import type { ProfanityList } from '../ipc/shell-settings.ts';

/**
 * Added to the end of both lists, so a phrase such as "consisting of" can be warned of while
 * "group consisting of" is let through.
 */
const EXCEPTIONS = ['!group consisting of', '!no? *', '!non-*', '!not critical', '!read.only', '!without limitation*'];

const SHORT = `
always, approximate*, consisting of, critical, exactly, invent*, limitation*, more.or.less, must, must not,
mustn.t, necessary, only, preferred, prior.art, require?, substantially`;

const LONG = `
about, above, absolutely, adapted for, adapted to, all, allow, always, appropriately, approximate*, around,
below, big*, by necessity, characterized by, clearly, completely, composed of, consisting of, constantly,
contain, containing, conventional, critical, customary, desirable, device for, downward, eliminate, entirely,
essentially, exactly, fact, greater, higher, huge, immediate, indeed, infinitely, invent*, just, key feature,
large, left, lengthen, less, lesser, limitation*, longer, lower, mainly, major, marginal, may, means,
mechanism, mechanism for, microscopic, miniscule, minor, more, more.or.less, most, must, must not, mustn.t,
necess*, nominal, normal, normally, obvious, obviously, only, optim*, ordinary, orthodox, over, permanently,
precisely, preferred, prior.art, proximate, proximately, require?, right, same, shorten, shorter, significant,
significantly, simply, small, smaller, somewhat, standard, substantially, tiny, totally, traditionally,
typical, under, undesirable, upward, usual, vast, will, won’t`;

/**
 * Turns comma-separated words into one entry a line. A comma divides only with whitespace after
 * it, which may be a line break: "must, must not,\nmustn.t" becomes three entries, and "must not"
 * keeps its space. The empty entry puts a blank line between the words and the exceptions.
 */
function listOf(words: string): string {
  return [...words.trim().split(/,\s+/), '', ...EXCEPTIONS].join('\n');
}

/**
 * Built once, when the module loads. The lists are plain text in the same form as a stored one.
 */
export const defaultProfanityLists: readonly ProfanityList[] = [
  { name: 'Short Default List', list: listOf(SHORT) },
  { name: 'Long Default List', list: listOf(LONG) },
];
