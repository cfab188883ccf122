/** Finds for every "the lever" the lever that it may mean, in its claim or in those above, and tells which ones need none. */
import { chooseTerms, readClaim, type ReadClaim } from '../../claim-language/antecedent-terms.ts';
import type { ClaimsetBase } from '../../claim-language/claims/claimset-base.ts';
import type { ClaimsetTreebank } from './claimset-treebank.ts';
import { TRANSITIONAL_VERB } from './labels.ts';
import type { TermPhrase } from './term-phrase.ts';
import { TreebankElement } from './treebank-element.ts';
import { isTerm } from './treebank-phrase.ts';

/** Ids of the paragraphs that a claim is read with, and the place of each: its ancestors, itself, its descendants. */
export type ClaimContext = ReadonlyMap<string, number>;

export class AntecedentAnalyzer {
  readonly paragraphContextMap = new Map<string, ClaimContext>();
  private readonly treebank: ClaimsetTreebank;
  private readonly readParagraphs = new Map<Element, ReadClaim>();
  private readonly transitions = new Map<Element, Element | null | undefined>();
  private byStem: ReadonlyMap<string, readonly TermPhrase[]> | undefined;
  private checked: ReadonlySet<string> | undefined;

  constructor(treebank: ClaimsetTreebank) {
    this.treebank = treebank;
    const { claimset } = treebank;
    for (const claim of claimset?.claims ?? []) {
      const { claimParagraphs, contextParagraphs } = claimset!.getValidationIds(claim);
      const context = new Map(contextParagraphs.map((id, index) => [String(id), index]));
      for (const id of claimParagraphs) this.paragraphContextMap.set(String(id), context);
    }
  }

  get claimset(): ClaimsetBase | undefined {
    return this.treebank.claimset;
  }
  get invalidRefCount(): number {
    return this.treebank.listComplaintRefs().length;
  }
  /** Terms by each stem that makes them what they are. */
  get componentMap(): ReadonlyMap<string, readonly TermPhrase[]> {
    const pairs = () => this.treebank.listTermPhrases().flatMap((phrase) => phrase.requiredStems.map((stem) => ({ stem, phrase })));
    return (this.byStem ??= new Map(
      Array.from(
        Map.groupBy(pairs(), ({ stem }) => stem),
        ([stem, same]) => [stem, same.map(({ phrase }) => phrase)],
      ),
    ));
  }

  getSourceIdContext(sourceId: string): ClaimContext | undefined {
    return this.paragraphContextMap.get(sourceId);
  }
  getContextForPhrase({ sourceId }: TermPhrase): ClaimContext | undefined {
    return this.getSourceIdContext(sourceId);
  }
  listPhrasesInClaimset(): readonly TermPhrase[] {
    return this.treebank.listTermPhrases().filter((phrase) => this.getContextForPhrase(phrase));
  }
  listReferencePhrasesInClaimset(): readonly TermPhrase[] {
    return this.treebank.listReferencePhrases(this.listPhrasesInClaimset());
  }
  listIntroPhrasesInClaimset(): readonly TermPhrase[] {
    return this.treebank.listIntroPhrases(this.listPhrasesInClaimset());
  }

  /** Introductions have earlier ones, too. Without indexes, those of all paragraphs. */
  resolveReferences(...paragraphIndexes: readonly number[]): readonly TermPhrase[] {
    const { paragraphs } = this.treebank;
    const wanted = paragraphIndexes.length ? paragraphIndexes.flatMap((index) => paragraphs[index] ?? []) : paragraphs;
    const phrases = wanted.flatMap((paragraph) =>
      this.treebank.listTermPhrases([...paragraph.getElementsByTagName('phrase')].filter(isTerm)),
    );
    for (const phrase of phrases) {
      const candidates = new Set(phrase.requiredStems.flatMap((stem) => this.componentMap.get(stem) ?? []));
      phrase.resolve(
        [...candidates].filter(({ isIntro }) => isIntro),
        this.getContextForPhrase(phrase),
      );
    }
    return phrases;
  }

  evaluateTermPhrases(): this {
    for (const phrase of this.listPhrasesInClaimset()) this.evaluateIntroContexts(phrase);
    for (const reference of this.listReferencePhrasesInClaimset()) this.evaluateReference(reference);
    return this;
  }
  evaluateIntroContexts(phrase: TermPhrase): void {
    for (const resolvedIntro of phrase.properties.resolvedIntroElementArray) this.evaluateIntroContext(phrase, resolvedIntro);
  }
  evaluateIntroContext(phrase: TermPhrase, resolvedIntro: Element): void {
    const intro = this.treebank.getPhraseById(resolvedIntro.getAttribute('phraseId')!)!;
    if (this.isInPreamble(intro)) resolvedIntro.setAttribute('inPreamble', 'true');
    const context = this.getContextForPhrase(phrase)!;
    const [its, own] = [context.get(intro.sourceId), context.get(phrase.sourceId)!];
    const isBefore = its === own ? isFollowing(phrase.element, intro.element) : its !== undefined && its < own;
    resolvedIntro.setAttribute('contextOrder', its === undefined ? 'outside' : isBefore ? 'before' : 'after');
  }
  private isInPreamble({ paragraph, element }: TreebankElement): boolean {
    if (!this.transitions.has(paragraph)) this.transitions.set(paragraph, this.findTransition(paragraph));
    const transition = this.transitions.get(paragraph);
    return transition !== undefined && (transition === null || isFollowing(transition, element));
  }
  /** The "comprising" that ends the preamble, in the first paragraph of an independent claim. Null when all of that is preamble. */
  private findTransition(paragraph: Element): Element | null | undefined {
    if (paragraph.getAttribute('claim-paragraph-index') !== '0') return undefined;
    if (!this.treebank.getClaimForParagraphId(paragraph.id)?.isIndependent) return undefined;
    return paragraph.querySelector(`token[pos="${TRANSITIONAL_VERB}"]`);
  }

  /** Whether the reference needs no complaint. */
  evaluateReference(reference: TermPhrase): boolean {
    if (!reference.noComplaint) reference.noComplaint = this.isFine(reference);
    return reference.noComplaint;
  }
  private isFine(reference: TermPhrase): boolean {
    const { precedingIntros } = reference;
    if (precedingIntros.length === 1 || reference.lastRequiredComponent?.stem === 'step') return true;
    if (reference.isMarkushGroup || reference.isPossessive || reference.isCompound) return true;
    if (!this.isChecked(reference) || reference.isCollectionOfSomething || reference.hasModifiedNounPhrase || reference.isEachClause)
      return true;
    if (precedingIntros.length > 1) {
      const intros = this.treebank.listTermPhrases(precedingIntros.map(({ phraseId }) => this.treebank.getPhraseById(phraseId)!.element));
      if (intros.filter(({ normalized }) => normalized === reference.normalized).length === 1) return true;
      if (intros.every((intro) => intro.getObjectOfSomethingAncestor())) return true;
    }
    if (reference.isPrepositionalCompound) {
      const first = reference.childTermPhrases[0]!;
      if (first.isCollectionOfSomething || (first.isSubjectOfSomething && reference.text.trim().split(/\s+/).length < 10)) {
        first.noComplaint = true;
        return false;
      }
      if (this.evaluateReference(first)) return true;
    }
    return [...reference.element.getElementsByTagName('phrase')].filter(isTerm).length > 1;
  }

  /** Many nouns need no introduction: "the same material", "the length of the rod". */
  isChecked(phrase: TermPhrase): boolean {
    this.checked ??= new Set(
      chooseTerms(this.treebank.paragraphs.map((paragraph) => this.readParagraph(paragraph))).terms.map((term) => term.toLowerCase()),
    );
    const head = phrase.isPrepositionalCompound ? phrase.childTermPhrases[0]!.normalized : phrase.normalized;
    return this.checked.has(head) || this.checked.has(phrase.normalized);
  }
  /** Takes longer than all the rest, so it may be done for each paragraph beforehand. */
  readParagraph(paragraph: Element): ReadClaim {
    const known = this.readParagraphs.get(paragraph) ?? readClaim(paragraph.textContent);
    this.readParagraphs.set(paragraph, known);
    return known;
  }
}

const isFollowing = (element: Element, other: Element): boolean =>
  (other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
