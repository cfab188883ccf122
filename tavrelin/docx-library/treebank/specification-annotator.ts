/** Writes the findings of a parsed specification into its Word document. */
import type { IdIterator } from '../id-iterator.ts';
import type { DecoratedDocx } from '../patent/decorated-docx.ts';
import type { ClaimsAnnotator } from './claims-annotator.ts';
import type { SpecificationTreebank } from './specification-treebank.ts';
import { TreebankAnnotator } from './treebank-annotator.ts';

export class SpecificationAnnotator extends TreebankAnnotator<SpecificationTreebank> {
  readonly decoratedDocx: DecoratedDocx;
  private readonly claimsAnnotator: ClaimsAnnotator;

  constructor(treebank: SpecificationTreebank, claimsAnnotator: ClaimsAnnotator, document: DecoratedDocx, idIterator?: IdIterator) {
    super(treebank, idIterator);
    this.claimsAnnotator = claimsAnnotator;
    this.decoratedDocx = document;
  }
  /** Gives the findings that could not be written. */
  static annotate(
    treebank: SpecificationTreebank,
    claimsAnnotator: ClaimsAnnotator,
    document: DecoratedDocx,
    validatorKeys: readonly string[],
    idIterator?: IdIterator,
  ): readonly Element[] {
    return new SpecificationAnnotator(treebank, claimsAnnotator, document, idIterator).insertCommentsAndSuggestions(...validatorKeys);
  }

  getRunList(annotation: Element): readonly Element[] {
    const paragraph = this.getParagraph(this.getSourceId(annotation));
    const found = paragraph && this.dejitterAnnotationText(annotation, this.decoratedDocx.getVisibleText(paragraph));
    return found ? this.decoratedDocx.ensureRunBoundsForOffsets(paragraph, found.start, found.end) : [];
  }
  override getAnchorText(sourceId: string): string {
    return this.treebank.getParagraphBySourceId(sourceId) ? super.getAnchorText(sourceId) : this.claimsAnnotator.getAnchorText(sourceId);
  }
}
