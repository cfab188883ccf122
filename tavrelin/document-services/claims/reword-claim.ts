/**
 * Words a method claim as a claim of another category: "A method comprising: closing a valve" becomes "A storage medium storing
 * instructions that … cause the computer to: close a valve". What can't be understood stays as it is.
 */
import { cutTextFrom } from '../../claim-language/visible-text.ts';
import { findClaimReference } from '../../claim-language/claims/claim-references.ts';
import { findSteps, splitIndependentClaim } from '../../claim-language/claims/method-steps.ts';
import { rewordSteps, type StepTense } from '../../claim-language/claims/reword-steps.ts';
import { replaceInElementText } from '../../common/text/element-text.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import type { GeneratedClaimWording } from './claim-templates.ts';
import type { Claim } from './claim.ts';

type SourceClaim = Pick<Claim, 'id' | 'html' | 'parentTag' | 'parents'>;

export interface RewordingOptions {
  /** Each line becomes a paragraph. "[claim #]" stands for the reference to the parent claim. */
  readonly preambleTemplate: string;
  /** Takes the place of "further comprising". */
  readonly furtherComprisingTransition?: string;
  readonly verbTense: StepTense;
  /** Stands before each step, such as "means for". */
  readonly preface: string;
  /** The template is the whole claim, and refers to its source. */
  readonly shortForm?: boolean;
}

/** Its reference names the parents of the source; the copies of the parents take their place later. */
export function rewordWholeClaim(claim: SourceClaim, template: GeneratedClaimWording): string {
  const { verbTense, elementPreface: preface, furtherComprising: furtherComprisingTransition } = template;
  const { independent, dependent } = verbTense === 'gerund' ? template.presentParticiplePreamble : template.preamble;
  const preambleTemplate = claim.parentTag ? dependent : independent;
  const preamble = rewordClaimPreamble(claim, { preambleTemplate, furtherComprisingTransition, verbTense, preface });
  return preamble ? preamble + rewordClaimElements(claim, verbTense, preface) : claim.html;
}

/** Gives the first paragraphs of the new claim; nothing when the preamble of the source has no end that can be found. */
export function rewordClaimPreamble(claim: SourceClaim, options: RewordingOptions): string {
  const { preambleTemplate, verbTense, preface, shortForm = false } = options;
  const paragraphs = preambleTemplate
    .replace(/\s*[,;:]$/, '')
    .split(/\r\n|[\n\v\f\r\x85\u2028\u2029]/)
    .map((line, index) => {
      const paragraph = document.createElement('p');
      paragraph.className = index ? 'ui-claim-element' : 'ui-claim-preamble';
      paragraph.textContent = line.replaceAll(/\s+(?=[,;:])/g, '').replaceAll(/ {2,}/g, ' ');
      return replaceInElementText(paragraph, /\[claim #\]/g, () => referenceFor(claim, shortForm));
    });
  if (!shortForm) {
    const first = contentOf(claim).querySelector('p, li');
    const ends = first && findPreambleEnds(first.textContent, !!claim.parentTag);
    if (!ends) return '';
    const element = document.createElement('span');
    element.append(cutTextFrom(first, ends.transition));
    const transition = cutTextFrom(first, ends.preamble);
    replaceTransition(element, options.furtherComprisingTransition, () => rewordSteps(element, verbTense, preface));
    paragraphs.at(-1)!.append(transition, ...element.childNodes);
  }
  return paragraphs.map(({ outerHTML }) => outerHTML).join('');
}

/** Gives all that follows the first paragraph. */
export function rewordClaimElements(claim: Pick<SourceClaim, 'html'>, verbTense: StepTense, preface: string): string {
  const content = contentOf(claim);
  content.querySelector('p, li')?.remove();
  for (const element of content.querySelectorAll('p, li')) rewordSteps(element, verbTense, preface);
  for (const block of content.children) block.classList.add('ui-claim-element');
  return content.innerHTML;
}

const contentOf = ({ html }: Pick<SourceClaim, 'html'>): HTMLElement => new DOMParser().parseFromString(html, 'text/html').body;

/** Its text follows with the next update of all tags. */
function referenceFor(claim: SourceClaim, isToItself: boolean): HTMLElement {
  const { value = claim.id, rendering = 'default' } = (!isToItself && claim.parents.length && claim.parentTag?.tagData) || {};
  return createTagSpan('claim', value, 'claim 0', { rendering });
}

/** Offsets behind the preamble, and behind the punctuation that follows it. */
function findPreambleEnds(text: string, isDependent: boolean): { readonly preamble: number; readonly transition: number } | null {
  if (isDependent) {
    const { claimReference, index } = findClaimReference(text);
    const preamble = index + claimReference.length;
    return claimReference ? { preamble, transition: preamble + (/^\W/.test(text.slice(preamble)) ? 1 : 0) } : null;
  }
  const [preamble, transition] = splitIndependentClaim(text) ?? [];
  return preamble === undefined ? null : { preamble: preamble.length, transition: preamble.length + transition!.length };
}

const furtherComprising = /(?:\b(?:the|said)\s+(?:method|process)\s+)?\bfurther\s+comprising\b/i;

/** "further comprising a pause" names no step, so no instruction can cause it. */
function replaceTransition(element: Element, transition: string | undefined, rewordElement: () => void): void {
  const text = element.textContent;
  const found = furtherComprising.exec(text);
  const end = found ? found.index + found[0].length : 0;
  const leadsToStep = found && (!/\w/.test(text.slice(end)) || findSteps(text).some(({ offset }) => offset >= end));
  rewordElement();
  if (transition && leadsToStep) replaceInElementText(element, furtherComprising, () => document.createTextNode(transition));
}
