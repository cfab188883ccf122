/** The wordings that users may change: of claim references, of claims made from other claims, and of summaries made from claims. */
import { tracked } from '@glimmer/tracking';
import { DependencyKind, DependencyKindExamples } from '../../claim-language/claims/dependency-kind.ts';
import type { ClaimReferenceWordings } from './stored-claims.ts';

type Wordings = Record<string, Partial<Record<DependencyKind, string>>>;

const kinds = Object.values(DependencyKind);

/**
 * The phrases for references to several claims: per wording set, one example per kind of dependency.
 * A set's id is "default" or a random UUID; it is also the rendering name of the tags that use the set.
 */
export class ClaimTagTemplates {
  /** Never changed in place: references are written anew when it is another one. */
  @tracked private sets: ClaimReferenceWordings = { default: defaultExamples() };
  private readonly onChange: () => void;

  constructor(onChange: () => void) {
    this.onChange = onChange;
  }

  get templates(): ClaimReferenceWordings {
    return this.sets;
  }

  getExample(scenario: DependencyKind, setId = 'default'): string | null {
    return this.sets[setId]?.[scenario] ?? null;
  }

  setExample(scenario: DependencyKind, example: string, setId = 'default'): void {
    this.sets = { ...this.sets, [setId]: { ...this.sets[setId], [scenario]: example } };
    this.onChange();
  }

  /** Gives the id of a new set that holds only this example. */
  addExample(scenario: DependencyKind, example: string): string {
    const id = crypto.randomUUID();
    this.setExample(scenario, example, id);
    return id;
  }

  /** "the preceding claims" stays as it is, however many these are. Gives the id of its set. */
  addNumberless(text: string): string {
    const known = Object.entries(this.sets).find(([, examples]) => kinds.every((kind) => examples[kind] === text));
    if (known) return known[0];
    const id = this.addExample(kinds[0]!, text);
    for (const kind of kinds.slice(1)) this.setExample(kind, text, id);
    return id;
  }
  /** The words of a set without numbers. */
  getNumberless(setId = 'default'): string | undefined {
    const [words, ...others] = Object.values(this.sets[setId] ?? {});
    return [words, ...others].some((example) => /\d/.test(example ?? '')) ? undefined : words;
  }

  /** What is not stored stays as it is in "default". */
  loadData(stored: ClaimReferenceWordings | null): void {
    const sets: Wordings = { default: { ...this.sets.default } };
    for (const [id, examples] of Object.entries(stored ?? { default: defaultExamples() })) {
      const known = kinds.filter((kind) => typeof examples?.[kind] === 'string').map((kind) => [kind, examples[kind]!]);
      sets[id] = { ...sets[id], ...Object.fromEntries(known) };
    }
    if (JSON.stringify(sets) !== JSON.stringify(this.sets)) this.sets = sets;
  }
}

function defaultExamples(): ClaimReferenceWordings[string] {
  return Object.fromEntries(kinds.map((kind) => [kind, DependencyKindExamples[kind][0]]));
}

/** How a method claim becomes a claim of another category. "[claim #]" stands for the parent claim; every line becomes a paragraph. */
export interface GeneratedClaimWording {
  readonly preamble: PreamblePair;
  /** Used when the verb tense is "gerund". */
  readonly presentParticiplePreamble: PreamblePair;
  readonly verbTense: 'infinitive' | 'gerund';
  readonly elementPreface: string;
  /** Replaces "further comprising". */
  readonly furtherComprising: string;
}

export type TransformationTemplate<ShortForm extends 'crm-short' | 'apparatus-short'> = GeneratedClaimWording & {
  /** The whole wording of the short claim that only refers back to its source. */
  readonly [Form in ShortForm]: { readonly preamble: string };
};

export interface PreamblePair {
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

/** Null: the built-in one counts. */
export interface CustomTemplates {
  readonly crm: TransformationTemplate<'crm-short'> | null;
  readonly apparatus: TransformationTemplate<'apparatus-short'> | null;
  readonly claimToSummary: ClaimToSummaryTemplate | null;
  readonly claimPhrases: readonly ClaimPhrase[] | null;
}
