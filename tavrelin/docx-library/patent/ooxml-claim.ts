/** A claim of a Word document. Changing its status or rolling it over writes tracked changes into the document. */
import { LinkedClaim } from '../../claim-language/claims/claim-base.ts';
import type { StatusCase } from '../../claim-language/claims/claim-status.ts';
import { unwrapDoubleBrackets } from '../../claim-language/claims/double-brackets.ts';
import { rolloverMarkup } from './claim-markup.ts';
import { OoxmlClaimTags, type OoxmlClaimTag } from './claim-tags.ts';
import type { DecoratedDocx } from './decorated-docx.ts';
import { runIsDeleted } from '../annotations/deleted-runs.ts';
import type { DocxAnnotation, DocxAnnotations } from '../annotations/docx-annotations.ts';
import type { Docx } from '../docx.ts';
import type { IdIterator } from '../id-iterator.ts';
import type { OoxmlClaimset } from './ooxml-claimset.ts';
import { cloneElement } from '../ooxml-functions.ts';
import { PropertyChangeAnnotator } from '../annotations/property-change-annotator.ts';
import { setRunText } from '../run-text.ts';
import { TrackChangesAnnotator } from '../annotations/track-changes-annotator.ts';

/** The runs of a claim's label, status or reference. */
export type ClaimRuns = readonly Element[] & { readonly placeholderText?: string | null };

const UPDATE_AUTHOR = 'QV Claims Assistant';

export class OoxmlClaim extends LinkedClaim<ClaimRuns> {
  /** The id of its content control. */
  readonly id: string;
  readonly claimset: OoxmlClaimset;
  readonly paragraphList: readonly Element[];
  readonly statusCase: StatusCase;
  #label: ClaimRuns | undefined;
  #nonEmptyParagraphs: readonly Element[] | undefined;

  constructor(
    paragraphList: readonly Element[],
    claimset: OoxmlClaimset,
    { id, statusCase = 'lower' }: { readonly id: string; readonly statusCase?: StatusCase },
  ) {
    super();
    this.paragraphList = paragraphList;
    this.claimset = claimset;
    this.id = id;
    this.statusCase = statusCase;
  }

  get decoratedDocx(): DecoratedDocx {
    return this.claimset.decoratedDocx;
  }
  get docx(): Docx {
    return this.decoratedDocx.docx;
  }
  get idIterator(): IdIterator {
    return this.claimset.idIterator;
  }
  get structureAnnotator(): DocxAnnotations {
    return this.decoratedDocx.annotator;
  }
  get nonEmptyParagraphs(): readonly Element[] {
    return (this.#nonEmptyParagraphs ??= this.paragraphList.filter((paragraph) => !this.decoratedDocx.isEmpty(paragraph)));
  }
  get paragraphIds(): readonly string[] {
    return this.nonEmptyParagraphs.map((paragraph) => this.decoratedDocx.getParagraphId(paragraph) ?? '');
  }
  get bodyAnnotations(): readonly DocxAnnotation[] {
    return this.#getControls(OoxmlClaimTags.body);
  }

  getUpdateAnnotator(author = UPDATE_AUTHOR): TrackChangesAnnotator {
    return new TrackChangesAnnotator(this.docx, { author, idIterator: this.idIterator });
  }
  getUpdatePropertiesAnnotator(author = UPDATE_AUTHOR): PropertyChangeAnnotator {
    return new PropertyChangeAnnotator(this.docx, { author, idIterator: this.idIterator });
  }

  getRunsByTag(tag: OoxmlClaimTag): Element[] {
    return this.docx.getVisibleRuns(this.#getControls(tag).flatMap((control) => control.contents()));
  }
  /** A label that is a list number has no runs. */
  getClaimLabelElement(): ClaimRuns {
    const [control] = this.#getControls(OoxmlClaimTags.label);
    return (this.#label ??= Object.assign(this.getRunsByTag(OoxmlClaimTags.label), { placeholderText: control?.placeholderText }));
  }
  getClaimStatusElement(): ClaimRuns {
    return this.getRunsByTag(OoxmlClaimTags.status).filter((run) => !runIsDeleted(this.docx, run));
  }
  getClaimReferenceElement(): ClaimRuns {
    return this.getRunsByTag(OoxmlClaimTags.ref);
  }
  getText(runs: ClaimRuns | null | undefined): string {
    return runs?.placeholderText || this.docx.getTextOfRuns(runs?.filter((run) => !runIsDeleted(this.docx, run)) ?? []);
  }

  setClaimStatusElement(text: string): void {
    const runs = this.getClaimStatusElement();
    const [first] = runs;
    if (!first || text === this.getText(runs)) return;
    const status = cloneElement(first);
    setRunText(status, text);
    this.getUpdateAnnotator('QV Claim Status Assistant').replaceElement(runs, status);
  }

  /** Without the text that is marked as deleted, one line per paragraph. */
  get postAmendmentText(): string {
    return this.bodyAnnotations.map((control) => this.#readAmended(control)).join('\n');
  }
  /** Without what is marked as inserted, and with what was deleted. */
  get preAmendmentText(): string {
    return this.bodyAnnotations
      .map(({ annotation }) => unwrapDoubleBrackets(this.structureAnnotator.getNonInsertedText(annotation)))
      .join('\n');
  }
  rolloverAmendedElements(author = 'QV Rollover Assistant'): void {
    rolloverMarkup(this, author);
  }

  #getControls(tag: OoxmlClaimTag): DocxAnnotation[] {
    return this.paragraphList.flatMap((paragraph) => this.structureAnnotator.getAnnotations(tag, paragraph));
  }

  /** One blank is left where text between blanks was deleted, none before a punctuation mark. */
  #readAmended({ annotation }: DocxAnnotation): string {
    let done = '';
    let text = '';
    let isAfterDeletion = false;
    for (const run of this.docx.getVisibleRuns(this.structureAnnotator.getContent(annotation))) {
      if (runIsDeleted(this.docx, run)) {
        isAfterDeletion = true;
        continue;
      }
      const next = this.docx.getTextOfRuns([run]);
      if (!isAfterDeletion) {
        text += next;
        continue;
      }
      const [before, after] = [text.trimEnd(), next.trimStart()];
      const hasBlank = before !== text || after !== next;
      done += before + (hasBlank && !/^[,;:.]/.test(next) ? ' ' : '');
      text = after;
      isAfterDeletion = false;
    }
    return done + (isAfterDeletion && text.trimEnd() !== text ? `${text.trimEnd()} ` : text);
  }
}
