/** Finer readings of single words: the exact tag, and the other forms of nouns and verbs. */
import { getAcronym } from './acronyms.ts';
import { articleFor } from './article-for.ts';
import { copulas } from './lexicon.ts';
import { isPluralNoun, nounForms, pluralize, singularize } from './noun-forms.ts';
import type { PosTagName } from './pos-tags.ts';
import type { NounForms, TaggedToken, VerbFormName, VerbForms } from './tagged-token.ts';
import { conjugate } from './verb-forms.ts';

/**
 * The reading of one word, made from its text alone. Each subclass supplies only determineWhich();
 * callers read the result through which. The neighbours and the token are carried along for
 * callers, and no reading here consults them.
 */
export abstract class WordAnalysis {
  readonly word: string;
  readonly next: TaggedToken | null;
  readonly last: TaggedToken | null;
  readonly token: TaggedToken;
  /**
   * Stays undefined until which is first read. The word is readonly, so an answer once stored
   * cannot go stale.
   */
  #which: PosTagName | undefined;

  constructor(word: string, next: TaggedToken | null, last: TaggedToken | null, token: TaggedToken) {
    this.word = word;
    this.next = next;
    this.last = last;
    this.token = token;
  }

  /**
   * Kept apart from word because the capitals in word carry meaning: NounAnalysis tells proper
   * nouns and acronyms by them.
   */
  get normalised(): string {
    return this.word.toLowerCase();
  }

  /** The finer tag. */
  get which(): PosTagName {
    return (this.#which ??= this.determineWhich());
  }

  /**
   * Called on the first read of which, not by the constructor, so an override may use all the
   * fields, its own included.
   */
  protected abstract determineWhich(): PosTagName;
}

/**
 * Compared with the word as written, so only lower case is found: "it" is a PRP, while "It" goes
 * on to the test for capitals.
 */
const personalPronouns = new Set('it they i them you she me he him her us we thou'.split(' '));
const collectiveNouns = new Set(['plurality', 'multiplicity', 'group']);

export class NounAnalysis extends WordAnalysis {
  /**
   * The first test that fits decides, so the order is part of the result. "group's" is an NNO
   * before it can count as collective, and "Bearing" is an NNG before its capital is looked at.
   * The two dots ask for two characters before "ing", which keeps "ring" and "king" out but lets
   * "string" in.
   */
  protected determineWhich(): PosTagName {
    if (this.word.endsWith("'s")) return 'NNO';
    if (/..ing$/.test(this.word)) return 'NNG';
    if (personalPronouns.has(this.word)) return 'PRP';
    if (collectiveNouns.has(this.word)) return 'NNC';
    if (/^[A-Z]/.test(this.word)) return this.isAcronym ? 'NNPA' : this.isPlural ? 'NNPS' : 'NNP';
    return this.isPlural ? 'NNS' : 'NN';
  }

  get isAcronym(): boolean {
    // A word counts as an acronym only if the lookup gives it back unchanged, capitals included.
    return getAcronym(this.word) === this.word;
  }
  get isPlural(): boolean {
    return isPluralNoun(this.word);
  }
  get article(): 'a' | 'an' {
    return articleFor(this.word);
  }
  conjugate(): NounForms {
    return nounForms(this.word);
  }
  pluralize(): string {
    return pluralize(this.word);
  }
  singularize(): string {
    return singularize(this.word);
  }
}

/**
 * The future has no entry, so VerbAnalysis gives it the plain VB, as it does a verb whose form is
 * not found.
 */
const formTags: Readonly<Partial<Record<VerbFormName, PosTagName>>> = {
  past: 'VBD',
  participle: 'VBN',
  infinitive: 'VBP',
  present: 'VBZ',
  gerund: 'VBG',
};

export class VerbAnalysis extends WordAnalysis {
  protected determineWhich(): PosTagName {
    if (copulas.includes(this.word)) return 'CP';
    // A shortcut that spares conjugating: "coding" has a vowel, a "d" and "ing", so it is a VBG at
    // once. With w, y, r, l or m before "ing", as in "storing", the form has to be looked up
    // below.
    if (/[aeiou][^aeiouwyrlm]ing$/.test(this.word)) return 'VBG';
    return (this.form && formTags[this.form]) ?? 'VB';
  }

  /**
   * Conjugates the word anew at each read and takes the first form spelled like it. Where two
   * forms are spelled alike, as past and participle "had", the one that conjugate() lists first
   * wins, so the order of its keys decides the tag. Null if no form equals the word.
   */
  get form(): VerbFormName | null {
    const forms = Object.entries(conjugate(this.word)) as [VerbFormName, string][];
    return forms.find(([, form]) => form === this.word)?.[0] ?? null;
  }
  get tense(): 'past' | 'present' | 'future' {
    if (/^will ./.test(this.word)) return 'future';
    // Everything that is neither "will ..." nor a past form counts as present: gerunds,
    // participles and words without a known form too.
    return this.form === 'past' ? 'past' : 'present';
  }
  conjugate(): VerbForms {
    return conjugate(this.word);
  }
}

export class AdjectiveAnalysis extends WordAnalysis {
  /**
   * The ending alone decides, with at least two characters before it: "thickest" is a JJS, but
   * "best" has only one and stays a JJ.
   */
  protected determineWhich(): PosTagName {
    return /..est$/.test(this.word) ? 'JJS' : /..er$/.test(this.word) ? 'JJR' : 'JJ';
  }
}

export class AdverbAnalysis extends WordAnalysis {
  /**
   * The same endings as for adjectives, with the adverb tags: "further" is an RBR, "laterally" an
   * RB.
   */
  protected determineWhich(): PosTagName {
    return /..est$/.test(this.word) ? 'RBS' : /..er$/.test(this.word) ? 'RBR' : 'RB';
  }
}

/**
 * The keys must match the parents of the tags, since analyse() picks the class by that name. A new
 * parent other than "glue" or "value" needs an entry here.
 */
const analyses = { noun: NounAnalysis, verb: VerbAnalysis, adjective: AdjectiveAnalysis, adverb: AdverbAnalysis };

/** Words that bind others have an empty one, numbers none. */
export function analyse(
  token: TaggedToken,
  next: TaggedToken | undefined,
  last: TaggedToken | undefined,
): WordAnalysis | object | undefined {
  // A token without a tag has no parent, passes the next test and ends as undefined, just as a
  // number does.
  const parent = token.pos?.parent;
  if (parent === 'glue') return {};
  // The word handed over is the token's normalised text, not the token itself. Missing neighbours
  // become null, so that next and last are either a token or null and never undefined.
  return parent && parent !== 'value' ? new analyses[parent](token.normalised, next ?? null, last ?? null, token) : undefined;
}
