/** The claims of a decorated Word document. */
import type { ClaimGraph } from '../../claim-language/claims/claim-graph.ts';
import { ClaimsetBase } from '../../claim-language/claims/claimset-base.ts';
import { detectStatusCase } from '../../claim-language/claims/status-case.ts';
import { TreeReading } from '../../common/text/tree-version.ts';
import { OoxmlClaimTags } from './claim-tags.ts';
import type { DecoratedDocx } from './decorated-docx.ts';
import { DocxAnnotations, type DocxAnnotation } from '../annotations/docx-annotations.ts';
import type { Docx } from '../docx.ts';
import { idPrefixes, makeIdIterator } from '../id-iterator.ts';
import { OoxmlClaim } from './ooxml-claim.ts';

export class OoxmlClaimset extends ClaimsetBase<OoxmlClaim, Element> {
  readonly decoratedDocx: DecoratedDocx;
  /** Gives the ids of all changes that are written into the claims. */
  readonly idIterator = makeIdIterator(idPrefixes.claimset);
  claims: readonly OoxmlClaim[] = [];
  readonly #graph: TreeReading<ClaimGraph<OoxmlClaim>>;

  constructor(decoratedDocx: DecoratedDocx) {
    super();
    this.decoratedDocx = decoratedDocx;
    const { document, styles } = decoratedDocx.docx.documents;
    this.#graph = new TreeReading(() => super.graph, document, styles);
    this.updateClaims();
  }

  override get graph(): ClaimGraph<OoxmlClaim> {
    return this.#graph.current;
  }
  updateClaims(): readonly OoxmlClaim[] {
    const { docx, annotator } = this.decoratedDocx;
    const statuses = this.getAnnotations(OoxmlClaimTags.status).flatMap((control) =>
      docx
        .getTextOfRuns(docx.getVisibleRuns(control.contents()))
        .replace(/[()]/g, '')
        .split(/\s*&\s*/),
    );
    const statusCase = detectStatusCase(statuses);
    this.claims = annotator.getAnnotations(OoxmlClaimTags.claim).map((control) => {
      const paragraphs = control.contents().flatMap((element) => docx.getParagraphs(element));
      return new OoxmlClaim(paragraphs, this, { id: control.id ?? '', statusCase });
    });
    this.#graph.forget();
    return this.claims;
  }

  acceptStatusChanges(): void {
    this.#acceptChanges(OoxmlClaimTags.status);
  }
  acceptLabelChanges(): void {
    this.#acceptChanges(OoxmlClaimTags.label);
  }
  #acceptChanges(tag: string): void {
    for (const { content } of this.getAnnotations(tag)) if (content) this.decoratedDocx.docx.acceptAllChanges(content);
  }

  getAnnotations(tag: string, docx: Docx = this.decoratedDocx.docx): DocxAnnotation[] {
    return (docx === this.decoratedDocx.docx ? this.decoratedDocx.annotator : new DocxAnnotations(docx)).getAnnotations(tag);
  }
  /** One entry per non-empty paragraph; all bodies of the document without a claim. */
  getClaimBodyAnnotations(claim?: OoxmlClaim): (DocxAnnotation | undefined)[] {
    if (!claim) return this.getAnnotations(OoxmlClaimTags.body);
    return claim.nonEmptyParagraphs.map((paragraph) => this.decoratedDocx.annotator.getAnnotations(OoxmlClaimTags.body, paragraph)[0]);
  }
  getClaimForParagraphId(paragraphId: string): OoxmlClaim | undefined {
    return this.claims.find(({ paragraphIds }) => paragraphIds.includes(paragraphId));
  }
  async getClaimBodyTexts(claims = this.claims): Promise<{ readonly id: string; readonly text: string }[]> {
    return claims.flatMap((claim) =>
      this.getClaimBodyAnnotations(claim).map((body) => {
        const paragraph = body ? body.annotation.closest('*|p') : claim.nonEmptyParagraphs[0];
        const id = (paragraph && this.getParagraphId(paragraph)) ?? '';
        return { id, text: body ? this.decoratedDocx.annotator.getNonDeletedText(body.annotation) : '' };
      }),
    );
  }
  getParagraphId(paragraph: Element): string | undefined {
    return this.decoratedDocx.getParagraphId(paragraph) ?? undefined;
  }
}
