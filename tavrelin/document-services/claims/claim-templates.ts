/** The wordings that users may change: of claim references, of claims made from other claims, and of summaries made from claims. */
import type { DependencyKind } from '../../claim-language/claims/dependency-kind.ts';
import type { ClaimReferenceWordings } from './stored-claims.ts';

/**
 * The phrases for references to several claims: per wording set, one example per kind of dependency.
 * A set's id is "default" or a random UUID; it is also the rendering name of the tags that use the set.
 */
export interface ClaimTagTemplates {
  readonly templates: ClaimReferenceWordings;
  getExample(scenario: DependencyKind, setId?: string): string | null;
  setExample(scenario: DependencyKind, example: string, setId?: string): void;
  /** Gives the id of a new set that holds only this example. */
  addExample(scenario: DependencyKind, example: string): string;
  loadData(stored: ClaimReferenceWordings | null): void;
}

/** "[claim #]" stands for the parent claim; every line becomes a paragraph. */
export type TransformationTemplate<ShortForm extends 'crm-short' | 'apparatus-short'> = TransformationWording & {
  /** The whole wording of the short claim that only refers back to its source. */
  readonly [Form in ShortForm]: { readonly preamble: string };
};

interface TransformationWording {
  readonly preamble: PreamblePair;
  /** Used when the verb tense is "gerund". */
  readonly presentParticiplePreamble: PreamblePair;
  readonly verbTense: 'infinitive' | 'gerund';
  readonly elementPreface: string;
  /** Replaces "further comprising". */
  readonly furtherComprising: string;
}

interface PreamblePair {
  readonly independent: string;
  readonly dependent: string;
}

export interface ClaimToSummaryTemplate {
  readonly preface: string;
  readonly independentRephrasing: string;
  readonly independentConnector: string;
  readonly dependentRephrasing: string;
  readonly dependentConnector: string;
}

export interface ClaimPhrase {
  readonly claimPhrase: string;
  readonly replacement: string;
}
