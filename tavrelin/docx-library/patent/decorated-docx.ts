/** A Word document read as a patent document: its paragraphs have ids and sections, its claims their parts. */
import { SectionTag } from '../../claim-language/section-tag.ts';
import { pause } from '../../common/in-steps.ts';
import { decorateClaims, markDoubleBracketDeletions } from './claim-decoration.ts';
import { ensureClaimParagraphs } from './claim-lines.ts';
import { isOoxmlClaimTagValue, OoxmlClaimTags, TAGS, type OoxmlClaimTag } from './claim-tags.ts';
import { decorateHtml } from './decorated-html.ts';
import { markRunDeleted, runIsDeleted } from '../annotations/deleted-runs.ts';
import { DocxAnnotations, type DocxAnnotation } from '../annotations/docx-annotations.ts';
import { DocxBookmarks } from '../docx-bookmarks.ts';
import type { DocxNumbering } from '../formatting/docx-numbering.ts';
import { DocxPropertyManager } from './docx-property-manager.ts';
import type { DocxStyles } from '../formatting/docx-styles.ts';
import type { Docx, InspectedRun } from '../docx.ts';
import type { DOMArray } from '../dom/dom-array.ts';
import { idPrefixes, makeIdIterator, type IdIterator } from '../id-iterator.ts';
import { setSectionContent, toElements, type Elements } from '../ooxml-functions.ts';
import { cutRuns } from '../run-texts.ts';
import { SpecificationDecorator } from './specification-decorator.ts';
import { extractHtml, type ExtractHtmlOptions } from '../word-html.ts';

export interface ClaimDecorationOptions {
  /** Claims numbered by a list are then not found. */
  readonly ignoreAutoNumber?: boolean;
  /** On when absent: deleted text counts as absent. */
  readonly treatDeletionsAsEmpty?: boolean;
  /** Claims that were deleted as a whole are then found, too. */
  readonly keepDeletedClaims?: boolean;
}

export interface DecorationOptions extends ClaimDecorationOptions {
  /** Reads what an earlier decoration stored. */
  readonly doNotDecorate?: boolean;
  readonly idPrefix?: number;
  /** Gives the ids of paragraphs. */
  readonly idIterator?: IdIterator;
}

export type RunFilter = (run: Element) => boolean;
const everyRun: RunFilter = () => true;

const DELETED = 'deleted';
const PARAGRAPH_ID = 'bodyId';
const OWNER = TAGS.specificationPropertyOwner;

/** Making one decorates the document unless it is decorated already. */
export class DecoratedDocx extends DocxPropertyManager {
  readonly docx: Docx;
  readonly idIterator: IdIterator;
  readonly annotator: DocxAnnotations;
  readonly bookmarkManager: DocxBookmarks;
  readonly paragraphIdMap = new WeakMap<Element, string>();

  constructor(docx: Docx, options: DecorationOptions = {}) {
    super();
    this.docx = docx;
    this.idIterator = makeIdIterator(options.idPrefix ?? idPrefixes.decoratedDocx);
    this.annotator = new DocxAnnotations(docx, { idIterator: this.idIterator });
    this.bookmarkManager = new DocxBookmarks(this);
    if (!options.doNotDecorate && !this.hasNamespace(docx)) this.decorate(options);
  }

  /** As the constructor, but during a long document the page gets its turn. */
  static async make(docx: Docx, options?: ClaimDecorationOptions): Promise<DecoratedDocx> {
    const document = new DecoratedDocx(docx, { doNotDecorate: true });
    const steps = document.hasNamespace(docx) ? [].values() : document.decorationSteps(options);
    while (!steps.next().done) await pause();
    return document;
  }
  decorate(options?: DecorationOptions): this {
    const steps = this.decorationSteps(options);
    while (!steps.next().done);
    return this;
  }
  private *decorationSteps(options: DecorationOptions = {}): Generator<void> {
    this.ignorePropertiesNamespace(this.docx);
    const hasStatuses = this.ensureClaimParagraphs();
    yield;
    new SpecificationDecorator(this).decorateSpecification(options);
    yield;
    this.decorateClaims(options);
    if (hasStatuses) {
      // claims with statuses stand in a response, whose other text is its remarks
      for (const paragraph of this.getVisibleParagraphs()) {
        if (this.getSectionKey(paragraph) === SectionTag.unknownSection) setSectionContent(this, paragraph, SectionTag.officeActionSection);
      }
    }
  }
  /** Takes away everything that decorating put in. Run it before the file goes to a user. */
  undecorate(): this {
    this.annotator.removeAnnotations();
    for (const container of this.docx.wDocument.querySelectorAll('*|specSectionPr, *|docxPr')) container.remove();
    this.removeNamespace(this.docx);
    return this;
  }
  /** Whether the document's claims carry statuses. */
  ensureClaimParagraphs(): boolean {
    return ensureClaimParagraphs(this.docx);
  }
  decorateClaims(options?: ClaimDecorationOptions): void {
    decorateClaims(this, options);
  }
  handleDoubleBracketDeletions(paragraph: Element): void {
    markDoubleBracketDeletions(this, paragraph);
  }

  // Sections

  getSectionKey(paragraph: Element): SectionTag | null {
    return this.getScalarProperty(paragraph, TAGS.sectionKey, OWNER) as SectionTag | null;
  }
  setSectionKey(paragraph: Element, key: SectionTag): void {
    this.setScalarProperty(paragraph, TAGS.sectionKey, key, OWNER);
  }
  getContentParagraphsBySection(
    keys: readonly SectionTag[] = [],
    { includeHeadings = false }: { readonly includeHeadings?: boolean } = {},
  ): Element[] {
    const paragraphs = this.getVisibleParagraphs();
    if (!keys.length) return paragraphs;
    return paragraphs.filter((paragraph) => {
      const properties = this.getPropertyManager(paragraph, OWNER);
      if (!keys.includes(properties.getScalar(TAGS.sectionKey) as SectionTag)) return false;
      return properties.getBool(TAGS.isSectionContent) || (includeHeadings && properties.getBool(TAGS.isSectionHeading));
    });
  }
  getTextBySection(key: SectionTag, options?: ClaimDecorationOptions): string {
    return this.getContentParagraphsBySection([key])
      .map((paragraph) => this.getNonDeletedText(paragraph, options))
      .join('\n');
  }
  getSpecValidationTexts(): { readonly id: string; readonly text: string }[] {
    const { backgroundSection, briefSummarySection, briefDescriptionSection, detailedDescriptionSection, unknownSection } = SectionTag;
    const sections = [backgroundSection, briefSummarySection, briefDescriptionSection, detailedDescriptionSection, unknownSection];
    return this.getContentParagraphsBySection(sections)
      .map((paragraph) => ({
        id: this.getParagraphId(paragraph) ?? '',
        text: this.getNonDeletedText(paragraph, { ignoreAutoNumber: true }),
      }))
      .filter(({ text }) => text.trim());
  }

  // Paragraph ids

  getParagraphId(paragraph: Element): string | null {
    const known = this.paragraphIdMap.get(paragraph);
    if (known !== undefined) return known;
    const id = this.getScalarProperty(paragraph, PARAGRAPH_ID);
    if (id !== null) this.paragraphIdMap.set(paragraph, id);
    return id;
  }
  setParagraphId(paragraph: Element, id: number | string): void {
    this.setScalarProperty(paragraph, PARAGRAPH_ID, id);
    this.paragraphIdMap.set(paragraph, String(id));
  }
  getParagraph(id: string): Element | undefined {
    return this.getParagraphs().find((paragraph) => this.getParagraphId(paragraph) === id); // only visible ones have ids
  }

  // Text

  getNonDeletedText(paragraphs: Elements, { ignoreAutoNumber = false, treatDeletionsAsEmpty = true }: ClaimDecorationOptions = {}): string {
    const [first] = toElements(paragraphs);
    const number = ignoreAutoNumber || !first ? '' : this.getNumberText(first);
    const text = this.getNonDeletedRunData(paragraphs, { treatDeletionsAsEmpty })
      .map((run) => run.text)
      .join('');
    return number + (number && /^\w/.test(text) ? '\t' : '') + text;
  }
  getNonIgnoredText(paragraphs: Elements, options?: ClaimDecorationOptions): string {
    return this.getNonDeletedText(paragraphs, options);
  }
  getVisibleText(paragraph: Elements, filter?: RunFilter): string {
    return this.docx.getTextOfRuns(this.getVisibleRuns(paragraph, filter));
  }
  isEmpty(paragraph: Element, { treatDeletionsAsEmpty }: Pick<ClaimDecorationOptions, 'treatDeletionsAsEmpty'> = {}): boolean {
    return !this.getNonIgnoredText(paragraph, { treatDeletionsAsEmpty }).trim() && !this.hasNonTextContent(paragraph);
  }
  hasNonTextContent(paragraph: Element): boolean {
    return this.getNonTextContent(paragraph).length > 0;
  }
  getNonTextContent(paragraph: Element): Element[] {
    return this.docx.getNonTextContent(paragraph);
  }

  // Runs

  getVisibleRuns(paragraphs?: Elements, filter: RunFilter = everyRun): Element[] {
    return this.docx.getVisibleRuns(paragraphs).filter(filter);
  }
  inspectVisibleRuns(paragraphs?: Elements, filter?: RunFilter): InspectedRun[] {
    return this.getVisibleRuns(paragraphs, filter).map((run) => this.docx.inspectRun(run));
  }
  getNonDeletedRunData(
    paragraph: Elements,
    { treatDeletionsAsEmpty = true, filterFn = everyRun }: { readonly treatDeletionsAsEmpty?: boolean; readonly filterFn?: RunFilter } = {},
  ): InspectedRun[] {
    return this.inspectVisibleRuns(paragraph, (run) => filterFn(run) && !(treatDeletionsAsEmpty && runIsDeleted(this.docx, run)));
  }
  getNonDeletedRuns(paragraph: Elements, filterFn?: RunFilter): Element[] {
    return this.getNonDeletedRunData(paragraph, { filterFn }).map(({ wr }) => wr);
  }
  getDeletedRunData(paragraph: Elements, filter: RunFilter = everyRun): InspectedRun[] {
    return this.inspectVisibleRuns(paragraph, (run) => filter(run) && runIsDeleted(this.docx, run));
  }
  getDeletedRuns(paragraph: Elements, filter?: RunFilter): Element[] {
    return this.getDeletedRunData(paragraph, filter).map(({ wr }) => wr);
  }
  inspectDecoratedRun(run: Element): {
    readonly claimTags: readonly OoxmlClaimTag[];
    readonly claimBody: boolean;
    readonly annotation: DocxAnnotation | null;
  } {
    const annotation = this.annotator.getAnnotationForElement(run) ?? null;
    const tags = annotation?.tagsArray ?? [];
    const claimTags = tags.filter((tag) => isOoxmlClaimTagValue(tag, { not: OoxmlClaimTags.body }));
    return { claimTags, claimBody: tags.includes(OoxmlClaimTags.body), annotation };
  }

  // Split runs so that the answer covers exactly the text; empty when it is not there

  ensureRunBoundsForText(paragraph: Element, text: string, filter?: RunFilter): Element[] {
    const start = this.getVisibleText(paragraph, filter).indexOf(text);
    return start < 0 ? [] : this.ensureRunBoundsForOffsets(paragraph, start, start + text.length, filter);
  }
  ensureRunBoundsForOffsets(paragraph: Element, start: number, end: number, filter?: RunFilter): Element[] {
    const [upToEnd] = cutRuns(this.docx, this.getVisibleRuns(paragraph, filter), end);
    return cutRuns(this.docx, upToEnd, start)[1];
  }
  ensureRunBoundsForNonDeletedOffsets(paragraph: Element, start: number, end: number): Element[] {
    return this.ensureRunBoundsForOffsets(paragraph, start, end, (run) => !runIsDeleted(this.docx, run));
  }

  annotateElement(element: Element, tag: string): DocxAnnotation {
    return this.annotator.applyTag([element], tag)!;
  }
  annotateElements(elements: readonly Element[], tag: string): DocxAnnotation | undefined {
    return elements[0] && this.annotator.annotateElements(elements[0], elements.at(-1)!, tag);
  }
  newAnnotationForElement(element: Element, tag: string): DocxAnnotation {
    return this.annotator.newAnnotationForElement(element, tag);
  }

  // HTML with the classes of HTML claims

  extractHtml({ decorateClaims: marksClaims = false }: Pick<ExtractHtmlOptions, 'decorateClaims'> = {}): string {
    return this.decorateHtml(extractHtml(this, { decorateClaims: marksClaims }));
  }
  extractClaimsHtml(): string {
    const wps = this.getContentParagraphsBySection([SectionTag.claimsSection]);
    return this.decorateHtml(extractHtml(this, { decorateClaims: false, wps }), wps);
  }
  decorateHtml(html: string, paragraphs: readonly Element[] = this.getVisibleParagraphs()): string {
    return decorateHtml(html, paragraphs, this.annotator);
  }

  /** Stores which runs count as deleted, for a document that is saved and opened again. */
  serialize(): void {
    for (const run of this.getDeletedRuns(this.getContentParagraphsBySection([SectionTag.claimsSection]))) {
      this.setBoolProperty(run, DELETED, true);
    }
  }
  deserialize(): void {
    for (const run of this.getVisibleRuns(this.getContentParagraphsBySection([SectionTag.claimsSection]))) {
      if (this.getBoolProperty(run, DELETED)) markRunDeleted(run);
    }
  }

  get stylex(): DocxStyles {
    return this.docx.stylex;
  }
  get numberx(): DocxNumbering {
    return this.docx.numberx;
  }
  getParagraphs(element?: Element): Element[] {
    return this.docx.getParagraphs(element);
  }
  getVisibleParagraphs(element?: Element): Element[] {
    return this.docx.getVisibleParagraphs(element);
  }
  getNumberText(paragraph: Element): string {
    return this.docx.getNumberText(paragraph);
  }
  getRuns(elements: Elements): Element[] {
    return this.docx.getRuns(elements);
  }
  find(selector: string): DOMArray {
    return this.docx.find(selector);
  }
}
