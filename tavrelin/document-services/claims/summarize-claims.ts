/**
 * Writes claims as text of the description: each independent claim as a sentence, and what depends on it as sentences about its
 * parts. "The valve of claim 1, wherein the lid is round" becomes "The lid is round."
 */
import { getClaimSubject } from '../../claim-language/claims/claim-subject.ts';
import { splitIndependentClaim } from '../../claim-language/claims/method-steps.ts';
import { cutTextFrom } from '../../claim-language/visible-text.ts';
import { replaceInElementText, textAt } from '../../common/text/element-text.ts';
import { regex } from '../../common/text/regex.ts';
import { readContent } from '../../editor/fields/copy-content.ts';
import { TAG_SELECTOR } from '../../editor/tag-data.ts';
import { isAboutAnother } from './claim-references.ts';
import type { Claim } from './claim.ts';
import type { ClaimsService } from './claims-service.ts';

/** Gives paragraphs. The user's templates say what stands around the claims, and which phrases change. */
export function summarizeClaims(service: ClaimsService, claims: readonly Claim[]): HTMLElement[] {
  const { preface, independentRephrasing, independentConnector, dependentRephrasing, dependentConnector } = service.claimToSummaryTemplate;
  const paragraphs = preface ? [paragraphOf(preface)] : [];
  const families = Map.groupBy(claims, headOf);
  for (const [index, claim] of [...families.keys()].entries()) {
    if (claims.includes(claim)) {
      const text = fill(independentRephrasing, '[independent_claim]', [rephraseIndependent(claim)]);
      if (index && independentConnector) text.prepend(`${independentConnector} `);
      paragraphs.push(withCapital(text));
    }
    const dependent = families.get(claim)!.flatMap((other) => (other === claim ? [] : rephraseDependent(other)));
    const sentences = dependent.flatMap((sentence, place) => [...(place ? [joint(dependentConnector)] : []), sentence]);
    if (dependent.length) paragraphs.push(withCapital(fill(dependentRephrasing, '[dependent_claims]', sentences)));
  }
  return paragraphs.flatMap(breakAtFigures);
}

/** A structure or a table stands between the words before and behind it, which remain one paragraph by number. */
function breakAtFigures(paragraph: HTMLElement): HTMLElement[] {
  const parts: HTMLElement[] = [];
  for (const figure of paragraph.querySelectorAll('figure')) {
    const words = document.createRange();
    words.setStart(paragraph, 0);
    words.setEndBefore(figure);
    const before = paragraph.cloneNode() as HTMLElement;
    before.append(words.extractContents());
    parts.push(before, figure);
    figure.remove();
    paragraph.dataset.doNotNumber = 'true';
  }
  return [...parts, paragraph].filter((part) => part.localName === 'figure' || part.textContent.trim());
}

/** The claim that says what a claim is about. */
function headOf(claim: Claim): Claim {
  const seen = new Set([claim]);
  for (const each of seen) {
    const [parent] = each.parents;
    if (!parent || isAboutAnother(each)) return each;
    seen.add(parent);
  }
  return claim;
}

const joint = (connector: string): Text => new Text(connector ? ` ${connector} ` : ' ');

function fill(template: string, placeholder: string, content: readonly Node[]): HTMLElement {
  const fragment = document.createDocumentFragment();
  fragment.append(...content);
  return replaceInElementText(paragraphOf(template), regex`/${placeholder}/E`, () => fragment);
}

function paragraphOf(text: string): HTMLElement {
  const paragraph = document.createElement('p');
  paragraph.textContent = text;
  return paragraph;
}

/** All clauses in one line, with what stands between them. */
function readInLine({ domContainer }: Claim): HTMLElement {
  const line = document.createElement('span');
  for (const block of readContent(domContainer).querySelectorAll(':is(p, li:not(:has(ol, ul)), figure):not(figure *)')) {
    // one blank: two are made one, and would take with them what stands between
    if (line.lastChild && line.lastChild.nodeName !== 'FIGURE') line.append(' ');
    line.append(...(block.localName === 'figure' ? [block] : block.childNodes));
  }
  return line;
}

/** No text has it. */
const REFERENCE = '\u0001';
const toClaim = regex`/ \s+ (?:(?:according | as (?:\s set)? (?:\s \w+)?) \s)? (?:of | in | to | by) \s+ ${REFERENCE} /gi`;

function rephraseIndependent(claim: Claim): Node {
  const line = readInLine(claim);
  const references = Array.from(line.querySelectorAll('[data-type="claim"]'), (tag) => [tag, tag.textContent] as const);
  for (const [tag] of references) tag.textContent = REFERENCE;
  replaceInElementText(line, toClaim, () => new Text());
  for (const [tag, text] of references) tag.textContent &&= text;
  const phrases = phrasesOf(claim.service);
  const { textContent } = line;
  const [preamble, punctuation] = splitIndependentClaim(textContent) ??
    /^(?:(?!\bwherein\b)[^:;])*?\bcomprising\b()/i.exec(textContent) ?? ['', ''];
  const madeOf = phrases.get('comprising');
  // ", the method comprising the steps of" repeats the subject
  const [phrase = ''] = /(?:,\s*(?:(?:the|said)\s+[\w\s-]+?)?)?\s*\bcomprising\b(?!.*\bcomprising\b).*$/is.exec(preamble!) ?? [];
  if (madeOf && phrase) {
    const place = textAt(line, preamble!.length - phrase.length, phrase.length + punctuation!.length);
    place!.replaceWith(new Text(` ${madeOf} `));
  }
  replaceInElementText(line, /^\s*[A-Z](?=[a-z]|\s)/, (letter) => new Text(letter.toLowerCase())); // something may stand before it
  return replacePhrases(line, phrases);
}

/** Nothing for a claim that adds nothing. */
function rephraseDependent(claim: Claim): Node[] {
  const line = readInLine(claim);
  const reference = Array.from(line.querySelectorAll(TAG_SELECTOR)).find(
    (tag) => (tag as HTMLElement).dataset.value === claim.parentTag!.tagData.value,
  );
  const before = document.createRange();
  before.setStart(line, 0);
  if (reference) before.setEndAfter(reference);
  const rest = document.createElement('span');
  rest.append(cutTextFrom(line, before.toString().length));
  const phrases = phrasesOf(claim.service);
  const subject = getClaimSubject(headOf(claim).text);
  const verb = phrases.has('comprising') ? 'include' : 'comprise';
  const openings: readonly (readonly [RegExp, string])[] = [
    [/^\W*(?:wherein|in which|where|characteri[sz]ed in that)\s+/i, ''],
    [/^\W*(?:and\s+)?(?:further\s+)?(?:comprising|including)\W+/i, `The ${subject} may ${verb} `],
    [/^\W*having\s+/i, `The ${subject} may have `],
    [/^\W*(?:which|that)\s+(?:is|are)\s+/i, `The ${subject} may be `],
    [/^\W*(?:which|that)\s+/i, `The ${subject} `],
    [/^\W*/, `The ${subject} may be `],
  ];
  const [opening, words] = openings.find(([pattern]) => pattern.test(rest.textContent))!;
  if (!/\w/.test(rest.textContent)) return [];
  replaceInElementText(rest, opening, () => new Text(words));
  if (!words) {
    // "wherein the lid is round, and wherein the seal is flat, and further comprising a sensor"
    replaceInElementText(rest, /\band\s+wherein\b/gi, () => new Text('and'));
    replaceInElementText(rest, /\band\s+further\s+comprising\b/gi, () => new Text(`and the ${subject} may ${verb}`));
  }
  return [withCapital(replacePhrases(rest, phrases))];
}

const phrasesOf = ({ claimPhrases }: ClaimsService): ReadonlyMap<string, string> =>
  new Map(claimPhrases.map(({ claimPhrase, replacement }) => [claimPhrase, replacement]));

/** As whole words, the longest first. "comprising" has its place in a preamble only. */
function replacePhrases(line: HTMLElement, phrases: ReadonlyMap<string, string>): HTMLElement {
  const others = [...phrases].filter(([phrase]) => phrase && phrase !== 'comprising').sort(([one], [other]) => other.length - one.length);
  for (const [phrase, replacement] of others) replaceInElementText(line, regex`/(?<!\w)${phrase}(?!\w)/gE`, () => new Text(replacement));
  replaceInElementText(line, /\s{2,}/g, () => new Text(' '));
  return line;
}

function withCapital<Line extends HTMLElement>(line: Line): Line {
  const [first] = /^\s*[a-z]/.exec(line.textContent) ?? [];
  if (first) textAt(line, 0, first.length)!.replaceWith(new Text(first.trim().toUpperCase()));
  return line;
}
