/** Writes the findings of parsed claims into their Word document, those about numbers, parents and statuses included. */
import type { ClaimsetMember } from '../../claim-language/claims/claim-base.ts';
import type { IdIterator } from '../id-iterator.ts';
import { OoxmlClaimTags } from '../patent/claim-tags.ts';
import type { DecoratedDocx } from '../patent/decorated-docx.ts';
import type { OoxmlClaim } from '../patent/ooxml-claim.ts';
import type { OoxmlClaimset } from '../patent/ooxml-claimset.ts';
import { makeTextRun } from '../run-text.ts';
import type { ClaimsetTreebank } from './claimset-treebank.ts';
import type { SpecificationTreebank } from './specification-treebank.ts';
import { collectFailures, read, TreebankAnnotator } from './treebank-annotator.ts';

export interface ClaimsAnnotatorOptions {
  readonly claimsTreebank: ClaimsetTreebank;
  readonly specTreebank: SpecificationTreebank;
  readonly claimset: OoxmlClaimset;
  readonly specDecoratedDocx: DecoratedDocx;
  readonly idIterator?: IdIterator;
}

export class ClaimsAnnotator extends TreebankAnnotator<ClaimsetTreebank> {
  readonly claimset: OoxmlClaimset;
  readonly decoratedDocx: DecoratedDocx;
  readonly specTreebank: SpecificationTreebank;
  readonly specDecoratedDocx: DecoratedDocx;

  constructor({ claimsTreebank, specTreebank, claimset, specDecoratedDocx, idIterator }: ClaimsAnnotatorOptions) {
    super(claimsTreebank, idIterator);
    this.claimset = claimset;
    this.decoratedDocx = claimset.decoratedDocx;
    this.specTreebank = specTreebank;
    this.specDecoratedDocx = specDecoratedDocx;
  }
  static annotate({ validatorKeys, ...options }: ClaimsAnnotatorOptions & { readonly validatorKeys: readonly string[] }): {
    readonly claimsAnnotator: ClaimsAnnotator;
    readonly fails: readonly Element[];
  } {
    const claimsAnnotator = new ClaimsAnnotator(options);
    return { claimsAnnotator, fails: claimsAnnotator.insertCommentsAndSuggestions(...validatorKeys) };
  }

  override insertCommentsAndSuggestions(...validators: readonly string[]): Element[] {
    return [...super.insertCommentsAndSuggestions(...validators), ...this.insertClaimNumberCommentsAndSuggestions(...validators)];
  }

  getClaimBody(annotation: Element): Element {
    return this.getClaimBodyById(this.getSourceId(annotation));
  }
  getClaimBodyById(sourceId: string): Element {
    const paragraph = this.decoratedDocx.getParagraph(sourceId);
    const [body] = paragraph ? this.structureAnnotator.getAnnotations(OoxmlClaimTags.body, paragraph) : [];
    if (!body?.content) throw new Error(`can't find claim body at ${sourceId}`);
    return body.content;
  }
  getRunList(annotation: Element): readonly Element[] {
    const body = this.findBody(this.getSourceId(annotation));
    if (!body) return [];
    const found = this.dejitterAnnotationText(annotation, this.decoratedDocx.getNonDeletedText(body, { ignoreAutoNumber: true }));
    return found ? this.decoratedDocx.ensureRunBoundsForNonDeletedOffsets(body, found.start, found.end) : [];
  }
  /** A claim's paragraph is its text, without the number. */
  override getParagraph(sourceId: string): Element | undefined {
    return this.findBody(sourceId) ?? super.getParagraph(sourceId);
  }
  private findBody(sourceId: string): Element | undefined {
    try {
      return this.getClaimBodyById(sourceId);
    } catch {
      return undefined;
    }
  }
  /** "Claim 3 ¶2". */
  override getAnchorText(sourceId: string): string {
    const claim = this.treebank.getClaimBySourceId(sourceId);
    return claim ? nameClaimParagraph(this.treebank, claim, sourceId) : super.getAnchorText(sourceId, this.specDecoratedDocx);
  }

  insertClaimNumberCommentsAndSuggestions(...validators: readonly string[]): Element[] {
    const validations = (this.treebank.numberValidations ?? []).filter((each) => validators.includes(read(each, 'validator')));
    return collectFailures(validations, (validation) => {
      this.insertClaimNumberComment(validation);
      this.insertClaimNumberSuggestion(validation);
    });
  }
  insertClaimNumberComment(validation: Element): void {
    const claim = this.claimset.getClaimById(read(validation, 'claimid'));
    const message = validation.querySelector('message');
    if (!claim || !message) return;
    const content = Array.from(message.childNodes, (node) =>
      node instanceof Element ? this.makeClaimLink(claim, node) : makeTextRun(node.textContent),
    );
    const runs = this.getAnchorRuns(claim, read(validation, 'anchor'));
    if (runs.length) this.getCommentAnnotator(validation).annotateElements(runs[0]!, runs.at(-1)!, content);
  }
  private makeClaimLink(claim: OoxmlClaim, reference: Element): Element {
    const { id, textContent } = reference;
    const named = id ? this.claimset.getClaimById(id) : this.claimset.closest(claim, read(reference, 'number'));
    if (!named) return makeTextRun(textContent);
    const { bookmarkManager } = this.decoratedDocx;
    const { bookmarkStart } = bookmarkManager.bookmarkRunList(claimLabelRuns(named, this.decoratedDocx));
    const tooltip = this.decoratedDocx.getVisibleText(named.nonEmptyParagraphs[0]!);
    return bookmarkManager.makeHyperlink(bookmarkStart, { anchorText: textContent, tooltip });
  }
  insertClaimNumberSuggestion(validation: Element): void {
    const claim = this.claimset.getClaimById(read(validation, 'claimid'));
    if (!claim) return;
    const annotator = this.getSuggestionAnnotator(validation);
    const anchor = read(validation, 'anchor');
    if (anchor === 'apply markup') return claim.rolloverAmendedElements(annotator.author);
    const suggestion = validation.querySelector('suggestion');
    if (suggestion) this.replaceRuns(annotator, this.getAnchorRuns(claim, anchor), suggestion.textContent);
  }
  getAnchorRuns(claim: OoxmlClaim, anchor: string): readonly Element[] {
    if (anchor === 'label') return claimLabelRuns(claim, this.decoratedDocx);
    if (anchor === 'parent') return claim.getClaimReferenceElement();
    if (anchor === 'status') return claim.getClaimStatusElement();
    throw new Error(`unknown anchor ${anchor}`);
  }
}

export function nameClaimParagraph(treebank: ClaimsetTreebank, claim: ClaimsetMember, sourceId: string): string {
  const paragraphs = treebank.paragraphsForClaim(claim);
  const place = paragraphs.findIndex((paragraph) => treebank.getSourceId(paragraph) === sourceId) + 1;
  return `claim ${claim.number}${paragraphs.length > 1 ? ` ¶${place}` : ''}`;
}

/** A claim that a list numbers has none: it gets an empty run, at which a number can be suggested. */
export function claimLabelRuns(claim: OoxmlClaim, document: DecoratedDocx): readonly Element[] {
  const [first] = claim.getClaimLabelElement();
  if (first) return document.ensureRunBoundsForText(first.closest('*|p')!, claim.claimLabel.trim());
  const run = makeTextRun('');
  document.getVisibleRuns(claim.nonEmptyParagraphs[0]!)[0]!.before(run);
  return [run];
}
