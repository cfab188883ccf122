/** Writes the steps of a method claim in another form: "closing the valve" as "close the valve" or "means for closing the valve". */
import { textAt } from '../../common/text/element-text.ts';
import { stemVerb } from '../verb-forms.ts';
import { findSteps } from './method-steps.ts';

export type StepTense = 'infinitive' | 'gerund';

/** Text up to a semicolon that says what is done. A second step in it belongs to the first: "receiving and storing a value". */
export interface StepClause {
  /** Behind "(a)", "comprising" or "and". */
  readonly start: number;
  readonly end: number;
  readonly verbs: readonly { readonly word: string; readonly start: number }[];
}

/** A step or what introduces it: "when the message includes a token" is no beginning of steps. */
const step = String.raw`(?=[,:]|\s*(?:$|\w+ly\b|(?:(?:the|an?)\s+)?(?:following\s+)?(?:steps?|acts?|operations?)\b|(?:after|at|before|by|for|if|in|on|upon|using|when)\b))`;
/** What stands before a clause and is none of it. */
const before = new RegExp(
  String.raw`^(?:.*(?:[;:]|\b(?:comprising|comprises|including|includes)\b${step}))?\s*(?:(?:\(?\w{1,3}[).]\s+)|(?:and|or|then)\b(?:\s+|(?=,))){0,2}`,
  'is',
);

export function findStepClauses(text: string): StepClause[] {
  const verbs = findSteps(text).map(({ normalised: word, offset }) => ({ word, start: text.toLowerCase().indexOf(word, offset) }));
  const ends = Array.from(text.matchAll(/;|$/g), ({ index }) => index);
  const byEnd = Map.groupBy(verbs, ({ start }) => ends.find((end) => end >= start)!);
  return Array.from(byEnd, ([end, verbs]) => ({ start: before.exec(text.slice(0, verbs[0]!.start))![0].length, end, verbs }));
}

/** "the step of" says nothing before a verb that is no noun any more. */
const stepOf = /(?:\b(?:the|an?)\s+)?\bsteps?\s+of:?\s+$/i;

/** Rewrites the clauses of the element's own text. The preface is a phrase such as "means for", or empty. */
export function rewordSteps(element: Element, tense: StepTense, preface: string): void {
  const text = ownText(element);
  for (const { start, verbs } of findStepClauses(text).reverse()) {
    for (const { word, start: at } of verbs.toReversed()) {
      if (tense === 'infinitive') replaceText(element, at, word.length, stemVerb(word)!);
      const spare = stepOf.exec(text.slice(start, at))?.[0].length;
      if (spare) replaceText(element, at - spare, spare, '');
    }
    if (preface) replaceText(element, start, 0, withPreface(preface, text.slice(start, verbs[0]!.start)));
  }
}

/** "closing" and "automatically closing" follow it directly, "in response to the signal, closing" behind a comma. */
function withPreface(preface: string, introduction: string): string {
  if (introduction.startsWith(',')) return ` ${preface}`;
  return /,\s*$/.test(introduction) ? `${preface}, ` : `${preface} `;
}

/** A list in a list item has items of its own. */
function ownText(element: Element): string {
  const text = element.textContent;
  const list = element.querySelector('ol, ul');
  return list ? text.slice(0, text.indexOf(list.textContent)) : text;
}

function replaceText(element: Element, start: number, length: number, text: string): void {
  textAt(element, start, length)!.replaceWith(element.ownerDocument.createTextNode(text));
}
