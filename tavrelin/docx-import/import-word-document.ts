/** A Word document becomes a new application: title, sections, figures with their descriptions, claims, terms, parts, comments and changes. */
import { SectionTag } from '../claim-language/section-tag.ts';
import { textParagraph } from '../common/text/html-text.ts';
import { pause } from '../common/in-steps.ts';
import { replaceTextRange } from '../common/text/text-offsets.ts';
import type { ParagraphMap } from '../document-services/base/text-places.ts';
import { doneSpecMigrations } from '../document-services/spec/section-migrations.ts';
import { entryPaths } from '../document-services/storage/entry-paths.ts';
import type { Docx } from '../docx-library/docx.ts';
import { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import type { DocxZip } from '../docx-library/package/docx-zip.ts';
import { isComment, type WordAnnotation } from '../docx-library/word-html.ts';
import { analyseParagraph, type AnalysedParagraph } from './analyse-paragraphs.ts';
import type { PlacedAnnotation } from './docx-annotation-importer.ts';
import { DocxImportWriter, type HeadingStyle } from './docx-import-writer.ts';
import { parseFigureLabel } from './word/figure-labels.ts';
import { findDescribedFigure, findIntroductions, listFigureLabels } from './figure-references.ts';
import { addDefinedTerms } from './import-definitions.ts';
import { makeLists } from './word/import-lists.ts';
import { joinChanges } from './join-changes.ts';
import { importParts } from './import-parts.ts';
import { importWordClaims } from './import-word-claims.ts';
import { makeSectionTemplates, untitledSection } from './imported-sections.ts';
import type { MissingContentHandler } from './missing-content.ts';
import { QvZipFlex } from './qv-zip-flex.ts';
import { listParagraphs } from './word/side-paragraphs.ts';
import { describeResult, moveConclusion, removeEmptySections, widenEmptyComments } from './tidy-import.ts';
import type { QvZipFigure } from './zip-drawings.ts';

/** What the zip model's part of the import takes. */
export interface ZipImportOptions {
  /** Tracked changes become suggestions; otherwise they are accepted. */
  readonly trackChanges?: boolean;
  /** Keeps the mark that our exports put before author names. */
  readonly preserveExportAuthors?: boolean;
  readonly missingContentHandlers?: readonly MissingContentHandler[];
  readonly needsFigure?: boolean | undefined;
  /** Hears how much of the text has been read, from 0 to 1. */
  readonly onProgress?: ((share: number) => void) | undefined;
}

export interface DocxImportResult {
  readonly qvZip: QvZipFlex;
  /** By key of the figure's label. */
  readonly labelToDrawing: ReadonlyMap<string, QvZipFigure>;
  readonly annotations: readonly PlacedAnnotation[];
  readonly decoratedDocx: DecoratedDocx;
  readonly paragraphMap: ParagraphMap;
  /** What the user should know of the result, a sentence each. */
  readonly notices: readonly string[];
}

export async function fromDocxZip({ docx }: Pick<DocxZip, 'docx'>, options: ZipImportOptions = {}): Promise<DocxImportResult> {
  const { trackChanges = false } = options;
  if (!trackChanges) docx.acceptAllChanges(docx.body);
  const zip = await QvZipFlex.new();
  Object.assign(await zip.readJson<object>(entryPaths.caseData), { isPageSizeA4: isPageSizeA4(docx) });
  Object.assign(await zip.getSpecIndex(), { migrations: doneSpecMigrations });
  const result = await importDocument(zip, await DecoratedDocx.make(docx, { keepDeletedClaims: true }), { ...options, trackChanges });
  await zip.updateZipObj();
  return result;
}

/** Twips; American paper is wider. */
const LETTER_WIDTH = 12_240;

function isPageSizeA4({ body }: Docx): boolean {
  const size = body.querySelector('*|sectPr')?.querySelector('*|pgSz');
  return parseInt(size?.getAttribute('w:w') ?? '', 10) < LETTER_WIDTH;
}

async function importDocument(
  zip: QvZipFlex,
  document: DecoratedDocx,
  { trackChanges = true, preserveExportAuthors, needsFigure = true, missingContentHandlers: handlers = [], onProgress }: ZipImportOptions,
): Promise<DocxImportResult> {
  const options = { trackChanges, handlers };
  const writer = await DocxImportWriter.new(zip, document.docx, { preserveExportAuthors });
  await pause();
  const listed = listParagraphs(document); // turns the notes of claims into comments
  const claims = await importWordClaims(zip, document, writer.annotator, handlers, [], { trackChanges });
  const others = listed.filter(({ owner }) => !claims.claimParagraphs.has(owner));
  const lastClaim = listed.findLastIndex(({ owner }) => claims.claimParagraphs.has(owner));
  const behindClaims = new Set(lastClaim < 0 ? [] : listed.slice(lastClaim + 1).map(({ wp }) => wp));
  const paragraphs: AnalysedParagraph[] = [];
  for (const [index, each] of others.entries()) {
    paragraphs.push(await analyseParagraph(document, each, index, zip, options));
    onProgress?.((index + 1) / others.length);
  }

  const firstOfSection = paragraphs.findIndex(({ isContent, isSectionHeading }) => isContent || isSectionHeading);
  const front = paragraphs.slice(0, Math.max(0, firstOfSection));
  const sectioned = paragraphs.slice(front.length);
  if (front.some(({ p }) => hasContent(p))) {
    await writer.setSection({ ...untitledSection, title: 'Front Matter' });
    for (const paragraph of front) await writeParagraph(writer, paragraph);
  }

  await pause();
  const hasFigures = needsFigure || sectioned.some(({ figRefs, refSigns }) => figRefs.length || refSigns.length);
  const labelToDrawing = await writer.figuresManager.requestFigures(hasFigures ? listFigureLabels(sectioned) : []);
  importParts(await zip.loadParts(), sectioned, labelToDrawing.keys(), writer.figuresManager.getRoots().length);
  writer.reset();
  const conclusion = await new SpecificationImport(writer, sectioned, labelToDrawing, behindClaims).write();
  await zip.ensureProxySections(undefined, writer.qvSectionTags);
  if (conclusion) await moveConclusion(writer, conclusion);
  await removeEmptySections(zip);
  writer.annotator.finishThreads();
  await widenEmptyComments(writer);
  await joinChanges(writer.annotator);
  const paragraphMap = [...(await writer.locate()), ...claims.paragraphMap];
  const documents = await Promise.all((await zip.getDocumentMap()).map(({ path }) => zip.loadHtml(path)));
  for (const { body } of documents) makeLists(body);
  const { annotations, skipped } = writer.annotator;
  const notices = describeResult(documents, { hasSideTexts: listed.some(({ wp, owner }) => wp !== owner), skipped: skipped.length });
  return { qvZip: zip, labelToDrawing, annotations, decoratedDocx: document, paragraphMap, notices };
}

const hasContent = (p: Element): boolean => !!p.textContent.trim() || !!p.querySelector('img, math');

const writeParagraph = (writer: DocxImportWriter, { p, annotations, tableParagraph, paragraphId }: AnalysedParagraph): Promise<void> =>
  tableParagraph ? writer.addToTable(p, annotations, tableParagraph, paragraphId) : writer.append(p, annotations, paragraphId);

/** Walks the paragraphs from the title to the abstract. */
class SpecificationImport {
  private readonly writer: DocxImportWriter;
  private readonly paragraphs: readonly AnalysedParagraph[];
  private readonly figures: ReadonlyMap<string, QvZipFigure>;
  private readonly introductions: ReadonlyMap<AnalysedParagraph, string>;
  private readonly templates = makeSectionTemplates();
  /** After it no paragraph mentions a figure. */
  private readonly lastFigurePlace: number;
  private hasTitle = false;
  /** Comments of the title, which has none in the application: they go to the next paragraph. */
  private readonly waiting: WordAnnotation[] = [];
  /** The last paragraph of the detailed description, once figures have been mentioned there. */
  private conclusion: Element | undefined;

  /** Paragraphs of the claims' section that follow the last claim. */
  private readonly behindClaims: ReadonlySet<Element>;
  private isBehindClaims = false;

  constructor(
    writer: DocxImportWriter,
    paragraphs: readonly AnalysedParagraph[],
    figures: ReadonlyMap<string, QvZipFigure>,
    behindClaims: ReadonlySet<Element>,
  ) {
    this.behindClaims = behindClaims;
    this.writer = writer;
    this.paragraphs = paragraphs;
    this.figures = figures;
    this.introductions = findIntroductions(paragraphs.filter(({ section }) => section === SectionTag.detailedDescriptionSection));
    this.lastFigurePlace = paragraphs.findLastIndex(({ figRefs }) => figRefs.length > 0);
  }

  async write(): Promise<Element | undefined> {
    for (const [place, paragraph] of this.paragraphs.entries()) {
      await pause();
      if (paragraph.section === SectionTag.titleSection && (await this.writeTitle(paragraph))) continue;
      if (
        !this.isBehindClaims &&
        this.behindClaims.has(paragraph.wp) &&
        paragraph.section === SectionTag.claimsSection &&
        hasContent(paragraph.p)
      ) {
        this.isBehindClaims = true;
        await this.writer.setSection({ ...untitledSection, title: paragraph.text.trim().slice(0, 60) });
      }
      await this.chooseFigure(paragraph);
      const waiting = this.waiting.splice(0);
      const { isSectionHeading, kelvoHeadingLevel, text } = paragraph;
      const annotations = [...paragraph.annotations, ...waiting];
      if (isSectionHeading) await this.writeHeading({ ...paragraph, annotations }, place);
      else if (kelvoHeadingLevel && !paragraph.tableParagraph) {
        await this.writer.addHeading(kelvoHeadingLevel, text, annotations, paragraph.paragraphId);
      } else {
        this.tagFigures(paragraph);
        const canBeMarked = annotations.every(({ type }) => type === 'comment');
        if (!paragraph.tableParagraph) await addDefinedTerms(this.writer.qvZip, paragraph.p, canBeMarked);
        await writeParagraph(this.writer, { ...paragraph, annotations });
      }
    }
    return this.conclusion;
  }

  /** Whether the paragraph needs no further place. */
  private async writeTitle({ isContent, text, p, annotations }: AnalysedParagraph): Promise<boolean> {
    if (isContent && (this.hasTitle || !text.trim() || p.querySelector('img, math'))) return !hasContent(p);
    if (isContent) {
      await this.writer.qvZip.setTitle(
        textParagraph(
          text
            .trim()
            .replace(/[ \t\n]+/g, ' ')
            .replace(/^title(?: of (?:the )?invention)?: ?/i, ''),
        ),
      );
      this.hasTitle = true;
      await this.placeTitleChanges(annotations);
    }
    for (const annotation of annotations.filter(isComment))
      this.waiting.push({ ...annotation, locator: { ...annotation.locator, offset: 0, text: '', locatorText: '' } });
    return true;
  }

  private async placeTitleChanges(annotations: readonly WordAnnotation[]): Promise<void> {
    const { qvZip, annotator } = this.writer;
    const { body } = await qvZip.loadHtml(entryPaths.title);
    const place = { path: entryPaths.title, index: 0, block: body.firstElementChild! };
    for (const annotation of annotations)
      if (!isComment(annotation)) await annotator.place(annotation, annotator.prepOoxAnnotation(annotation, place));
  }

  private async chooseFigure(paragraph: AnalysedParagraph): Promise<void> {
    const { section, refSigns, p, figRefs } = paragraph;
    if (section === SectionTag.briefDescriptionSection) {
      const signs = refSigns.map(({ sign }) => sign);
      const key = findDescribedFigure(paragraph, signs, this.writer.currentBriefFig, this.figures);
      const figure = key === undefined ? undefined : this.figures.get(key);
      if (figure) await this.writer.setFigBrief(figure);
    }
    if (section !== SectionTag.detailedDescriptionSection) return;
    const key = this.introductions.get(paragraph);
    const figure = key === undefined ? undefined : (this.figures.get(key) ?? this.figures.get(key.replace(/A$/, '')));
    if (figure) await this.writer.setFig(figure);
    if (this.conclusion || figRefs.length) this.conclusion = p;
  }

  private async writeHeading({ wp, p, text, section, annotations, paragraphId }: AnalysedParagraph, place: number): Promise<void> {
    const style = headingStyleOf(this.writer, wp, text);
    const isInFigure = this.writer.currentDetailedFig !== undefined;
    if (!isInFigure || section !== SectionTag.unknownSection || place >= this.lastFigurePlace) {
      if (isInFigure && section === SectionTag.unknownSection) this.conclusion = undefined;
      await this.writer.setSection(this.templates[section] ?? { ...untitledSection, title: text.trim() }, section);
    }
    await this.writer.addHeading(style, text, annotations, paragraphId);
    const objects = [...p.querySelectorAll('img')];
    if (!objects.length) return;
    p.replaceChildren(...objects); // headings hold text only
    await this.writer.append(p, [], paragraphId);
  }

  /** "FIGS. 1 and 2" becomes tags that follow their figures. */
  private tagFigures({ p, figRefs }: AnalysedParagraph): void {
    for (const { index, figs } of figRefs.toReversed()) {
      for (const { offset, match } of figs.toReversed()) {
        const pieces = parseFigureLabel(match).map(({ key }) => this.figures.get(key)?.makeTag().element ?? document.createTextNode(key));
        const [first, end] = pieces;
        replaceTextRange(p, index + offset, match.length, ...(end ? [first!, document.createTextNode(' to '), end] : [first!]));
      }
      replaceTextRange(p, index, figs[0]!.offset);
    }
  }
}

function headingStyleOf({ docx }: DocxImportWriter, wp: Element, text: string): HeadingStyle {
  const { justification, allCaps, bold, italic, underlined } = docx.stylex.computeParagraphStyle(wp);
  return {
    isCentered: justification === 'center',
    allCaps: !!allCaps || !/\p{Ll}/u.test(text),
    bold: !!bold,
    italic: !!italic,
    underline: !!underlined,
  };
}
