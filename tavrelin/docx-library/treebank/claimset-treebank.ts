/** The parsed claims, each paragraph with its claim. Checked step by step: terms, their introductions, what is missing, comments. */
import type { ClaimsetMember } from '../../claim-language/claims/claim-base.ts';
import type { ClaimsetBase } from '../../claim-language/claims/claimset-base.ts';
import { validatorKeys } from '../../claim-language/validator-keys.ts';
import { AntecedentAnalyzer } from './antecedent-analyzer.ts';
import { annotateTerms, type AnnotationOptions } from './annotate-terms.ts';
import type { CommentAnnotation, TreebankAnnotation } from './phrase-props.ts';
import { mergeSummaries, summarizeAnnotation, summarizeValidation, type IssueSummary } from './summarize-issues.ts';
import { decorateTerm } from './decorate-term.ts';
import { TermPhrase } from './term-phrase.ts';
import { Treebank } from './treebank.ts';
import { isTerm } from './treebank-phrase.ts';

export class ClaimsetTreebank extends Treebank {
  /** Findings about the numbers, parents and statuses of claims, which come with the parse. */
  readonly numberValidations: readonly Element[] | undefined;
  private readonly claimsOfParagraphs = new Map<Element, ClaimsetMember>();
  private readonly paragraphsOfClaims = new Map<ClaimsetMember, Element[]>();
  private ownClaimset: ClaimsetBase | undefined;
  private analyzer: AntecedentAnalyzer | undefined;

  constructor(source: string | Element, claimset?: ClaimsetBase) {
    super(source);
    if (this.paragraphs.some((paragraph) => !this.getSourceId(paragraph)))
      throw new Error('claimset-treebank paragraphs require a sourceId');
    this.claimset = claimset;
    const [validations] = this.find('claim-number-validations');
    this.numberValidations = validations && [...validations.getElementsByTagName('validation')];
  }

  get claimset(): ClaimsetBase | undefined {
    return this.ownClaimset;
  }
  set claimset(claimset: ClaimsetBase | undefined) {
    this.ownClaimset = claimset;
    this.analyzer = undefined;
    if (claimset) this.decorateClaims();
  }
  get antecedentAnalyzer(): AntecedentAnalyzer {
    return (this.analyzer ??= new AntecedentAnalyzer(this));
  }

  // Claims

  /** Those that are not canceled. */
  eachClaim(action: (claim: ClaimsetMember) => void): this {
    for (const claim of this.claimset?.claims ?? []) if (!claim.isCanceled) action(claim);
    return this;
  }
  eachClaimParagraph(action: (paragraph: Element) => void): this {
    return this.eachClaim((claim) => this.paragraphsForClaim(claim).forEach(action));
  }
  decorateClaims(): void {
    this.claimsOfParagraphs.clear();
    this.paragraphsOfClaims.clear();
    for (const claim of this.claimset!.claims)
      for (const id of this.claimset!.getValidationIds(claim).claimParagraphs) this.setClaimForParagraph(String(id), claim);
  }
  setClaimForParagraph(sourceId: string, claim: ClaimsetMember): void {
    const paragraph = this.getParagraphBySourceId(sourceId);
    if (!paragraph) throw new Error(`can't find paragraph ${sourceId} for claim ${claim.number} (${claim.id})`);
    const ids = this.claimset!.getValidationIds(claim).claimParagraphs.map(String);
    paragraph.setAttribute('claim-number', claim.number);
    paragraph.setAttribute('claim-paragraph-index', String(ids.indexOf(sourceId)));
    this.claimsOfParagraphs.set(paragraph, claim);
    this.paragraphsOfClaims.set(claim, [...this.paragraphsForClaim(claim), paragraph]);
  }
  paragraphsForClaim(claim: ClaimsetMember): readonly Element[] {
    return this.paragraphsOfClaims.get(claim) ?? [];
  }
  getClaimBySourceId(sourceId: string): ClaimsetMember | undefined {
    return this.claimOf(this.getParagraphBySourceId(sourceId));
  }
  getClaimForParagraphId(id: string): ClaimsetMember | undefined {
    return this.claimOf(this.getParagraphById(id));
  }
  getClaimForPhraseId(id: string): ClaimsetMember | undefined {
    return this.claimOf(this.getPhraseById(id)?.paragraph);
  }
  private claimOf(paragraph: Element | undefined): ClaimsetMember | undefined {
    return paragraph && this.claimsOfParagraphs.get(paragraph);
  }

  // Terms

  decorateTermPhrases(): this {
    for (const phrase of this.phraseElements) decorateTerm(phrase);
    return this;
  }
  resolveReferences(): readonly TermPhrase[] {
    return this.antecedentAnalyzer.resolveReferences();
  }
  evaluateTermPhrases(): AntecedentAnalyzer {
    return this.antecedentAnalyzer.evaluateTermPhrases();
  }
  /** Terms that have an annotation get no other. */
  annotateTermPhrases(options?: AnnotationOptions): void {
    const steps = annotateTerms(this, options);
    while (!steps.next().done);
  }

  get termPhraseElements(): readonly Element[] {
    return this.phraseElements.filter(isTerm);
  }
  listTermPhrases(elements = this.termPhraseElements): readonly TermPhrase[] {
    return elements.map(TermPhrase.of);
  }
  listIntroPhrases(phrases = this.listTermPhrases()): readonly TermPhrase[] {
    return phrases.filter(({ isIntro }) => isIntro);
  }
  listReferencePhrases(phrases = this.listTermPhrases()): readonly TermPhrase[] {
    return phrases.filter(({ isReference }) => isReference);
  }
  listNoComplaintRefs(references = this.listReferencePhrases()): readonly TermPhrase[] {
    return references.filter(({ noComplaint }) => noComplaint);
  }
  listComplaintRefs(references = this.listReferencePhrases()): readonly TermPhrase[] {
    return references.filter(({ noComplaint }) => !noComplaint);
  }
  listTermsForClaim(claim: ClaimsetMember): readonly TermPhrase[] {
    return this.paragraphsForClaim(claim).flatMap((paragraph) =>
      this.listTermPhrases([...paragraph.getElementsByTagName('phrase')].filter(isTerm)),
    );
  }

  // Findings

  get antecedentAnnotationCount(): number {
    return this.annotationsByValidator(validatorKeys.antecedentBasis).length;
  }
  get formatAnnotationCount(): number {
    return this.annotationsByValidator(validatorKeys.claimFormat).length;
  }
  collectAnnotations(phrases = this.listTermPhrases()): readonly TreebankAnnotation[] {
    return phrases.flatMap(({ annotations }) => annotations);
  }
  collectComments(phrases = this.listTermPhrases()): readonly CommentAnnotation[] {
    return phrases.flatMap(({ commentAnnotations }) => commentAnnotations);
  }
  removeAntecedentAnnotation(annotation: TreebankAnnotation): void {
    const properties = this.getPhraseById(annotation.phraseId ?? '', TermPhrase)?.properties;
    const kept = properties?.annotations.filter((each) => !isSameRecord(each, annotation)) ?? [];
    properties?.clearAnnotations();
    for (const each of kept) {
      if (each.type === 'comment') properties!.pushComment(each);
      else properties!.pushSuggestion(each);
    }
  }

  /** One line for each kind of finding, with the claims that have it. */
  summarizeIssues(...validators: readonly string[]): readonly IssueSummary[] {
    const validations = (this.numberValidations ?? []).filter(
      (validation) => !validators.length || validators.includes(validation.getAttribute('validator') ?? ''),
    );
    return mergeSummaries([
      ...this.annotationsByValidator(...validators).map((annotation) => this.summarizeAnnotation(annotation)),
      ...validations.map((validation) => this.summarizeValidation(validation)),
    ]);
  }
  summarizeAnnotation(annotation: Element): IssueSummary {
    return summarizeAnnotation(this, annotation);
  }
  summarizeValidation(validation: Element): IssueSummary {
    return summarizeValidation(this, validation);
  }
}

const isSameRecord = (one: object, other: object): boolean => {
  const [fields, others] = [Object.entries(one), new Map<string, unknown>(Object.entries(other))];
  return fields.length === others.size && fields.every(([name, value]) => others.get(name) === value);
};
