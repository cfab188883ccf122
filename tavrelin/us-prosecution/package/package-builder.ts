/** Fills a response package step by step: the office action, the data on its cover page, the claims and the cited documents. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import type { ApplicationMetadata, ApplicationMetadataAnswer } from '../../../lib/service-interfaces/office-actions.ts';
import { jobResultQueries, jobTimeouts } from '../../../lib/service-interfaces/server-job.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { DOCX_MIME_TYPE, PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { inSteps, pause } from '../../common/in-steps.ts';
import { FILE_MS, patientFetch } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';
import { resultAddress, runServerJob } from '../../common/outside/server-job.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { CitationRecord } from '../../document-services/prosecution/citation-record.ts';
import { issueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import { officeActionDataKeys } from '../../document-services/prosecution/office-action-service.ts';
import { DocxZip } from '../../docx-library/package/docx-zip.ts';
import { isPdf } from '../../prosecution/citation-pdfs.ts';
import { formatApplicationNumber } from '../../prosecution/office-action/application-number.ts';
import {
  headerFieldSources,
  type BiblioData,
  type OcrBibliographicData,
  type PairBulkData,
} from '../../prosecution/office-action/bibliographic-data.ts';
import { findPubNums } from '../../prosecution/office-action/document-numbers.ts';
import { getBibliographicData as getScannedData } from '../../prosecution/office-action/scans/scanned-bibliographic-data.ts';
import { getOaText, xmlDocToHtml } from '../../prosecution/office-action/scans/scanned-office-action.ts';
import { yearMonthDay } from '../../prosecution/office-action/response-dates.ts';
import { readScannedPages } from '../../prosecution/office-action/scans/scanned-pages.ts';
import { getBibliographicData } from '../../prosecution/office-action/word-bibliographic-data.ts';
import { docxToHtml, readLines } from '../../prosecution/office-action/word-office-action.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import type FileService from '../../services/file.ts';
import type MetricsService from '../../services/metrics.ts';
import type { ResponseTemplate } from '../response/response-templates.ts';
import { chooseMetadatum, type ChosenValue } from './choose-metadatum.ts';
import { CitationLookup, raisedCitations, throughProxy, type ArtCitation } from './citation-lookup.ts';
import { ClaimsLoader } from './claims-loader.ts';
import { ExaminationLookup, findKnown } from './examination-lookup.ts';
import { addressesOf, listOfficeActions, type FoundOfficeAction } from './office-action-search.ts';
import { askService, orNull } from './outside-services.ts';
import { PackageBuilderError, telling } from './package-builder-error.ts';
import { Package } from './package.ts';

/** In the order in which the response names them. */
const headerFields = officeActionDataKeys.filter((key) => key !== 'applicationNumber');

/** A Word office action is changed on the server some days before its date. */
const MOST_DAYS_BEFORE = 6;
const DAY_MS = 86_400_000;
const OCR_FAILED = 'Something went wrong with OCRing the Office Action. Please try again or contact Kelvo Support.';

export class PackageBuilder {
  @service declare readonly api: ApiService;
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service('file') declare private readonly fileService: FileService;
  @service declare readonly metrics: MetricsService;
  @service('system-message') declare readonly messages: SystemMessages;

  readonly package: Package;
  @tracked isFetchingOfficeAction = false;
  @tracked selectedTemplate: ResponseTemplate | null = null;
  readonly citationLookup: CitationLookup;
  readonly examinations: ExaminationLookup;
  readonly claims: ClaimsLoader;
  private preLoaded: BiblioData = {};
  private reading: Promise<void> | undefined;

  constructor(owner: Owner, responsePackage: Package) {
    setOwner(this, owner);
    this.package = responsePackage;
    this.citationLookup = new CitationLookup(this.outside);
    this.examinations = new ExaminationLookup(this.outside);
    this.claims = new ClaimsLoader(responsePackage, {
      ...this.outside,
      messages: this.messages,
      isChemDrawJsEnabled: !!this.appConfig.features.ChemDrawJS,
      trackEvent: (event) => this.metrics.trackEvent(event),
    });
  }

  get outside() {
    return { fetch: patientFetch(this.api.fetch as typeof globalThis.fetch), urls: this.appConfig.urls };
  }
  private get services() {
    return this.package.services;
  }
  private get officeAction() {
    return this.package.officeAction;
  }

  /** From the program that has launched this one. Known values win over all others. */
  get preLoadedBiblioData(): BiblioData {
    return this.preLoaded;
  }
  set preLoadedBiblioData(data: BiblioData) {
    if (this.package.isOfficeActionLoaded) captureException('Attempted to set preLoadedBiblioData after office action data was loaded');
    else this.preLoaded = data;
  }

  /** With the whole document. */
  async save(): Promise<void> {
    await this.services.inTurn(() => this.fileService.writeFile.perform((filesystem) => this.package.save(filesystem)));
  }

  // The office action

  /** Does nothing for a package that has it. Whoever asks while it is read waits for it. */
  ensureOfficeActionData(): Promise<void> {
    if (!this.reading && this.package.officeActionHtml) return Promise.resolve();
    return (this.reading ??= this.readOfficeAction().finally(() => (this.reading = undefined)));
  }

  private async readOfficeAction(): Promise<void> {
    const { officeAction, package: responsePackage } = this;
    this.isFetchingOfficeAction = true;
    try {
      if (this.preLoaded.appNum) officeAction.applicationNumber = String(this.preLoaded.appNum);
      const { docx, pdf } = responsePackage.sourceFiles;
      if (docx) await this.loadFromDocx(docx);
      else if (pdf) await this.loadFromPdf(pdf);
      else {
        const { pdfUrls, oaDocxUrls } = responsePackage.data;
        if (!pdfUrls.length && !oaDocxUrls.length && Package.isValidApplicationNumber(responsePackage.applicationNumber))
          await this.setOAUrls();
        await this.loadRejectionFile();
      }
      await this.loadOdpMetadata();
      await this.initializeOfficeActionData();
    } finally {
      this.isFetchingOfficeAction = false;
    }
  }

  private async loadRejectionFile(): Promise<void> {
    const { oaDocxUrls, pdfUrls } = this.package.data;
    const docx = await this.fetchFirst(oaDocxUrls, DOCX_MIME_TYPE);
    if (docx) {
      this.package.sourceFiles.docx = docx;
      return this.loadFromDocx(docx);
    }
    const pdf = await this.fetchFirst(pdfUrls, PDF_MIME_TYPE);
    if (!pdf) throw new PackageBuilderError('Insufficient data in this package file to load with.');
    this.package.sourceFiles.pdf = pdf;
    return this.loadFromPdf(pdf);
  }

  /** An address that does not answer, or asks to sign in, must not cost the others. */
  private async fetchFirst(addresses: readonly string[], type: string): Promise<Uint8Array | undefined> {
    const isRight = type === PDF_MIME_TYPE ? isPdf : isZip;
    for (const address of addresses) {
      const request = { headers: { Accept: type }, signal: AbortSignal.timeout(FILE_MS) };
      const bytes = await orNull(this.outside.fetch(address, request).then((answer) => (answer.ok ? answer.bytes() : null)));
      if (bytes && isRight(bytes)) return bytes;
    }
    return undefined;
  }

  private async loadFromDocx(bytes: Uint8Array): Promise<void> {
    const { data } = this.package;
    data.creationTime = new Date();
    const docxZip = await telling('Invalid docx file.', async () => DocxZip.loadFromZip(await ZipArchive.open(bytes)));
    const hints = await this.citationLookup.findAll(findPubNums((await readLines(docxZip.docx)).join('\n')));
    const html = await telling('Unable to parse contents from docx file.', () => docxToHtml(docxZip.docx, hints));
    await this.takeOfficeAction(html, hints);
    await telling('Unable to parse Office-Action data from docx file.', async () => {
      const { appNum, documentModifiedDate } = await getBibliographicData(docxZip);
      await this.takeApplicationNumber(appNum);
      const isFromOffice = data.oaDocxUrls.length > 0;
      const date = isFromOffice ? data.officeActionDate : await this.findDate(documentModifiedDate);
      const found = Object.entries(await getBibliographicData(docxZip, yearMonthDay(date)));
      data.sourceData.biblioData = Object.fromEntries(found.filter(([, value]) => !(value instanceof Date)));
    });
  }

  /** The file itself does not say it. The date of another office action would give a wrong deadline. */
  private async findDate(modified: Date | undefined): Promise<Date | undefined> {
    const found = this.package.applicationNumber ? await this.findOfficeActions().catch(() => []) : []; // the claims, too
    if (!modified) return undefined;
    return found.find(({ officeActionDate }) => {
      const days = Math.floor((officeActionDate.getTime() - modified.getTime()) / DAY_MS);
      return days >= 0 && days <= MOST_DAYS_BEFORE;
    })?.officeActionDate;
  }

  /** The server reads the letters off the scan. */
  private async loadFromPdf(bytes: Uint8Array): Promise<void> {
    const { data, sourceFiles } = this.package;
    data.creationTime = new Date();
    const { fetch, urls } = this.outside;
    const ocrXml = await telling(OCR_FAILED, async () => {
      if (!urls.ocrOfficeAction) throw new Error('No address for text recognition');
      const file = new Blob([bytes as BlobPart], { type: PDF_MIME_TYPE });
      const result = await runServerJob(fetch, urls.ocrOfficeAction, { pdf_file: file }, jobTimeouts.ocrOfficeAction);
      const answer = await fetch(resultAddress(result, jobResultQueries.officeActionXml));
      const text = answer.ok ? await readLongText(answer) : '';
      if (!text) throw new Error(`The recognised text could not be fetched: ${answer.status}`);
      return text;
    });
    sourceFiles.ocrXml = ocrXml;
    const pages = await readScannedPages(ocrXml);
    const hints = await this.citationLookup.findAll(findPubNums(await getOaText(pages)));
    await this.takeOfficeAction((await xmlDocToHtml(pages, { citationHints: hints })).elementAt()!.innerHTML, hints);
    const found = getScannedData(pages);
    if (found) await this.takeScannedData(found);
    if (this.package.flatApplicationNumber) await this.findOfficeActions().catch(captureException);
  }

  private async takeScannedData({ _suspiciousChars: doubtful, ...found }: OcrBibliographicData): Promise<void> {
    const { sourceData } = this.package.data;
    const read = <Value>(record: Readonly<Record<string, Value>>) =>
      Object.fromEntries(Object.entries(headerFieldSources).map(([key, name]) => [key, record[name]]));
    sourceData.biblioData = read(found as unknown as Readonly<Record<string, string>>);
    sourceData.suspiciousChars = read(doubtful);
    await this.takeApplicationNumber(found.AppNo);
  }

  /** What the user has typed stays. */
  private async takeApplicationNumber(number: Parameters<typeof formatApplicationNumber>[0]): Promise<void> {
    await this.services.inTurn(() => {
      if (!this.package.applicationNumber) this.officeAction.applicationNumber = formatApplicationNumber(number);
    });
  }

  private async takeOfficeAction(html: string, hints: readonly CitationRecord[]): Promise<void> {
    const blocks: string[] = [];
    await inSteps(html.split(/(?<=<\/(?:h1|p)>)/), (block) => void blocks.push(issueStatementsToMarkers(block)));
    await this.services.inTurn(() => void (this.package.officeActionHtml = blocks.join('')));
    const { citations, unknown } = await this.citationLookup.complete(hints, this.artIssues);
    await this.services.inTurn(() => {
      this.officeAction.citations = citations;
      this.officeAction.unknownArt = [...new Set([...this.officeAction.unknownArt, ...unknown])]; // it may be read again
    });
  }

  // The application

  /** Collects the addresses of the newest office actions. */
  async setOAUrls(): Promise<void> {
    const { data } = this.package;
    data.creationTime = new Date();
    this.officeAction.applicationNumber = formatApplicationNumber(this.package.applicationNumber);
    const found = (await this.findOfficeActions()).map((each) => addressesOf(each, this.appConfig.urls.dossierService));
    data.oaDocxUrls = [...data.oaDocxUrls, ...found.flatMap(({ docx }) => docx ?? [])];
    data.pdfUrls = [...data.pdfUrls, ...found.flatMap(({ pdf }) => pdf ?? [])];
  }

  async findOfficeActions(): Promise<readonly FoundOfficeAction[]> {
    const { data, flatApplicationNumber: appNum, packageService, originalOfficeAction } = this.package;
    const { newest, count, dossierCount } = await listOfficeActions(this.outside, appNum);
    this.metrics.trackEvent({
      event: 'Pros.findOA',
      appNum,
      gdError: dossierCount === undefined,
      ...(dossierCount !== undefined && { gdCount: dossierCount }),
      ...(newest.length && { mostRecent: newest.map(({ docSource }) => docSource).join(',') }),
    });
    if (!newest.length) {
      if (originalOfficeAction) return [];
      throw new PackageBuilderError(`No office action found with the application number: ${this.package.applicationNumber}`);
    }
    const claims = newest.flatMap(({ qvClaimsDocUrl }) => qvClaimsDocUrl || []);
    await this.services.inTurn(() => void (packageService.claimsDocUrls = [...new Set([...packageService.claimsDocUrls, ...claims])]));
    data.oaCount = count;
    data.officeActionDate = newest[0]!.officeActionDate;
    return newest;
  }

  private async loadOdpMetadata(): Promise<void> {
    const { flatApplicationNumber: id, data, sourceFiles } = this.package;
    if (!id) return;
    const answer = await orNull(askService<ApplicationMetadataAnswer>(this.outside, 'odpApplicationMetadata', { id }));
    if (!answer) return;
    sourceFiles.pairBulkDataJson = JSON.stringify(answer);
    if (answer.applicationMetaData) data.sourceData.pairBulkData = describeApplication(answer.applicationMetaData);
  }

  findMetadatum(key: string): ChosenValue {
    const known = (this.preLoaded as Readonly<Record<string, string | number | undefined>>)[key];
    return known ? { value: known } : chooseMetadatum(this.package.data.sourceData, key);
  }

  private async initializeOfficeActionData(): Promise<void> {
    const found = Object.fromEntries(headerFields.map((key) => [key, this.findMetadatum(key)]));
    const values = Object.fromEntries(Object.entries(found).map(([key, { value }]) => [key, value]));
    const months = Number.parseInt(String(values['sspMonths']), 10);
    const title = String(this.findMetadatum('title').value);
    const all = { ...values, finality: String(values['finality']).toLowerCase(), sspMonths: [1, 2, 3].includes(months) ? months : '' };
    await this.services.inTurn(() => {
      // what the user has filled in meanwhile stays
      const missing = Object.entries(all).filter(([key]) => !this.officeAction[key as keyof typeof all]);
      Object.assign(this.officeAction, Object.fromEntries(missing));
      const { caseData } = this.package;
      if (title && !caseData.titleText.trim()) caseData.title = title;
      caseData.docketNumber ||= String(this.findMetadatum('docketNum').value);
    });
    const valuesOf = (key: 'artUnit' | 'classification' | 'examiner') => [
      this.officeAction[key],
      ...(found[key]?.backupValues ?? []).map(String),
    ];
    await this.checkReportProperties(valuesOf('classification'), valuesOf('artUnit'), valuesOf('examiner'));
  }

  /** Where the statistics know none of the first values, another reading of the cover page may be right. */
  private async checkReportProperties(
    classifications: readonly string[],
    artUnits: readonly string[],
    examiners: readonly string[],
  ): Promise<void> {
    const { examinations, officeAction } = this;
    const classification = await findKnown(classifications, (value) => examinations.ofClassification(value));
    const artUnit = await findKnown(artUnits, (value) => examinations.ofArtUnit(value));
    const { value, found } = await findKnown(examiners, (name) => examinations.ofExaminer(name, artUnit.value));
    await this.services.inTurn(() => {
      Object.assign(officeAction, { classification: classification.value, artUnit: artUnit.value, examiner: found?.examiner ?? value });
      this.package.examinerDataVerified = !!found;
    });
  }

  // Cited documents

  get artIssues() {
    return this.package.packageService.artIssues;
  }
  get citations(): readonly CitationRecord[] {
    return this.officeAction.citations;
  }
  /** Rejections rest on them. */
  get artCitations(): readonly ArtCitation[] {
    return raisedCitations(this.citations, this.artIssues);
  }
  get otherCitations(): readonly CitationRecord[] {
    const raised = new Set(this.artCitations.map(({ id }) => id));
    return this.citations.filter(({ id }) => !raised.has(id)).map((citation) => ({ download: true, ...citation }));
  }
  /** With the links by which the organisation gets patents. */
  get citedArt(): readonly (ArtCitation & { readonly originalPdfLink?: string })[] {
    return this.artCitations.map((citation) => {
      const { pdfLink } = citation;
      const proxied = throughProxy(pdfLink, this.appConfig.urls.googlePatentProxy);
      return pdfLink && proxied ? { ...citation, pdfLink: proxied, originalPdfLink: pdfLink } : citation;
    });
  }

  async addCitation(publicationNumber: string, extra: Partial<CitationRecord> = {}): Promise<void> {
    this.metrics.trackEvent({ event: 'Pros.addCitedArt' });
    const record = await this.citationLookup.find(publicationNumber);
    await this.services.inTurn(() => {
      if (record) this.officeAction.citations = [...this.citations.filter(({ docId }) => docId !== record.docId), { ...record, ...extra }];
      else this.officeAction.unknownArt = [...this.officeAction.unknownArt, publicationNumber];
    });
  }

  /** False when nobody knows the number, which then counts as unknown art. */
  async editCitation({ docId }: CitationRecord, publicationNumber: string, extra: Partial<CitationRecord> = {}): Promise<boolean> {
    this.metrics.trackEvent({ event: 'Pros.editCitedArt' });
    const record = await this.citationLookup.find(publicationNumber);
    await this.services.inTurn(() => {
      if (record) {
        const others = this.citations.filter((citation) => citation.docId === docId || citation.docId !== record.docId);
        this.officeAction.citations = others.map((citation) => (citation.docId === docId ? { ...record, ...extra } : citation));
      } else this.officeAction.unknownArt = [...this.officeAction.unknownArt, publicationNumber];
    });
    return !!record;
  }
}

/** Piece by piece: the layout of a long scan has some 70 MB, and reading it at once would stop the window for seconds. */
async function readLongText({ body }: Response): Promise<string> {
  const pieces: string[] = [];
  const decoder = new TextDecoder();
  for await (const bytes of body ?? []) {
    pieces.push(decoder.decode(bytes, { stream: true }));
    await pause();
  }
  return pieces.join('') + decoder.decode();
}

/** As Word files are. */
const isZip = ([first, second]: Uint8Array): boolean => first === 0x50 && second === 0x4b; // "PK"

function describeApplication(data: ApplicationMetadata): PairBulkData {
  const [year, month, day] = data.filingDate?.split('-') ?? [];
  return {
    firstApplicant: data.firstApplicantName ?? '',
    numApplicants: data.applicantBag?.length ?? 0,
    firstInventor: data.firstInventorName ?? '',
    numInventors: data.inventorBag?.length ?? 0,
    customerNum: String(data.customerNumber ?? ''),
    classification: data.class ?? '',
    pubNum: data.earliestPublicationNumber ?? '',
    title: data.inventionTitle ?? '',
    artUnit: data.groupArtUnitNumber ?? '',
    confirmationNum: String(data.applicationConfirmationNumber ?? ''),
    docketNum: data.docketNumber ?? '',
    filingDate: day ? `${month}/${day}/${year}` : '',
    examiner: data.examinerNameText ?? '',
  };
}
