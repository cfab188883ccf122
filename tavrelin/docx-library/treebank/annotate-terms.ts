/** Writes what is wrong with the introductions of terms into the parsed claims, as comments and suggested changes. */
import { applyStatusCase, detectStatusCase } from '../../claim-language/claims/status-case.ts';
import { formatList } from '../../claim-language/format-list.ts';
import { validatorKeys } from '../../claim-language/validator-keys.ts';
import type { ClaimsetTreebank } from './claimset-treebank.ts';
import { readMarkup, referTo } from './comment-markup.ts';
import { ComponentPhrase } from './component-phrase.ts';
import { TermPhrase, type ResolvedIntro } from './term-phrase.ts';
import { TreebankElement } from './treebank-element.ts';

export interface AnnotationOptions {
  /** Swaps the articles where a reference stands before its introduction. */
  readonly makeSuggestions?: boolean;
}

const validator = validatorKeys.antecedentBasis;
const REPEATED = 'This term is already introduced';

/** In steps, between which a caller may pause. */
export function* annotateTerms(treebank: ClaimsetTreebank, { makeSuggestions = false }: AnnotationOptions = {}): Generator<void> {
  const writer = new TermAnnotator(treebank);
  for (const reference of treebank.listComplaintRefs()) {
    if (!reference.annotations.length) writer.annotateReference(reference, makeSuggestions);
    yield;
  }
  for (const intro of treebank.listIntroPhrases()) {
    if (!intro.annotations.length) writer.annotateIntro(intro);
    yield;
  }
  removeOuterFindings(treebank);
  yield;
  mergeDuplicates(treebank);
  yield;
  nameReferences(treebank);
}

class TermAnnotator {
  private readonly treebank: ClaimsetTreebank;

  constructor(treebank: ClaimsetTreebank) {
    this.treebank = treebank;
  }

  annotateReference(reference: TermPhrase, makeSuggestions: boolean): void {
    const { precedingIntros, lateIntros, otherContextIntros } = reference;
    if (this.isAmbiguous(reference)) {
      const comment = `This term has ${precedingIntros.length} possible introductions. See ${referTo(precedingIntros)}.`;
      return reference.pushComment({ validator, comment, meta: 'Ambiguous introduction' });
    }
    if (precedingIntros.length) return undefined;
    const [late, ...others] = makeSuggestions ? this.phrasesOf(lateIntros).filter((intro) => this.matches(intro, reference)) : [];
    if (late && !others.length) return swapArticles(reference, late);
    if (lateIntros.length) {
      const comment = `This term is introduced only later. See ${referTo(lateIntros)}.`;
      return reference.pushComment({ validator, comment, meta: 'Late introduction' });
    }
    if (!otherContextIntros.length)
      return reference.pushComment({ validator, comment: "Can't find an introduction of this term.", meta: 'Missing introduction' });
    const numbers = this.claimsUpTo(reference);
    const comment =
      `Can't find an introduction of this term in ${numbers.length > 1 ? 'claims' : 'claim'} ${formatList(numbers, 'or')}. ` +
      `But the term may refer to ${referTo(otherContextIntros, 'or')}.`;
    return reference.pushComment({ validator, comment, meta: 'Term is introduced in a different context' });
  }

  annotateIntro(intro: TermPhrase): void {
    if (intro.isVerbPhrase || /^(?:\d|volume$)/.test(intro.text)) return;
    const earlier = this.phrasesOf(intro.precedingIntros).filter((each) => this.matches(each, intro));
    const isInBody = new Set(intro.precedingIntros.filter(({ inPreamble }) => !inPreamble).map(({ phraseId }) => phraseId));
    if (!earlier.some(({ phraseId }) => isInBody.has(phraseId))) return;
    if (intro.isThingOfClaim || intro.isObjectOfSomething || intro.isPrepositionSubject || intro.isRestrictiveSubject) return;
    if (intro.isPossessed && earlier.every(({ isPossessed }) => isPossessed)) return;
    intro.pushComment({ validator, comment: `${REPEATED}. See ${referTo(earlier)}.`, meta: REPEATED });
  }

  /** Several things of that name were introduced, and nothing tells which one is meant. */
  private isAmbiguous(reference: TermPhrase): boolean {
    const intros = this.phrasesOf(reference.precedingIntros.filter(({ inPreamble }) => !inPreamble));
    const nouns = intros.filter(({ isNounPhrase }) => isNounPhrase);
    if (intros.length < 2 || nouns.length < 2) return false;
    const alike = nouns.filter(({ isPlural }) => isPlural === reference.isPlural).length;
    if (alike === 1 || (alike === 0 && reference.isPlural && intros.length === 2)) return false; // "the levers" are both
    const opening = nouns.filter((noun) => this.opensClaim(noun));
    return opening.length < nouns.length && !(opening.length && (reference.isThingOfClaim || reference.isClaimRef));
  }
  private opensClaim({ element, paragraph }: TermPhrase): boolean {
    if (paragraph.getAttribute('claim-paragraph-index') !== '0') return false;
    let first = element;
    while (first !== paragraph && !hasTextBefore(first)) first = first.parentElement!;
    return first === paragraph;
  }

  /** Whether one introduces just what the other names: the words are the same, and both have an article or none. */
  private matches(intro: TermPhrase, phrase: TermPhrase): boolean {
    const [its, own] = [intro, phrase].map(({ element }) => new ComponentPhrase(element).article) as [string, string];
    const isSameName = intro.normalized === phrase.normalized; // "a further lever" is another one
    return isSameName && !its === !own && this.treebank.antecedentAnalyzer.isChecked(phrase);
  }
  private phrasesOf(intros: readonly ResolvedIntro[]): readonly TermPhrase[] {
    return intros.map(({ phraseId }) => TermPhrase.of(this.treebank.getPhraseById(phraseId)!.element));
  }
  /** The claims in which the introduction could stand. */
  private claimsUpTo({ sourceId }: TermPhrase): readonly string[] {
    const ids = [...(this.treebank.antecedentAnalyzer.getSourceIdContext(sourceId)?.keys() ?? [sourceId])];
    const above = ids.slice(0, ids.indexOf(sourceId) + 1);
    return [...new Set(above.flatMap((id) => this.treebank.getParagraphBySourceId(id)?.getAttribute('claim-number') ?? []))];
  }
}

/** Property sets have no text. */
function hasTextBefore(element: Element): boolean {
  const previous = element.previousElementSibling;
  return !!previous && (!!previous.textContent || hasTextBefore(previous));
}

/** "The spring … a spring" becomes "a spring … the spring". */
function swapArticles(reference: TermPhrase, intro: TermPhrase): void {
  const articles = [reference, intro].map(({ element }) => new TreebankElement(new ComponentPhrase(element).determiners[0]!));
  const issueId = reference.properties.newIssueId();
  for (const [index, article] of articles.entries()) {
    const { paragraphId, text: remove } = article;
    const insert = applyStatusCase(articles[1 - index]!.text, detectStatusCase([remove]));
    const change = { validator, paragraphId, phraseId: reference.phraseId, ...article.charOffsets, remove, insert };
    reference.properties.pushSuggestion({ ...change, meta: 'Fix late introduction', issueId });
  }
}

const read = (annotation: Element, name: string): string => annotation.getAttribute(name) ?? '';
const listComments = (treebank: ClaimsetTreebank): Element[] =>
  treebank.annotationsByValidator(validator).filter((annotation) => read(annotation, 'type') === 'comment');

/** Where findings lie inside one another, the inner one is meant. */
function removeOuterFindings(treebank: ClaimsetTreebank): void {
  const groups = Map.groupBy(treebank.annotationsByValidator(validator), (each) => `${read(each, 'type')} ${read(each, 'paragraphId')}`);
  for (const group of groups.values()) {
    const sorted = group
      .map((annotation) => ({ annotation, start: Number(read(annotation, 'start')), end: Number(read(annotation, 'end')) }))
      .sort((one, other) => one.start - other.start || other.end - one.end);
    for (const [index, { annotation, end }] of sorted.entries())
      if (sorted.slice(index + 1).some((later) => later.end <= end)) annotation.remove();
  }
}

/** The same mistake in later claims is told once. */
function mergeDuplicates(treebank: ClaimsetTreebank): void {
  const keyOf = (comment: Element): string => {
    const sourceId = treebank.getSourceId(comment);
    const [root = sourceId] = treebank.antecedentAnalyzer.getSourceIdContext(sourceId)?.keys() ?? [];
    return JSON.stringify([root, read(comment, 'anchorText'), read(comment, 'meta')]);
  };
  for (const [first, ...others] of Map.groupBy(listComments(treebank), keyOf).values() as Iterable<[Element, ...Element[]]>) {
    const references = referTo(others.map((other) => ({ phraseId: read(other, 'phraseId') })));
    for (const other of others) other.remove();
    if (!others.length || first.hasAttribute('duplicates')) continue; // told before
    first.setAttribute('duplicates', references);
    first.setAttribute('comment', `${read(first, 'comment')} See also ${references}.`);
  }
}

/** For readers that make no links. */
function nameReferences(treebank: ClaimsetTreebank): void {
  for (const comment of listComments(treebank)) {
    const markup = readMarkup(read(comment, 'comment'));
    for (const reference of markup.querySelectorAll('phrase')) {
      const { text, paragraph } = treebank.getPhraseById(reference.id)!;
      const number = paragraph.getAttribute('claim-number');
      if (number) reference.textContent = `"${text}" (Claim ${number})`;
    }
    comment.setAttribute('comment', markup.innerHTML);
  }
}
