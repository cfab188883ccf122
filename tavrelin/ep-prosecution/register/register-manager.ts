/** Everything about a European application that the register and the recognition services can tell, fetched once. */
import type {
  AnalyzerDefinition,
  ContentUnderstandingResult,
  UnderstoodContent,
} from '../../../lib/service-interfaces/content-understanding.ts';
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import type { LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import { defaultAnalyzer } from './analyzers.ts';
import { claimsToHtml, descriptionToHtml } from './application-html.ts';
import { contentHash, SharedRequests } from './content-hash.ts';
import { letterToHtml } from './letter-html.ts';
import {
  createCachePdfUrl,
  documentPath,
  isOfType,
  numberTwins,
  registerDocumentTypes as types,
  withoutQuery,
} from './register-documents.ts';
import { hasErrorCode, MemoryStore, type EPRegisterFetchSide, type EPRegisterStore, type SearchablePdf } from './register-store.ts';
import { fixOcrErrors, readRunningText } from './running-text.ts';
import {
  extractionSchemas,
  type BibliographicTableData,
  type ExaminingDivisionData,
  type IssueAnalysisData,
  type SearchOpinionData,
} from './understood-data.ts';

export interface InsertedDocument extends Omit<EPRegisterDocument, 'pdfUrl'> {
  readonly pdfBuffer: Uint8Array;
  readonly applicationNumber: string;
}

/** All windows of a page's documents ask together. */
const pendingRequests = {
  pdf: new SharedRequests<Uint8Array>(),
  docList: new SharedRequests<readonly EPRegisterDocument[]>(),
  biblioTableMd: new SharedRequests<string>(),
  searchablePdf: new SharedRequests<SearchablePdf>(),
  contentUnderstandingData: new SharedRequests<ContentUnderstandingResult>(),
};

/** A change of any word of the schema gives another id, so that the service reads the document again. */
export const analyzerId = (schema?: AnalyzerDefinition): string =>
  schema ? `custom.analyzer.${contentHash(JSON.stringify(schema))}.2025.11.01` : 'prebuilt-layout';

const toJson = (value: unknown): string => JSON.stringify(value, null, 2);

export class EPRegisterManager {
  private readonly fetchSide: EPRegisterFetchSide;
  private readonly store: EPRegisterStore;
  private readonly logger: NonNullable<EPRegisterStore['logger']>;

  constructor(fetchSide: EPRegisterFetchSide, store: EPRegisterStore = new MemoryStore()) {
    this.fetchSide = fetchSide;
    this.store = store;
    this.logger = store.logger ?? console;
  }

  async getDocList(applicationNumber: string, { forceDoclist = false } = {}): Promise<readonly EPRegisterDocument[]> {
    const path = `${applicationNumber}/doc-list.json`;
    if (forceDoclist || !(await this.store.exists(path))) {
      const list = await pendingRequests.docList.get(applicationNumber, () => this.fetchSide.docList(applicationNumber));
      await this.store.writeFile(path, toJson(list));
    }
    const documents = await this.readJson<unknown>(path);
    if (Array.isArray(documents)) return numberTwins(documents as EPRegisterDocument[]);
    this.logger.error(`Invalid document list for ${applicationNumber}`);
    return [];
  }

  async getPdf(document: EPRegisterDocument, { forcePdf = false } = {}): Promise<Uint8Array> {
    const path = documentPath(document, { subDir: 'source-docs', suffix: '.pdf' });
    if (forcePdf || !(await this.store.exists(path))) {
      const { docType, pdfUrl } = document;
      if (pdfUrl.startsWith('cache:')) throw new Error(`No cached PDF found for ${docType} (${pdfUrl}). Call insertDoc() first.`);
      this.logger.debug(`Fetching ${path.split('/').at(-1)}`);
      await this.store.writeFile(path, await pendingRequests.pdf.get(pdfUrl, () => this.fetchSide.pdf(pdfUrl)));
    }
    return this.readBytes(path);
  }

  /** An uploaded document takes part like one of the register. */
  async insertDoc({ pdfBuffer, applicationNumber, date, docType, procedure, pageCount }: InsertedDocument): Promise<EPRegisterDocument> {
    if (!applicationNumber.trim()) throw new Error('insertDoc requires a non-empty applicationNumber.');
    const pdfUrl = createCachePdfUrl({ date, docType, applicationNumber });
    const document = { date, docType, procedure, pageCount, pdfUrl };
    await this.store.writeFile(documentPath(document, { subDir: 'source-docs', suffix: '.pdf' }), pdfBuffer);
    return document;
  }

  async getSearchablePdf(document: EPRegisterDocument): Promise<Uint8Array> {
    return this.readBytes((await this.recognizeText(document)).pdf);
  }

  async getDocIntelligenceData(document: EPRegisterDocument): Promise<LayoutResult> {
    return this.readJson((await this.recognizeText(document)).layout);
  }

  private async recognizeText(document: EPRegisterDocument): Promise<{ readonly pdf: string; readonly layout: string }> {
    const pdf = documentPath(document, { suffix: '-ocr.pdf' });
    const layout = documentPath(document, { suffix: '-doc-intelligence.json' });
    if (!((await this.store.exists(pdf)) && (await this.store.exists(layout)))) {
      const source = await this.getPdf(document);
      const found = await pendingRequests.searchablePdf.get(source, () => this.fetchSide.searchablePdf(source));
      await this.store.writeFile(pdf, found.pdf);
      await this.store.writeFile(layout, toJson(found.analyzeResult));
    }
    return { pdf, layout };
  }

  /** Without what stands in the first and last inch of a page. */
  async getBodyText(document: EPRegisterDocument): Promise<string> {
    const path = documentPath(document, { suffix: '.txt' });
    if (await this.store.exists(path)) return this.store.readFile(path, 'utf-8');
    const layout = (await this.getDocIntelligenceData(document)) as LayoutResult | null;
    if (!layout) throw new Error(`No content found in document intelligence data for ${withoutQuery(document.pdfUrl)}`);
    const paragraphs = (layout.paragraphs ?? []).filter(({ content, boundingRegions }) => {
      const [region, ...others] = boundingRegions;
      if (!content || !region || others.length) return !!content;
      const height = layout.pages.find(({ pageNumber }) => pageNumber === region.pageNumber)?.height ?? Infinity;
      const places = region.polygon.filter((_, index) => index % 2);
      return Math.max(...places) >= 1 && Math.min(...places) <= height - 1;
    });
    return this.write(path, paragraphs.map(({ content }) => fixOcrErrors(content)).join('\n\n'));
  }

  fixOcrErrors(text: string): string {
    return fixOcrErrors(text);
  }

  async getBiblioTableMd(applicationNumber: string): Promise<string> {
    const path = `${applicationNumber}/biblio-table.md`;
    if (!(await this.store.exists(path)))
      await this.store.writeFile(
        path,
        await pendingRequests.biblioTableMd.get(applicationNumber, () => this.fetchSide.biblioTableMd(applicationNumber)),
      );
    const table = await this.store.readFile(path, 'utf-8');
    if (!table) this.logger.error(`No bibliographic table for ${applicationNumber}`);
    return table;
  }

  async getPdfContentUnderstandingData(document: EPRegisterDocument, schema: AnalyzerDefinition): Promise<ContentUnderstandingResult> {
    return this.understand(await this.getPdf(document), schema, 'application/pdf');
  }

  understandTextContent(text: string, schema: AnalyzerDefinition, mimeType = 'text/plain'): Promise<ContentUnderstandingResult> {
    return this.understand(new TextEncoder().encode(text), schema, mimeType);
  }

  /** Kept by content: an upload is read once, although its number and date are known only then, and another PDF of the day is another one. */
  private async understand(buffer: Uint8Array, schema: AnalyzerDefinition, mimeType: string): Promise<ContentUnderstandingResult> {
    const path = `content-understanding-${analyzerId(schema)}-${contentHash(buffer)}.json`;
    try {
      return await this.readJson(path);
    } catch (error) {
      if (!hasErrorCode(error, 'ENOENT')) throw new Error(`Failed to read content understanding data: ${String(error)}`, { cause: error });
    }
    this.logger.debug(`Fetching ${path.split('/').at(-1)}`);
    const result = await pendingRequests.contentUnderstandingData.get({ buffer, analyzerId: analyzerId(schema) }, () =>
      this.fetchSide.contentUnderstandingData(buffer, mimeType, schema),
    );
    await this.store.writeFile(path, toJson(result));
    return result;
  }

  /** Which parts the service tells apart in a document, such as page headers. */
  async getRoles(document: EPRegisterDocument): Promise<string[]> {
    const { paragraphs = [] } = await this.getContent(document);
    return [...new Set(paragraphs.flatMap(({ role }) => role ?? []))];
  }

  private async getContent(document: EPRegisterDocument): Promise<UnderstoodContent> {
    const known = extractionSchemas as Readonly<Record<string, { readonly analyzer: AnalyzerDefinition } | undefined>>;
    const analyzer = known[document.docType]?.analyzer ?? defaultAnalyzer;
    return contentOf(await this.getPdfContentUnderstandingData(document, analyzer), document);
  }

  async getRejectionExtractor(document: EPRegisterDocument): Promise<SearchOpinionData> {
    const { searchOpinion, annex, pctReport, unknown } = types;
    if (!isOfType(document, searchOpinion, annex, pctReport, unknown)) throw new Error(`Unexpected value: ${document.docType}`);
    const { analyzer, extractor } = extractionSchemas[isOfType(document, pctReport) ? pctReport : searchOpinion];
    const result = await this.getPdfContentUnderstandingData(document, analyzer);
    contentOf(result, document);
    return new extractor(result);
  }

  /** An objection without an analysis is still one. */
  async analyzeIssue(statement: string, discussion: string): Promise<IssueAnalysisData | null> {
    try {
      const { analyzer, extractor } = extractionSchemas['EU Issue'];
      return new extractor(await this.understandTextContent(`${statement}\n${discussion}`, analyzer));
    } catch (error) {
      this.logger.error(`Error analyzing issue statement: ${String(error)}`);
      return null;
    }
  }

  async getBiblioData(applicationNumber: string): Promise<BibliographicTableData> {
    const { analyzer, extractor } = extractionSchemas['EU bibliographic table'];
    return new extractor(await this.understandTextContent(await this.getBiblioTableMd(applicationNumber), analyzer, 'text/markdown'));
  }

  findReferenceNumber(applicationNumber: string): Promise<string | null> {
    return this.findInLetters(
      applicationNumber,
      [types.examiningDivision, types.searchReportTransmittal],
      (letter) => letter.referenceNumber,
    );
  }

  findExaminerName(applicationNumber: string): Promise<string | null> {
    return this.findInLetters(
      applicationNumber,
      [types.examiningDivision],
      (letter) => (letter as ExaminingDivisionData).examinerLastNameFirst,
    );
  }

  /** What an uploaded office action says on its first page. */
  async getCoveringLetter(document: EPRegisterDocument): Promise<ExaminingDivisionData> {
    const { analyzer, extractor } = extractionSchemas[types.examiningDivision];
    return new extractor(await this.getPdfContentUnderstandingData(document, analyzer));
  }

  /** One after the other: each letter costs a model's reading, and the newest mostly has it. */
  private async findInLetters(
    applicationNumber: string,
    letterTypes: readonly (typeof types.examiningDivision | typeof types.searchReportTransmittal)[],
    read: (letter: Pick<ExaminingDivisionData, 'referenceNumber'>) => string,
  ): Promise<string | null> {
    for (const document of await this.getDocList(applicationNumber)) {
      const type = letterTypes.find((letterType) => isOfType(document, letterType));
      if (!type) continue;
      const { analyzer, extractor } = extractionSchemas[type];
      const found = read(new extractor(await this.getPdfContentUnderstandingData(document, analyzer)));
      if (found) return found;
    }
    return null;
  }

  /** The running text, without margins, line numbers and page headers. */
  async getMarkdown(document: EPRegisterDocument): Promise<string> {
    const { text, skipped } = readRunningText(await this.getContent(document));
    if (skipped.length) await this.store.writeFile(documentPath(document, { suffix: '-skipped-words.json' }), toJson(skipped));
    return this.write(documentPath(document, { suffix: '.md' }), text);
  }

  async getOaHtml(document: EPRegisterDocument, markdown?: string): Promise<string> {
    const text = markdown ?? (await this.getMarkdown(document));
    const opinion = await this.getRejectionExtractor(document);
    const analyses = await Promise.all(
      opinion.issuesRaised.map(({ issueStatementSentence, detailedDiscussion }) =>
        this.analyzeIssue(issueStatementSentence, detailedDiscussion),
      ),
    );
    return this.writeHtml(document, letterToHtml(text, opinion, analyses));
  }

  async getDescriptionHtml(document: EPRegisterDocument, markdown?: string): Promise<string> {
    return this.writeHtml(document, descriptionToHtml(markdown ?? (await this.getMarkdown(document))));
  }

  /** Marks the reference signs of the description. */
  async getClaimsHtml(
    document: EPRegisterDocument,
    { claimsMd, descriptionDoc }: { readonly claimsMd?: string; readonly descriptionDoc?: Document } = {},
  ): Promise<string> {
    const text = claimsMd ?? (await this.getMarkdown(document));
    return this.writeHtml(document, claimsToHtml(text, descriptionDoc, isOfType(document, types.publishedApplication)));
  }

  private writeHtml(document: EPRegisterDocument, html: string): Promise<string> {
    return this.write(documentPath(document, { suffix: '.html' }), html);
  }

  private async write(path: string, text: string): Promise<string> {
    await this.store.writeFile(path, text);
    return this.store.readFile(path, 'utf-8');
  }

  private async readBytes(path: string): Promise<Uint8Array> {
    return (await this.store.readFile(path)) as Uint8Array;
  }

  private async readJson<Value>(path: string): Promise<Value> {
    const text = await this.store.readFile(path, 'utf-8');
    try {
      return JSON.parse(text) as Value;
    } catch (error) {
      throw new Error(`Failed to parse JSON from ${path}: ${String(error)}`, { cause: error });
    }
  }
}

/** The service may answer without having read anything. */
function contentOf(result: ContentUnderstandingResult | null, { pdfUrl }: EPRegisterDocument): UnderstoodContent {
  const content = result?.result?.contents?.[0];
  if (!content) throw new Error(`No content found in content understanding data for ${withoutQuery(pdfUrl)}`);
  return content;
}
