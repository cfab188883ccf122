/** Turns a package that is complete into a finished one: the response's sections, and all files that go with it. */
import { getOwner } from '@ember/owner';
import { service } from '@ember/service';
import { setOwner } from '@ember/owner';
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';
import type { ClaimChartRequest, ExaminerReportRequest, PdfFromHtmlAnswer } from '../../../lib/service-interfaces/response-documents.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { bytesFromBase64, bytesToBase64 } from '../../common/files/base64.ts';
import { isEmptyHtml, textParagraph } from '../../common/text/html-text.ts';
import { PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { findClaims } from '../../document-services/claims/import-claims.ts';
import { issueMarkersToStatements } from '../../document-services/prosecution/issue-markers.ts';
import { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { DocxZip } from '../../docx-library/package/docx-zip.ts';
import { populateIdsDocument } from '../../docx-library/package/ids-document.ts';
import { fetchAndOcrCitationPdfs, fetchAnnotatedCitationPdfs, fetchCitationPdf, type FetchedPdf } from '../../prosecution/citation-pdfs.ts';
import { readUsDate } from '../../prosecution/office-action/response-dates.ts';
import { importClaimsFromHtmlForUSAmending } from '../claims-import.ts';
import { collatePkgTemplateData } from '../response/collate-template-data.ts';
import { loadResponseSections } from '../response/response-sections.ts';
import { fillTemplateForShell } from '../response/response-shell.ts';
import { applyClaimStatusStyle, loadTemplateFile, responseResources } from '../response/response-templates.ts';
import type { PackageTemplateData } from '../response/template-data.ts';
import {
  citationPdfError,
  citationPdfName,
  citationPdfPath,
  generatedFileKinds,
  generatedFileName,
  type GeneratedFileKind,
} from './generated-files.ts';
import { orNull } from './outside-services.ts';
import type { PackageBuilder } from './package-builder.ts';
import { PackageBuilderError } from './package-builder-error.ts';
import type { ClaimChartResult } from './package-data.ts';

interface Citation extends CitationAnswer {
  readonly docId: string;
}

const json = { 'Content-Type': 'application/json' };

export class PackageGenerator {
  @service('system-message') declare private readonly messages: SystemMessages;
  private readonly builder: PackageBuilder;

  constructor(builder: PackageBuilder) {
    setOwner(this, getOwner(builder)!);
    this.builder = builder;
  }

  private get package() {
    return this.builder.package;
  }

  /** The user may be asked whether cited documents are to be read letter by letter, so that comes first. */
  async finalizePackage(): Promise<void> {
    const { builder, package: responsePackage } = this;
    await this.loadCleanCitedArtPdfs();
    const message = this.messages.loading('Generating package...');
    try {
      await this.takeClaimsAndTemplate();
      const data = await collatePkgTemplateData(responsePackage);
      await Promise.all([
        this.loadShell(data),
        this.loadClientLetter(data),
        this.loadIDS(builder.citedArt),
        this.loadExaminerReport(),
        this.loadSpecification(),
        this.loadSpecificationAsFiled(),
        this.loadAnnotatedArtPdfs(),
        this.loadOtherArtPdfs(builder.otherCitations),
      ]);
      const { examiner, artUnit, classification } = responsePackage.officeAction;
      const { examinations, artCitations } = builder;
      const [ofExaminer, ofClassification, ofArtUnit, claimChart] = await Promise.all([
        examinations.ofExaminer(examiner, artUnit),
        examinations.ofClassification(classification),
        examinations.ofArtUnit(artUnit),
        this.getClaimChart(artCitations, responsePackage.officeActionHtml),
      ]);
      const examinationStatistics = { examiner: ofExaminer, classification: ofClassification, artUnit: ofArtUnit };
      if ('blob' in claimChart) this.keep('rejectionNavigator', new Uint8Array(await claimChart.blob.arrayBuffer()));
      await this.finish({ examinationStatistics, artCitations, claimChart, files: [] });
    } finally {
      message.dismiss();
    }
  }

  async finalizeClaimsOnlyPackage(): Promise<void> {
    await this.takeClaimsAndTemplate();
    await this.finish({});
  }

  private async finish(generated: NonNullable<typeof this.package.data.generated>): Promise<void> {
    await this.package.services.inTurn(async () => {
      await applyClaimStatusStyle(this.package);
      await loadResponseSections(this.package);
    });
    this.package.data = { ...this.package.data, generated };
  }

  private async takeClaimsAndTemplate(): Promise<void> {
    const { builder, package: responsePackage } = this;
    const { services, packageService } = responsePackage;
    const { claimsHtml } = packageService;
    if (!isEmptyHtml(claimsHtml)) await services.inTurn(() => importClaimsFromHtmlForUSAmending(claimsHtml, services));
    if (responsePackage.templateFile) return;
    if (!builder.selectedTemplate)
      throw new PackageBuilderError(
        'Something is wrong with the selected template. Please select a different template or contact Kelvo support for further assistance.',
      );
    const folder = await shellBridge.invokeIpcCommand('getResourcesDir');
    const template = await loadTemplateFile(builder.selectedTemplate, folder, builder.outside.fetch);
    await services.inTurn(() => responsePackage.setTemplateAndGetAttorneyFields(template));
  }

  private keep(kind: GeneratedFileKind, file: Uint8Array | null): void {
    const { displayName, ...texts } = generatedFileKinds[kind];
    const content = file?.length ? file : 'error' in texts ? texts.error : undefined;
    if (content) this.package.setGeneratedFile(generatedFileName(this.package.fileNamePrefix, kind), displayName, content);
  }

  // Word files

  private async loadShell(data: PackageTemplateData): Promise<void> {
    const { templateFile } = this.package;
    if (!templateFile) throw new PackageBuilderError('Something went wrong with attempting to access the shell template');
    this.keep('shell', await fillShell(templateFile.arrayBuffer, data));
  }

  private async loadClientLetter(data: PackageTemplateData): Promise<void> {
    this.keep('clientLetter', await fillShell(await readResource(responseResources.clientLetter), data));
  }

  private async loadIDS(citations: readonly Citation[]): Promise<void> {
    const docxZip = await DocxZip.loadFromZip(await ZipArchive.open(await readResource(responseResources.idsDocument)));
    const listed = citations.map(({ prettyDocId, docId, countryCode = '', publicationDate = '', assignee = '', cite = '' }) => ({
      prettyDocId: prettyDocId ?? docId,
      countryCode,
      publicationDate,
      assignee,
      cite,
    }));
    this.keep('ids', await (await populateIdsDocument(docxZip, listed)).generateAsync());
  }

  // Papers of the application

  private async loadExaminerReport(): Promise<void> {
    this.keep('report', await orNull(this.getExaminerReport()));
  }

  private async getExaminerReport(): Promise<Uint8Array | null> {
    const { builder, package: responsePackage } = this;
    const { fetch, urls } = builder.outside;
    const { caseData, officeAction, data } = responsePackage;
    const request: ExaminerReportRequest = {
      fileDate: readUsDate(officeAction.filingDate)?.format('YYYYMMDD') ?? '',
      artUnit: officeAction.artUnit,
      classification: officeAction.classification,
      examinerName: officeAction.examiner,
      title: caseData.titleText,
      appNum: responsePackage.applicationNumber,
      pubNum: officeAction.pubNum,
      firstInventor: officeAction.firstInventor,
      docketNum: caseData.docketNumber,
      oaCount: data.oaCount ?? 0,
      format: 'html',
      citedArt: builder.citedArt,
    };
    const report = await post(fetch, urls.oaReportService, JSON.stringify(request), json);
    const pdf = report && (await post(fetch, urls.htmlToPdfService, await report.text(), { 'Content-Type': 'text/html' }));
    return pdf ? bytesFromBase64(((await pdf.json()) as PdfFromHtmlAnswer).pdfBase64) : null;
  }

  /** As published. */
  private async loadSpecification(): Promise<void> {
    const { builder, package: responsePackage } = this;
    const { pubNum } = responsePackage.officeAction;
    if (!pubNum) return;
    const { fetch, urls } = builder.outside;
    const publication = await orNull(builder.citationLookup.find(pubNum));
    const pdf = await fetchCitationPdf(publication?.pdfLink, fetch, urls);
    this.keep('specification', pdf instanceof Uint8Array ? pdf : null);
  }

  private async loadSpecificationAsFiled(): Promise<void> {
    const { fetch, urls } = this.builder.outside;
    const address = `${urls.openDataPortalService}/${this.package.flatApplicationNumber}/documents/SPEC.PDF`;
    const answer = urls.openDataPortalService ? await orNull(fetch(address, { headers: { Accept: PDF_MIME_TYPE } })) : null;
    this.keep('filedSpecification', answer?.ok ? new Uint8Array(await answer.arrayBuffer()) : null);
  }

  // Cited documents

  private async loadCleanCitedArtPdfs(): Promise<void> {
    const documents = this.builder.citedArt.map((citation) => ({ ...citation, formattedDocNumber: citation.prettyDocId ?? '' }));
    for (const { info, result } of await fetchAndOcrCitationPdfs(getOwner(this)!, documents))
      this.storeCitedArtResult(info, result, 'clean');
  }

  private async loadAnnotatedArtPdfs(): Promise<void> {
    const documents = this.builder.citedArt.map((citation) => ({ ...citation, docNumber: citation.docId }));
    const results = await fetchAnnotatedCitationPdfs(getOwner(this)!, this.package.officeActionHtml, documents);
    for (const { info, result } of results) this.storeCitedArtResult(info, result, 'annotated');
  }

  private async loadOtherArtPdfs(citations: readonly Citation[]): Promise<void> {
    const { fetch, urls } = this.builder.outside;
    const load = async (citation: Citation) => {
      this.storeCitedArtResult(citation, await fetchCitationPdf(citation.pdfLink, fetch, urls), 'other');
    };
    await Promise.all(citations.map(load));
  }

  /** A document that the service does not have is listed, with the reason. What it failed to send is not. */
  private storeCitedArtResult(citation: Citation, result: FetchedPdf, kind: 'clean' | 'annotated' | 'other'): void {
    const path = citationPdfPath(citation, kind);
    const isMissing = result instanceof Uint8Array ? !result.length : result?.status === 404;
    if (isMissing) this.package.setGeneratedFile(path, citationPdfName(citation), citationPdfError(path));
    else if (result instanceof Uint8Array) this.package.setGeneratedFile(path, citationPdfName(citation), result);
  }

  // The claim chart

  async getClaimChart(citedArt: PackageBuilder['artCitations'], officeActionHtml: string): Promise<ClaimChartResult> {
    if (!citedArt.length) return { message: 'noCitedArt' };
    const claimsHtml = this.getClaimChartClaims();
    if (!claimsHtml) return { message: 'noClaims' };
    const request: ClaimChartRequest = {
      citedArt,
      claimsHtml,
      officeActionHtml: issueMarkersToStatements(officeActionHtml, USIssue.getIssueDataFromHtml(officeActionHtml)),
    };
    const { fetch, urls } = this.builder.outside;
    const answer = await post(fetch, urls.claimChartService, JSON.stringify(request), json);
    if (!answer) return { message: 'responseError' };
    const blob = await answer.blob();
    if (!blob.size) return { message: 'unknown' };
    return { url: `data:text/html;base64,${bytesToBase64(new Uint8Array(await blob.arrayBuffer()))}`, blob };
  }

  private getClaimChartClaims(): string {
    const lines = this.package.services.claims.claims.map(({ number, text, amendingState }) =>
      textParagraph(`${number}. (${amendingState.displayStatus}) ${text}`),
    );
    return findClaims(lines.join(''))
      .claims.flatMap(({ blocks }) => blocks.map(({ outerHTML }) => outerHTML))
      .join('');
  }
}

async function fillShell(template: Uint8Array, data: PackageTemplateData): Promise<Uint8Array> {
  const filled = await fillTemplateForShell(await ZipArchive.open(template), data);
  return filled.generateAsync({ compression: 'DEFLATE' });
}

async function readResource(name: string): Promise<Uint8Array> {
  const { files, path } = shellBridge.system;
  return files.promises.readFile(path.join(await shellBridge.invokeIpcCommand('getResourcesDir'), name));
}

/** Null for a service that the organisation does not have, and for an answer that is none. */
async function post(
  fetch: typeof globalThis.fetch,
  address: string | undefined,
  body: string,
  headers: Readonly<Record<string, string>>,
): Promise<Response | null> {
  if (!address) return null;
  const answer = await orNull(fetch(address, { method: 'POST', headers, body }), { address });
  if (!answer) return null;
  if (!answer.ok) captureException('A service for responses failed', { address, status: answer.status });
  return answer.ok ? answer : null;
}
