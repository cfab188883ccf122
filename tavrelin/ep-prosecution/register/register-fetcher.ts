/** Fills the document's European prosecution data once; what is there already stays. */
import { enqueueTask, task } from 'ember-concurrency';
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import type { ServiceUrls } from '../../../lib/service-interfaces/service-urls.ts';
import { normalizeEpApplicationNumber } from '../../common/outside/ep-application-number.ts';
import { captureException } from '../../common/report.ts';
import type { EPCitation } from '../../document-services/prosecution/citation-record.ts';
import type {
  EPBibliographicData,
  EPBibliographicFields,
  EPMediaDocument,
  EPMediaDocuments,
  EPProsecutionService,
} from '../../document-services/prosecution/ep-prosecution-service.ts';
import { epIssueStatementsToMarkers } from '../../document-services/prosecution/issue-markers.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { findPubNums } from '../../prosecution/office-action/document-numbers.ts';
import { enrichCitedArtData } from './enrich-cited-art.ts';
import { getProsecutionEvents, type ProsecutionEvent } from './prosecution-events.ts';
import { registerDocumentTypes } from './register-documents.ts';
import type { EPRegisterManager } from './register-manager.ts';
import type { BibliographicTableData } from './understood-data.ts';

interface FetcherOptions {
  readonly epRegisterManager: EPRegisterManager;
  readonly services: Pick<ServicesManager, 'epProsecution' | 'media' | 'inTurn'>;
  readonly applicationNumber: string;
  readonly officeActionDate: string;
  readonly fetch: typeof globalThis.fetch;
  readonly urls: Pick<ServiceUrls, 'citationInspector'>;
}

type FetchedField = 'epRegisterDocuments' | 'officeActionHtml' | 'originalDescriptionHtml' | 'claimsHtml' | 'citedArt';

export class EPRegisterFetcher {
  readonly epRegisterManager: EPRegisterManager;
  readonly services: FetcherOptions['services'];
  readonly applicationNumber: string;
  readonly officeActionDate: string;
  private readonly fetch: FetcherOptions['fetch'];
  private readonly urls: FetcherOptions['urls'];

  constructor({ epRegisterManager, services, applicationNumber, officeActionDate, fetch, urls }: FetcherOptions) {
    this.epRegisterManager = epRegisterManager;
    this.services = services;
    this.applicationNumber = applicationNumber;
    this.officeActionDate = officeActionDate;
    this.fetch = fetch;
    this.urls = urls;
  }

  get isPCT(): boolean {
    return this.applicationNumber.startsWith('PCT/');
  }
  get isFetching(): boolean {
    return this.wholeTask.isRunning;
  }

  fetchAll = (): Promise<void> => this.wholeTask.perform();
  fetchSearchablePdfs = (): Promise<EPMediaDocuments> => this.searchablePdfsTask.perform();
  fetchOfficeActionHtml = (): Promise<string> => this.officeActionHtmlTask.perform();
  fetchOriginalDescriptionHtml = (): Promise<string | undefined> => this.originalDescriptionHtmlTask.perform();
  fetchBibliographicData = (): Promise<EPBibliographicData> => this.bibliographicDataTask.perform();
  fetchCitedArtData = (): Promise<readonly EPCitation[]> => this.citedArtTask.perform();

  async getProsecutionEvent(): Promise<ProsecutionEvent> {
    for (const forceDoclist of [false, true]) {
      // asked anew when it is missing: a register in trouble may have given an empty list
      const getDocList = (number: string) => this.epRegisterManager.getDocList(number, { forceDoclist });
      const events = await getProsecutionEvents({ getDocList }, this.applicationNumber);
      const ofDay = events === 'invalid_app_num' ? [] : events.filter(({ officeAction }) => officeAction.date === this.officeActionDate);
      const event = ofDay[this.prosecution.prosecutionEvent?.place ?? 0];
      if (event) return event;
    }
    throw new Error('Unable to find prosecution event');
  }

  /** Visits to the builder may overlap; each part is fetched only once. */
  private readonly wholeTask = task(async (): Promise<void> => {
    const fetches: Promise<unknown>[] = [];
    if (this.prosecution.uploadedOA) await this.insertUpload(this.prosecution.uploadedOA);
    else fetches.push(this.fetchSearchablePdfs(), this.fetchOriginalDescriptionHtml());
    await Promise.all([...fetches, this.fetchOfficeActionHtml(), this.fetchBibliographicData(), this.fetchCitedArtData()]);
  });

  // Enqueued: who asks for a part that is being fetched waits and then gets the stored one.

  private readonly searchablePdfsTask = enqueueTask(
    async (): Promise<EPMediaDocuments> =>
      this.fill('epRegisterDocuments', async () => {
        const { officeAction, mostRecentClaims, originalDescription, otherDocuments } = await this.getProsecutionEvent();
        const documents = [officeAction, mostRecentClaims, originalDescription, ...otherDocuments];
        const pdfs = await Promise.all(documents.map((document) => document && this.getBestPdf(document)));
        if (!pdfs[0]) throw new Error('Unable to find office action PDF');
        return async () => {
          const stored = await Promise.all(documents.map((document, index) => document && this.storePdf(document, pdfs[index])));
          const [first, claims, description, ...others] = stored;
          return {
            officeAction: first!,
            ...(claims && { claims }),
            ...(description && { originalDescription: description }),
            otherDocuments: others as EPMediaDocument[],
          };
        };
      }) as Promise<EPMediaDocuments>,
  );

  private readonly officeActionHtmlTask = enqueueTask(
    async (): Promise<string> =>
      this.fill('officeActionHtml', async () => {
        const { body } = new DOMParser().parseFromString(await this.epRegisterManager.getOaHtml(await this.getOfficeAction()), 'text/html');
        for (const element of body.querySelectorAll('style, br')) element.remove(); // lines end where those of the screen end
        return epIssueStatementsToMarkers(body);
      }) as Promise<string>,
  );

  private readonly originalDescriptionHtmlTask = enqueueTask(async (): Promise<string | undefined> =>
    this.fill('originalDescriptionHtml', async () => {
      const { originalDescription } = await this.getProsecutionEvent();
      return originalDescription && this.epRegisterManager.getDescriptionHtml(originalDescription);
    }),
  );

  private readonly bibliographicDataTask = enqueueTask(async (): Promise<EPBibliographicData> => {
    const { bibliographicData, uploadedOA } = this.prosecution;
    if (bibliographicData) return bibliographicData;
    const data = await (uploadedOA ? this.readCoveringLetter(uploadedOA) : this.readBibliographicData());
    const stored = await this.services.inTurn(() => this.prosecution.bibliographicData ?? this.prosecution.initBibliographicData(data));
    if (uploadedOA && !this.isPCT) this.addFromRegister().catch(captureException);
    return stored;
  });

  private readonly citedArtTask = enqueueTask(
    async (): Promise<readonly EPCitation[]> =>
      this.fill('citedArt', async () => {
        const { priorArtCitations } = await this.epRegisterManager.getRejectionExtractor(await this.getOfficeAction());
        return Promise.all(
          priorArtCitations.map(async ({ shortReference: id, fullReference }): Promise<EPCitation> => {
            const [number] = findPubNums(fullReference);
            if (!number) return { id, fullReference };
            try {
              return { ...(await enrichCitedArtData(fullReference, number, this.fetch, this.urls.citationInspector ?? '')), id };
            } catch (error) {
              captureException(error); // nobody could answer the office action while that service is down
              return { id, fullReference };
            }
          }),
        );
      }) as Promise<readonly EPCitation[]>,
  );

  /** An upload has none. What the user writes meanwhile stays. */
  readonly fetchClaimsTask = enqueueTask(async (): Promise<void> => {
    const { claimsHtml, uploadedOA } = this.prosecution;
    if (uploadedOA) return;
    const { mostRecentClaims } = await this.getProsecutionEvent();
    if (!mostRecentClaims) return;
    const html = await this.epRegisterManager.getClaimsHtml(mostRecentClaims);
    await this.services.inTurn(() => {
      if (this.prosecution.claimsHtml === claimsHtml) this.prosecution.claimsHtml = html;
    });
  });

  private get prosecution(): EPProsecutionService {
    return this.services.epProsecution;
  }

  /** A function as value makes what has to come into the document together with the field. */
  private async fill<Field extends FetchedField, Value extends EPProsecutionService[Field]>(
    field: Field,
    fetch: () => Promise<Value | (() => Promise<Value>)>,
  ): Promise<EPProsecutionService[Field]> {
    if (this.prosecution[field] !== undefined) return this.prosecution[field];
    const found = await fetch();
    return this.services.inTurn(async () => {
      if (this.prosecution[field] === undefined) this.prosecution[field] = typeof found === 'function' ? await found() : found;
      return this.prosecution[field];
    });
  }

  private async getOfficeAction(): Promise<EPRegisterDocument> {
    return this.prosecution.uploadedOA ?? (await this.getProsecutionEvent()).officeAction;
  }

  /** The PDF lies in the document; this window's register has perhaps never seen it. */
  private async insertUpload(upload: EPRegisterDocument): Promise<void> {
    const hash = this.prosecution.epRegisterDocuments?.officeAction?.hash;
    const stored = hash === undefined ? null : this.services.media.getMediaFile(hash);
    const pdfBuffer = stored?.arrayBuffer ?? (await this.epRegisterManager.getPdf(upload));
    if (!pdfBuffer.length) throw new Error('Unable to find office action PDF');
    if (!stored) await this.services.inTurn(() => this.storePdf(upload, pdfBuffer));
    await this.epRegisterManager.insertDoc({
      pdfBuffer,
      docType: this.isPCT ? registerDocumentTypes.pctReport : registerDocumentTypes.unknown,
      date: this.officeActionDate,
      procedure: 'Search / Examination',
      pageCount: upload.pageCount,
      applicationNumber: this.applicationNumber,
    });
  }

  /** As it is when no text could be recognised in it, and none when the register does not give it out: the package names what it lacks. */
  private async getBestPdf(document: EPRegisterDocument): Promise<Uint8Array | undefined> {
    try {
      return await this.epRegisterManager.getSearchablePdf(document);
    } catch (error) {
      captureException(error);
      return this.epRegisterManager.getPdf(document).catch(() => undefined);
    }
  }

  private async storePdf({ date, docType }: EPRegisterDocument, pdf: Uint8Array | undefined): Promise<EPMediaDocument> {
    if (!pdf) return { docType, hash: '' };
    const file = new File([pdf as BlobPart], `${this.applicationNumber} ${date} ${docType}.pdf`, { type: 'application/pdf' });
    return { docType, hash: await this.services.media.createMediaFile(file) };
  }

  /** The user can type what is not found. */
  private async readBibliographicData(): Promise<Partial<EPBibliographicFields>> {
    await this.getProsecutionEvent();
    const { applicationNumber, epRegisterManager } = this;
    const [table, docketNumber, examinerName] = await Promise.all([
      orNothing(epRegisterManager.getBiblioData(applicationNumber)),
      orNothing(epRegisterManager.findReferenceNumber(applicationNumber)),
      orNothing(epRegisterManager.findExaminerName(applicationNumber)),
    ]);
    return { ...fieldsOf(table), docketNumber: docketNumber ?? '', examinerName: examinerName ?? '' };
  }

  private async readCoveringLetter(upload: EPRegisterDocument): Promise<Partial<EPBibliographicFields>> {
    const letter = await orNothing(this.epRegisterManager.getCoveringLetter(upload));
    if (!letter) return {};
    return { firstApplicant: letter.applicants[0] ?? '', docketNumber: letter.referenceNumber, examinerName: letter.examinerLastNameFirst };
  }

  /** Letters name neither title nor filing date. Nobody waits for the register, and what was typed meanwhile stays. */
  private async addFromRegister(): Promise<void> {
    const found = fieldsOf(await this.epRegisterManager.getBiblioData(normalizeEpApplicationNumber(this.applicationNumber)));
    await this.services.inTurn(() => {
      const data = this.prosecution.bibliographicData;
      for (const key of ['title', 'filingDate', 'firstApplicant'] as const) if (data && !data[key]) data[key] = found[key];
    });
  }
}

const orNothing = <Found>(search: Promise<Found>): Promise<Found | undefined> =>
  search.catch((error: unknown) => {
    captureException(error);
    return undefined;
  });

const fieldsOf = (table: BibliographicTableData | undefined) => ({
  title: table?.title ?? '',
  filingDate: table?.filingDate ?? '',
  firstApplicant: table?.applicants[0] ?? '',
});
