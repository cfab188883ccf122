/** Parsed claims and specification: sentences and phrases as an XML tree, with the findings of the grammar checks on its phrases. */
import type { DOMArray } from '../../docx-library/dom/dom-array.ts';
import type { ClaimsetBase } from './claimset-base.ts';
import type { ClaimsetMember } from './claim-base.ts';

/** A wrapper over one element of the tree. */
export interface TreebankElement {
  id: string;
  /** Of the paragraph in the text that was parsed. */
  sourceId: string | null;
  readonly paragraphId: string;
  readonly sentenceId: string;
  readonly text: string;
  /** In the paragraph's text. */
  readonly charOffsets: { readonly start: number; readonly end: number };
}

/** Ids and phrases never change once it is built; lookups are remembered. */
export interface Treebank {
  xml(): string;
  readonly $paragraphs: DOMArray;
  readonly $sentences: DOMArray;
  /** Findings: `type`, `validator`, `paragraphId`, `start` and the like are attributes. */
  readonly $annotations: DOMArray;
  readonly $phraseElements: DOMArray;
  find(selector: string): DOMArray;
  getParagraphById(id: string): Element | undefined;
  getParagraphBySourceId(sourceId: string): Element | undefined;
  getParagraphElement(id: string): TreebankElement | undefined;
  /** All findings without keys. */
  annotationsByValidator(...validatorKeys: string[]): DOMArray;
  getPhraseById(id: string): TreebankElement | undefined;
  listPhrases(): readonly TreebankElement[];
}

export interface SpecificationTreebank extends Treebank {
  readonly allReferenceSigns: readonly string[];
  readonly inconsistentPartNameReferenceSigns: readonly string[];
}

export interface ClaimsetTreebank extends Treebank {
  claimset: ClaimsetBase;
  readonly antecedentAnnotationCount: number;
  readonly formatAnnotationCount: number;
  getClaimBySourceId(sourceId: string): ClaimsetMember | undefined;
  getClaimForParagraphId(id: string): ClaimsetMember | undefined;
  getClaimForPhraseId(id: string): ClaimsetMember | undefined;
}

export type NewSpecificationTreebank = new (xml: string | Element) => SpecificationTreebank;
export type NewClaimsetTreebank = new (xml: string | Element, claimset?: ClaimsetBase) => ClaimsetTreebank;

/** The checks that run unless a caller chooses others. */
export type GetDefaultValidators = () => readonly string[];
