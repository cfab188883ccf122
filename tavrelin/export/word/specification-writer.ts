/** Writes title, sections, claims, header and footer of the open document into a new Word file, one text after the other. */
import { pause } from '../../common/in-steps.ts';
import { DOCX_MIME_TYPE } from '../../common/files/mime-types.ts';
import {
  groupClaimsByStatus,
  fieldsWithImportedClaims,
  isPlaceholderField,
  type ClaimEntry,
} from '../../document-services/prosecution/claim-groups.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { PageSection } from '../../document-services/spec/page-section.ts';
import { sectionName, type SpecField, type SpecSection } from '../../document-services/spec/spec-section.ts';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';
import { ooxmlEl } from '../../docx-library/ooxml-functions.ts';
import { parseXml } from '../../docx-library/dom/parse-xml.ts';
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import { DocxZip } from '../../docx-library/package/docx-zip.ts';
import type { Size } from '../../drawings/cells/cell-attributes.ts';
import { editorFeatureConfigs } from '../../editor/feature-sets.ts';
import { applyCollaborationMarkers } from '../apply-collaboration-markers.ts';
import { claimPrefixRuns } from '../claims-in-word.ts';
import { DocxContentBuilder, type ContentBlock, type ContentKind, type ItemRange, type WordSection } from '../content-block.ts';
import type { ResolvedDocumentStyles } from '../document-styles.ts';
import { createClaimExportEditor, createFieldExportEditor, createTitleExportEditor } from '../export-editors.ts';
import type { AnnotationOptions, DocxSerializeOptions, DocxSerializeResult } from '../serialize-docx.ts';
import { buildWordDocument, makeWordParagraph, type BannerContent } from '../word-document.ts';
import { WordLinks } from '../word-package.ts';
import { TextWriter, type TextOptions } from './text-writer.ts';
import type { WordExport } from './word-export.ts';

const TWIPS_PER_PIXEL = 15;
const INCOMPLETE = 'Some content failed to export. Please review the document for "MISSING\u00a0CONTENT:" placeholders.';

export class SpecificationWriter {
  private readonly services: ServicesManager;
  private readonly options: DocxSerializeOptions;
  private readonly annotations: AnnotationOptions;
  private readonly styles: ResolvedDocumentStyles;
  private readonly missing = new Map<string, Set<ContentKind>>();
  /** Names the section that is being written. */
  private place = 'Title';
  private readonly links = new WordLinks();
  private readonly export: WordExport;
  /** In twips, upright. */
  private readonly page: Size;

  constructor(services: ServicesManager, options: DocxSerializeOptions, styles: ResolvedDocumentStyles) {
    const { caseData, labelsManager } = services;
    this.services = services;
    this.options = options;
    this.annotations = options.annotationOptions ?? {};
    this.styles = styles;
    const { width, height } = caseData.pagePixelDimensions;
    this.page = { width: width * TWIPS_PER_PIXEL, height: height * TWIPS_PER_PIXEL };
    const { chemDataLinking, getChemDrawEditor, styleOverride, hooks = {} } = options;
    this.export = {
      ...{ chemDataLinking, getChemDrawEditor, styleOverride, hooks, styles, links: this.links },
      errors: { add: (kind) => this.missing.set(this.place, (this.missing.get(this.place) ?? new Set()).add(kind)) },
      paragraphNumbering: caseData.enableParagraphNumbering,
      labelMap: new Map(labelsManager.labels.map(({ tagValue, number }) => [tagValue, number])),
    };
  }

  async write(): Promise<DocxSerializeResult> {
    const { services, links, missing, options, page, styles } = this;
    const { caseData, spec } = services;
    const content = new DocxContentBuilder();
    if (!options.excludeTitle) for (const block of await this.writeTitle()) content.add(block, false);
    const sectionIndex = await this.writeSections(content);
    if (options.exportTitlePage) content.titleSection = await this.writeTitlePage();
    const { firstPageBannerSections: firstPage } = spec;
    const assembly = {
      ...(options.customHeaderFooters
        ? { header: await this.writeBanner(spec.headerSection), footer: await this.writeBanner(spec.footerSection) }
        : { header: [`Docket No. ${caseData.docketNumber}`], footer: [] }),
      ...(firstPage && {
        firstPageBanners: {
          header: await this.writeBanner(firstPage.header),
          footer: await this.writeBanner(firstPage.footer),
        },
      }),
      ...(content.titleSection && { titleSection: content.titleSection }),
      pageSize: page,
      sections: content.sections.length ? content.sections : [{ isLandscape: false, columns: 1, children: [] }],
      trackRevisions: this.annotations.suggestionsMode === 'suggestions',
      lineNumbering: caseData.enableLineNumbering,
    };
    const zip = buildWordDocument(assembly, styles, links);
    await pause();
    const docxZip = await DocxZip.loadFromZip(zip);
    const banners = await readFirstPageBanners(docxZip);
    await applyCollaborationMarkers(
      docxZip.docx,
      services,
      banners.map(({ part }) => part.documentElement),
    );
    for (const { path, part } of banners) docxZip.file(path, new XMLSerializer().serializeToString(part));
    await pause();
    docxZip.docx.stylex.fixFontSupport();
    docxZip.updateZip();
    const errors = new Set([...missing.values()].flatMap((kinds) => [...kinds]));
    const warning = missing.size ? `${INCOMPLETE} They stand in: ${this.missingPlaces}.` : undefined;
    return { blob: new Blob([await docxZip.generateAsync()], { type: DOCX_MIME_TYPE }), sectionIndex, errors, warning };
  }

  private get missingPlaces(): string {
    return Array.from(this.missing, ([place, kinds]) => `${place} (${[...kinds].join(', ')})`).join('; ');
  }

  private async writeTitle(): Promise<ContentBlock[]> {
    const title = createTitleExportEditor(this.services, this.annotations);
    const blocks = await new TextWriter(title, this.unnumbered, { docDimensions: this.page, style: WordStyleIds.title }).write();
    return blocks.filter(({ isEmpty }) => !isEmpty);
  }

  /** Its empty lines stay: they place the text on the page. */
  private async writeTitlePage(): Promise<WordSection> {
    const { titleSection } = this.services.spec;
    this.place = sectionName(titleSection);
    const children: Element[] = [];
    for (const field of titleSection.fields) {
      const text = createFieldExportEditor(field, this.annotations);
      const blocks = await new TextWriter(text, this.unnumbered, { docDimensions: this.page }).write();
      children.push(...blocks.flatMap((block) => block.children));
    }
    return { isLandscape: !!titleSection.options.isLandscape, columns: 1, children };
  }

  /** For the title, and for the page that stands before the application. */
  private get unnumbered(): WordExport {
    return { ...this.export, paragraphNumbering: false, labelMap: new Map() };
  }

  private async writeSections(content: DocxContentBuilder): Promise<Map<SpecSection, ItemRange>> {
    const index = new Map<SpecSection, ItemRange>();
    const { width, height } = this.page;
    for (const { sections, isLandscape } of PageSection.fromSections(
      this.options.sectionsToSerialize ?? this.services.spec.dynamicSections,
    )) {
      const page = isLandscape ? { width: height, height: width } : this.page;
      for (const section of sections) {
        const blocks = section.proxyType === 'claims' ? await this.writeClaims(section, page) : await this.writeFields(section, page);
        if (!section.proxyType && section.featureConfigName === 'signature') keepOnOnePage(blocks);
        const ranges = (section.options.pageBreakBefore ? onNewPage(blocks) : blocks).map((block) => content.add(block, isLandscape));
        const { itemCount } = content;
        index.set(section, { start: ranges[0]?.start ?? itemCount, end: ranges.at(-1)?.end ?? itemCount });
      }
    }
    return index;
  }

  private async writeFields(
    section: Pick<SpecSection, 'fields' | 'title'>,
    docDimensions: Size,
    annotations = this.annotations,
  ): Promise<ContentBlock[]> {
    this.place = sectionName(section);
    const blocks: ContentBlock[] = [];
    for (const field of section.fields) blocks.push(...(await this.writeField(field, { docDimensions }, annotations)));
    return blocks.filter(({ isEmpty }) => !isEmpty);
  }

  /** Word knows no comments there. */
  private async writeBanner(section: Pick<SpecSection, 'fields' | 'title'>): Promise<BannerContent> {
    const blocks = await this.writeFields(section, this.page, { ...this.annotations, includeComments: false });
    return blocks.flatMap(({ children }) => children);
  }

  private async writeField(field: SpecField, options: TextOptions, annotations = this.annotations): Promise<ContentBlock[]> {
    const { prependToField, appendToField } = this.options;
    const blocks = await new TextWriter(createFieldExportEditor(field, annotations), this.export, options).write();
    return blocks.flatMap((block) =>
      block.isEmpty ? block : [...(prependToField?.(field) ?? []), block, ...(appendToField?.(field) ?? [])],
    );
  }

  /** Canceled claims share a line without their texts; those that were deleted since the import are shown only in markup. */
  private async writeClaims(section: SpecSection, docDimensions: Size): Promise<ContentBlock[]> {
    this.place = sectionName(section);
    const { epProsecution } = this.services;
    const { getRunStyleForClaim, prependToField, appendToField } = this.options;
    const isMarkup = this.annotations.suggestionsMode === 'markup';
    const entries = fieldsWithImportedClaims(
      section as Parameters<typeof fieldsWithImportedClaims>[0],
      epProsecution.importedClaimList ?? [],
    );
    const blocks: ContentBlock[] = [];
    for (const { status, fields } of groupClaimsByStatus(entries)) {
      const [first] = fields as readonly [ClaimEntry];
      const runStyleOverride = isPlaceholderField(first) ? 'strike' : getRunStyleForClaim?.(first.claim);
      const claimsPrepend = claimPrefixRuns(fields, isMarkup, runStyleOverride);
      const options = { docDimensions, claimsPrepend, runStyleOverride };
      if (isPlaceholderField(first)) {
        if (!isMarkup) continue;
        const editor = await this.services.editorsManager.shareOffscreenEditor(editorFeatureConfigs.claim);
        blocks.push(...(await new TextWriter(createClaimExportEditor(first, editor), this.export, options).write()));
      } else if (status === 'canceled' || status === 'not_entered') {
        const line = { isEmpty: false, columns: 1, children: [makeWordParagraph(WordStyleIds.claimLevel0, ...claimsPrepend)] };
        blocks.push(...(prependToField?.(first) ?? []), line, ...(appendToField?.(first) ?? []));
      } else {
        // in a claim that is new as a whole, nothing was deleted
        const annotations = runStyleOverride === 'underline' ? { ...this.annotations, suggestionsMode: undefined } : this.annotations;
        blocks.push(...(await this.writeField(first, options, annotations)));
      }
    }
    return blocks.some(({ isEmpty }) => !isEmpty) ? blocks : [];
  }
}

/** The document of a Word file has only those of the other pages. */
const readFirstPageBanners = (docxZip: DocxZip): Promise<{ readonly path: string; readonly part: Document }[]> =>
  Promise.all(
    ['header', 'footer'].flatMap((kind) => {
      const entry = docxZip.file(`word/${kind}2.xml`);
      return entry ? entry.text().then((xml) => ({ path: entry.path, part: parseXml(xml) })) : [];
    }),
  );

function keepOnOnePage(blocks: readonly ContentBlock[]): void {
  const paragraphs = blocks.flatMap(({ children }) => children).filter(({ localName }) => localName === 'p');
  for (const paragraph of paragraphs.slice(0, -1)) insertInOrder(paragraph.firstElementChild!, ooxmlEl('keepNext'));
}

/** In front of a table stands an empty paragraph, since only paragraphs begin a page. */
function onNewPage(blocks: readonly ContentBlock[]): readonly ContentBlock[] {
  const [first, ...others] = blocks;
  if (!first) return blocks;
  const [begin] = first.children;
  const isParagraph = begin?.localName === 'p';
  const paragraph = isParagraph ? begin : makeWordParagraph(WordStyleIds.normal);
  insertInOrder(paragraph.firstElementChild!, ooxmlEl('pageBreakBefore'));
  return isParagraph ? blocks : [{ ...first, children: [paragraph, ...first.children] }, ...others];
}
