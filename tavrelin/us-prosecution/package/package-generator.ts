/** Turns a package that is complete into a finished one: the response's sections, and all files that go with it. */
import { getOwner } from '@ember/owner';
import { service } from '@ember/service';
import { setOwner } from '@ember/owner';
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';
import type { ClaimChartRequest, ExaminerReportRequest } from '../../../lib/service-interfaces/response-documents.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { bytesFromBase64, bytesToBase64 } from '../../common/files/base64.ts';
import { isEmptyHtml, textParagraph } from '../../common/text/html-text.ts';
import { PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { FILE_MS } from '../../common/outside/patient-fetch.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { findClaims } from '../../document-services/claims/import-claims.ts';
import { issueMarkersToStatements } from '../../document-services/prosecution/issue-markers.ts';
import { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { DocxZip } from '../../docx-library/package/docx-zip.ts';
import { populateIdsDocument } from '../../docx-library/package/ids-document.ts';
import {
  fetchAndOcrCitationPdfs,
  fetchAnnotatedCitationPdfs,
  fetchCitationPdf,
  isPdf,
  readPdf,
  reasonOf,
  type FetchedPdf,
} from '../../prosecution/citation-pdfs.ts';
import { readUsDate } from '../../prosecution/office-action/response-dates.ts';
import { importClaimsFromHtmlForUSAmending } from '../claims-import.ts';
import { collatePkgTemplateData } from '../response/collate-template-data.ts';
import { fillTemplateForResponse } from '../response/fill-template.ts';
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
  missingFile,
  type CitationPdfKind,
  type GeneratedFileKind,
} from './generated-files.ts';
import { isPage, orNull, postTo } from './outside-services.ts';
import type { PackageBuilder } from './package-builder.ts';
import { PackageBuilderError } from './package-builder-error.ts';
import type { ClaimChartResult } from './package-data.ts';

interface Citation extends CitationAnswer {
  readonly docId: string;
}

/** Asked for each file that services make. */
type IsWanted = (path: string) => boolean;
const all: IsWanted = () => true;

export class PackageGenerator {
  @service('system-message') declare private readonly messages: SystemMessages;
  private readonly builder: PackageBuilder;

  constructor(builder: PackageBuilder) {
    setOwner(this, getOwner(builder)!);
    this.builder = builder;
  }

  get package() {
    return this.builder.package;
  }

  /** The user may be asked whether cited documents are to be read letter by letter, so that comes first. */
  async finalizePackage(): Promise<void> {
    const { builder, package: responsePackage } = this;
    responsePackage.clearGeneratedData(); // an attempt that failed may have left files under other names
    await this.loadCleanCitedArtPdfs();
    const message = this.messages.loading('Generating package...');
    try {
      await this.takeClaimsAndTemplate();
      const data = await collatePkgTemplateData(responsePackage);
      await Promise.all([
        this.loadShell(data),
        this.loadClientLetter(data),
        this.loadIDS(builder.citedArt, data),
        this.loadPapers(),
        this.loadAnnotatedArtPdfs(),
        this.loadOtherArtPdfs(),
      ]);
      const { examiner, artUnit, classification } = responsePackage.officeAction;
      const { examinations, artCitations } = builder;
      const [ofExaminer, ofClassification, ofArtUnit, claimChart] = await Promise.all([
        examinations.ofExaminer(examiner, artUnit),
        examinations.ofClassification(classification),
        examinations.ofArtUnit(artUnit),
        this.loadClaimChart(),
      ]);
      const examinationStatistics = { examiner: ofExaminer, classification: ofClassification, artUnit: ofArtUnit };
      await this.finish({ examinationStatistics, artCitations, claimChart, files: [] });
    } finally {
      message.dismiss();
    }
  }

  /** Asks again for these files alone. */
  async tryAgain(paths: readonly string[]): Promise<void> {
    const isWanted: IsWanted = (path) => paths.includes(path);
    await this.loadCleanCitedArtPdfs(isWanted);
    await Promise.all([this.loadPapers(isWanted), this.loadAnnotatedArtPdfs(isWanted), this.loadOtherArtPdfs(isWanted)]);
  }
  async tryClaimChartAgain(): Promise<void> {
    const claimChart = await this.loadClaimChart();
    this.package.data = { ...this.package.data, generated: { ...this.package.data.generated, claimChart } };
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

  /** A file that is made again keeps its name, whatever the docket number is by now. */
  private pathOf(kind: GeneratedFileKind): string {
    const { fileNamePrefix, generatedFiles } = this.package;
    const old = [...generatedFiles].find(([, { displayName }]) => displayName === generatedFileKinds[kind].displayName);
    return old?.[0] ?? generatedFileName(fileNamePrefix, kind);
  }
  private keep(kind: GeneratedFileKind, file: Uint8Array): void {
    this.package.setGeneratedFile(this.pathOf(kind), generatedFileKinds[kind].displayName, file);
  }
  /** What could not be had is named, with the reason. */
  private keepPdf(path: string, displayName: string, pdf: FetchedPdf | undefined, missing: string): void {
    this.package.setGeneratedFile(path, displayName, pdf instanceof Uint8Array ? pdf : missingFile(missing, reasonOf(pdf)));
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

  private async loadIDS(citations: readonly Citation[], data: PackageTemplateData): Promise<void> {
    const docxZip = await DocxZip.loadFromZip(await ZipArchive.open(await readResource(responseResources.idsDocument)));
    const listed = citations.map(({ prettyDocId, docId, countryCode = '', publicationDate = '', assignee = '', cite = '' }) => ({
      prettyDocId: prettyDocId ?? docId,
      countryCode,
      publicationDate,
      assignee,
      cite,
    }));
    const statement = await ZipArchive.open(await (await populateIdsDocument(docxZip, listed)).generateAsync());
    await fillTemplateForResponse(statement, { ...data, mediaMap: {} });
    this.keep('ids', await statement.generateAsync({ compression: 'DEFLATE' }));
  }

  // Papers of the application

  private async loadPapers(isWanted = all): Promise<void> {
    const papers = {
      report: () => this.getExaminerReport(),
      ...(this.package.officeAction.pubNum && { specification: () => this.getSpecification() }),
      filedSpecification: () => this.getSpecificationAsFiled(),
    };
    const load = async ([kind, get]: readonly [string, () => Promise<FetchedPdf | undefined>]) => {
      const { displayName, error } = generatedFileKinds[kind as keyof typeof papers];
      const path = this.pathOf(kind as keyof typeof papers);
      if (isWanted(path)) this.keepPdf(path, displayName, await orNull(get()), error);
    };
    await Promise.all(Object.entries(papers).map(load));
  }

  private async getExaminerReport(): Promise<FetchedPdf> {
    const { builder, package: responsePackage } = this;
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
    const report = await postTo(builder.outside, 'oaReportService', request);
    const html = report?.ok ? await report.text() : '';
    if (!isPage(html)) return report;
    const answer = await postTo(builder.outside, 'htmlToPdfService', html);
    if (!answer?.ok) return answer;
    const [, base64 = ''] = /"pdfBase64"\s*:\s*"([^"]*)"/.exec(await answer.text()) ?? [];
    const pdf = bytesFromBase64(base64.replaceAll('\\/', '/'));
    return isPdf(pdf) ? pdf : answer;
  }

  /** As published. Undefined when nobody knows the publication. */
  private async getSpecification(): Promise<FetchedPdf | undefined> {
    const { citationLookup, outside } = this.builder;
    const publication = await citationLookup.find(this.package.officeAction.pubNum);
    return publication?.pdfLink ? fetchCitationPdf(publication.pdfLink, outside.fetch, outside.urls, publication.docId) : undefined;
  }

  private async getSpecificationAsFiled(): Promise<FetchedPdf> {
    const { fetch, urls } = this.builder.outside;
    if (!urls.openDataPortalService) return null;
    const address = `${urls.openDataPortalService}/${this.package.flatApplicationNumber}/documents/SPEC.PDF`;
    return readPdf(await fetch(address, { headers: { Accept: PDF_MIME_TYPE }, signal: AbortSignal.timeout(FILE_MS) }));
  }

  // Cited documents

  private async loadCleanCitedArtPdfs(isWanted = all): Promise<void> {
    const documents = this.builder.citedArt
      .filter((citation) => isWanted(citationPdfPath(citation, 'clean')))
      .map((citation) => ({ ...citation, formattedDocNumber: citation.prettyDocId ?? '' }));
    if (!documents.length) return;
    for (const { info, result } of await fetchAndOcrCitationPdfs(getOwner(this)!, documents))
      this.storeCitedArtResult(info, result, 'clean');
  }

  private async loadAnnotatedArtPdfs(isWanted = all): Promise<void> {
    const documents = this.builder.citedArt.map((citation) => ({ ...citation, docNumber: citation.docId }));
    const results = await fetchAnnotatedCitationPdfs(getOwner(this)!, this.package.officeActionHtml, documents, (citation) =>
      isWanted(citationPdfPath(citation, 'annotated')),
    );
    for (const { info, result } of results) this.storeCitedArtResult(info, result, 'annotated');
  }

  private async loadOtherArtPdfs(isWanted = all): Promise<void> {
    const { fetch, urls } = this.builder.outside;
    const load = async (citation: Citation) => {
      if (isWanted(citationPdfPath(citation, 'other')))
        this.storeCitedArtResult(citation, await fetchCitationPdf(citation.pdfLink, fetch, urls), 'other');
    };
    await Promise.all(this.builder.otherCitations.map(load));
  }

  private storeCitedArtResult(citation: Citation, result: FetchedPdf, kind: CitationPdfKind): void {
    const path = citationPdfPath(citation, kind);
    this.keepPdf(path, citationPdfName(citation), result, citationPdfError(path));
  }

  // The claim chart

  private async loadClaimChart(): Promise<ClaimChartResult> {
    const chart = await this.getClaimChart(this.builder.artCitations, this.package.officeActionHtml);
    if ('blob' in chart) this.keep('rejectionNavigator', new Uint8Array(await chart.blob.arrayBuffer()));
    return chart;
  }

  private async getClaimChart(citedArt: PackageBuilder['artCitations'], officeActionHtml: string): Promise<ClaimChartResult> {
    if (!citedArt.length) return { message: 'noCitedArt' };
    const claimsHtml = this.getClaimChartClaims();
    if (!claimsHtml) return { message: 'noClaims' };
    const request: ClaimChartRequest = {
      citedArt,
      claimsHtml,
      officeActionHtml: issueMarkersToStatements(officeActionHtml, USIssue.getIssueDataFromHtml(officeActionHtml)),
    };
    const answer = await postTo(this.builder.outside, 'claimChartService', request);
    const blob = answer?.ok ? await orNull(answer.blob()) : null;
    if (!blob) return { message: 'responseError' };
    if (!blob.size) return { message: 'unknown' };
    if (!isPage(await blob.text())) return { message: 'responseError' };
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
