/** A phrase of a parsed text, and how it hangs together with those around it. */
import { labelOf } from './labels.ts';
import { TreebankElement } from './treebank-element.ts';

declare const isPhraseId: unique symbol;
export type PhraseId = string & { readonly [isPhraseId]: true };

export type PhraseClass<Phrase> = new (element: Element) => Phrase;

/** Holds what the check of antecedents knows of a phrase. Only terms have it. */
export const TERM_PROPERTIES = 'termPr';
/** "Plurality" and other words for several things. */
export const collection = /\b(?:arrays?|collections?|groups?|numbers?|pairs?|plurality|pluralities|rows?|series|sets?|stacks?|variety)\b/i;

export const isPhrase = (element: Element | null | undefined): element is Element => element?.localName === 'phrase';
export const isTerm = (element: Element | null | undefined): element is Element =>
  isPhrase(element) && element.firstElementChild?.localName === TERM_PROPERTIES;
/** "The lever's". */
const isPossessor = (element: Element | null | undefined): boolean =>
  isPhrase(element) && !!element.lastElementChild && labelOf(element.lastElementChild) === 'pos';

export class TreebankPhrase extends TreebankElement {
  get phraseId(): PhraseId {
    return this.id as PhraseId;
  }
  get pos(): string {
    return this.partOfSpeech;
  }
  /** Another phrase of the same text. */
  getPhraseById(id: string, selector = 'phrase'): this | undefined {
    const found = this.treebank.querySelector(`:is(${selector})#${CSS.escape(id)}`);
    return found ? new (this.constructor as PhraseClass<this>)(found) : undefined;
  }

  get nextPhrase(): Element | undefined {
    return siblingPhrase(this.element, 'nextElementSibling');
  }
  get previousPhrase(): Element | undefined {
    return siblingPhrase(this.element, 'previousElementSibling');
  }
  get childPhrases(): readonly Element[] {
    return [...this.element.children].filter(isPhrase);
  }

  get isNounPhrase(): boolean {
    return this.pos === 'np';
  }
  get isVerbPhrase(): boolean {
    return this.pos === 'vp';
  }
  get isPossessor(): boolean {
    return isPossessor(this.element);
  }
  /** "The lever's end". */
  get isPossessive(): boolean {
    return this.isNounPhrase && this.childPhrases.some(isPossessor);
  }
  /** "End" of "the lever's end". */
  get isPossessed(): boolean {
    return this.isNounPhrase && isPossessor(this.previousPhrase);
  }
  /** "The end" of "the end of the lever". */
  get isPrepositionSubject(): boolean {
    const { nextPhrase } = this;
    return this.isNounPhrase && !!nextPhrase && labelOf(nextPhrase) === 'pp';
  }
  get isSubjectOfSomething(): boolean {
    if (!this.isPrepositionSubject || this.isThingOfClaim) return false;
    const preposition = Array.from(this.nextPhrase!.getElementsByTagName('token')).find((token) => labelOf(token) === 'in');
    return preposition?.textContent.toLowerCase() === 'of';
  }
  /** "A plurality" of "a plurality of gears". */
  get isCollectionOfSomething(): boolean {
    return collection.test(this.text) && this.isSubjectOfSomething;
  }
  /** "A plurality of gears" for "gears". */
  getObjectOfSomethingAncestor<Phrase = TreebankPhrase>(
    Wrapper: PhraseClass<Phrase> = TreebankPhrase as unknown as PhraseClass<Phrase>,
  ): Phrase | undefined {
    const prepositional = this.element.closest('phrase[pos="pp"]');
    if (!prepositional || firstNoun(prepositional) !== firstNoun(this.element)) return undefined;
    const subject = new TreebankPhrase(prepositional).previousPhrase;
    return subject && new TreebankPhrase(subject).isSubjectOfSomething ? new Wrapper(subject.parentElement!) : undefined;
  }
  get isObjectOfSomething(): boolean {
    return this.isNounPhrase && !!this.getObjectOfSomethingAncestor();
  }
  /** "The end of the lever". */
  get isPrepositionalCompound(): boolean {
    const [first, second, third] = this.childPhrases;
    return this.isNounPhrase && isTerm(first) && !!second && !third && new TreebankPhrase(first).isPrepositionSubject;
  }
  /** "The lever mounted on the shaft". */
  get hasModifiedNounPhrase(): boolean {
    const [first, second, third] = this.childPhrases;
    return this.isNounPhrase && isTerm(first) && labelOf(first) === 'np' && !!second && labelOf(second) === 'vp' && !third;
  }
  get hasRestrictiveClause(): boolean {
    return [...this.element.children].some(({ localName }) => localName === 'clause');
  }
  get isParenthetical(): boolean {
    return !!this.element.closest('phrase[pos="prn"]');
  }
  get isSubphrase(): boolean {
    return this.isNounPhrase && !!this.element.parentElement?.closest('phrase[pos="np"]');
  }
  get isClaimRef(): boolean {
    return /\bclaims?\b/i.test(this.text.replace(/[^\w\s]/g, ''));
  }
  /** "The latch" of "the latch of claim 1". */
  get isThingOfClaim(): boolean {
    const { nextPhrase } = this;
    return this.isNounPhrase && !!nextPhrase && new TreebankPhrase(nextPhrase).isClaimRef;
  }
  get isEachClause(): boolean {
    return this.element.getElementsByTagName('token')[0]?.textContent.toLowerCase() === 'each';
  }
}

function siblingPhrase(element: Element, side: 'nextElementSibling' | 'previousElementSibling'): Element | undefined {
  let next = element[side];
  while (next && next.localName !== 'phrase') next = next[side];
  return next ?? undefined;
}

const firstNoun = (element: Element): Element | undefined =>
  Array.from(element.getElementsByTagName('token')).find((token) => labelOf(token).startsWith('nn'));
