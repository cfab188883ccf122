/** Makes a drafting document of a published application, or of its Word file and PDF, whose drawings the new document takes over. */
import type Owner from '@ember/owner';
import { tracked } from '@glimmer/tracking';
import { restartableTask, timeout } from 'ember-concurrency';
import { ipDataPaths } from '../../../lib/service-interfaces/ip-data.ts';
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { PdfFiguresRequest } from '../../../shell/ipc/events.ts';
import { ipDataRequest, type PatentText } from '../../common/outside/ip-data.ts';
import { plainFetch } from '../../common/outside/plain-fetch.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { fetchOcrOperationLocation } from '../../llm/ai-proxy-client.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import type FileService from '../../services/file.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { InvalidEpNumberError, isPartialNumber, isPublicationNumber, parseEpSearchNumber, type Office } from './publication-numbers.ts';
import { findEpPublication, findUsPublication, type FoundPublication } from './publication-search.ts';

interface Services {
  readonly owner: Owner;
  readonly api: ApiService;
  readonly appConfig: AppConfigService;
  readonly file: FileService;
  readonly systemMessage: SystemMessageService;
}

const TYPING_PAUSE_MS = 200;
const PLEASE_RETRY = 'Please try again and contact Kelvo support if the problem persists.';
const SEARCH_FAILED = `There was an error searching for publications. ${PLEASE_RETRY}`;
const IMPORT_FAILED = `There was an error importing the publication. ${PLEASE_RETRY}`;

export class ApplicationImport {
  private readonly services: Services;
  @tracked private typed = '';
  @tracked private isUS = true;
  @tracked selectedPublication: FoundPublication | undefined;
  @tracked selectedDocx: File | undefined;
  @tracked selectedPdf: File | undefined;
  /** The running import of files reads the PDF's text. */
  @tracked isOcringPdf = false;

  constructor(services: Services) {
    this.services = services;
  }

  // What is to be imported

  get inputValue(): string {
    return this.typed;
  }
  set inputValue(value: string) {
    if (value === this.typed) return;
    this.typed = value;
    const office = /^\s*(EP|US)/i.exec(value)?.[1]?.toUpperCase();
    if (office) this.isUS = office === 'US';
    this.search();
  }
  get isImportingUS(): boolean {
    return this.isUS;
  }
  set isImportingUS(isUS: boolean) {
    if (isUS === this.isUS) return;
    this.isUS = isUS;
    this.search();
  }
  private get office(): Office {
    return this.isUS ? 'US' : 'EP';
  }

  get isInputValueValid(): boolean {
    return isPartialNumber(this.typed, this.office);
  }
  get publicationNotFound(): boolean {
    return !!this.selectedPublication && !this.selectedPublication.publicationNumber;
  }
  get isSelectingViaFiles(): boolean {
    return !!(this.selectedDocx || this.selectedPdf);
  }
  get isImporting(): boolean {
    return [this.startPublicationImport, this.startFileImport].some(({ isRunning }) => isRunning);
  }

  clearSelection(): void {
    this.typed = '';
    this.selectedPublication = this.selectedDocx = this.selectedPdf = undefined;
  }

  private search(): void {
    this.searchVariraz.perform().catch(captureException);
  }
  /** Restartable: only the number as it stands now counts. */
  readonly searchVariraz = restartableTask(async () => {
    await timeout(TYPING_PAUSE_MS);
    this.selectedPublication = undefined;
    if (!isPublicationNumber(this.typed, this.office)) return;
    try {
      const { api, appConfig } = this.services;
      this.selectedPublication = this.isUS
        ? await findUsPublication(api.fetch, appConfig.urls.googleParseService!, this.typed)
        : await findEpPublication(parseEpSearchNumber(this.typed));
      if (!this.selectedPublication) this.services.systemMessage.error(SEARCH_FAILED);
    } catch (error) {
      if (!(error instanceof InvalidEpNumberError)) captureException(error);
      this.services.systemMessage.error(error instanceof InvalidEpNumberError ? error.message : SEARCH_FAILED);
    }
  });

  // The imports

  readonly startPublicationImport = restartableTask(async () => {
    const { publicationNumber, publicationData } = this.selectedPublication ?? {};
    if (!publicationNumber) return this.refuse('Please select a publication to import before continuing.');
    await this.reportFailure(async () => {
      if (this.isUS) return this.importUsPublication(publicationNumber);
      if (!publicationData) throw new Error('Missing publication JSON when attempting to import EP publication');
      return this.importEpPublication(publicationNumber, publicationData);
    });
  });

  readonly startFileImport = restartableTask(async (withOcr: boolean) => {
    const { selectedDocx, selectedPdf } = this;
    this.isOcringPdf = withOcr;
    if (!selectedDocx || !selectedPdf) return this.refuse('Please select a docx and pdf to import before continuing.');
    await this.reportFailure(() =>
      this.importApplication(
        shellBridge.getPathForFile(selectedDocx),
        { filePath: shellBridge.getPathForFile(selectedPdf) },
        withOcr ? this.startAzureOcr(selectedPdf) : undefined,
      ),
    );
  });

  private async importUsPublication(number: string): Promise<void> {
    const { api, appConfig } = this.services;
    const { citationInspector, publicationDocxService } = appConfig.urls;
    const query = `?${new URLSearchParams({ number })}`;
    const [citation, word] = await Promise.all([api.fetch(citationInspector + query), api.fetch(publicationDocxService + query)]);
    if (!citation.ok) throw new Error(`Failed api request to inspect cited art service: ${citation.status}`);
    if (!word.ok) throw new Error(`Failed api request to publication docx service: ${word.status}`);
    const { cacheLink, pdfLink } = (await citation.json()) as CitationAnswer;
    const url = cacheLink ?? pdfLink;
    if (!url) throw new Error('The publication has no PDF');
    const ocr = this.startAzureOcr(url);
    const archive = await ZipArchive.open(new Uint8Array(await word.arrayBuffer()));
    await this.importWord(await archive.generateAsync({ compression: 'DEFLATE' }), { url }, ocr);
  }

  private async importEpPublication(id: string, { description, claims, title }: PatentText): Promise<void> {
    const url = ipDataPaths.pdf(id);
    const response = await plainFetch(ipDataRequest(url, 'application/pdf'));
    if (!response.ok) throw new Error(`Error fetching publication PDF from IP data API for EP import: ${response.status}`);
    const ocr = this.startAzureOcr(new File([await response.arrayBuffer()], `${id}.pdf`));
    const { publicationXmlToDocx } = await import('../../export/publication-to-docx.ts');
    const docxZip = await publicationXmlToDocx(description, claims, title);
    await this.importWord(await docxZip.generateAsync(), { url }, ocr);
  }

  private async importWord(bytes: Uint8Array, pdf: { readonly url: string }, ocr: Promise<string>): Promise<void> {
    const { promises: files } = shellBridge.system.files;
    const path = await shellBridge.tmp.file({ postfix: '.docx' });
    try {
      await files.writeFile(path, bytes);
      await this.importApplication(path, pdf, ocr);
    } finally {
      await files.unlink(path);
    }
  }

  /** The new document's window loads the drawings out of the PDF, with the text that was recognised meanwhile. */
  private async importApplication(
    path: string,
    pdf: { readonly url: string } | { readonly filePath: string },
    ocr: Promise<string> | undefined,
  ): Promise<void> {
    const { owner, file, systemMessage } = this.services;
    const isUsDocument = this.isUS;
    const { convertDocxToQv } = await import('../../docx-import/convert-docx.ts');
    const conversion = convertDocxToQv(path, {
      owner,
      systemMessage,
      chemistry: { isChemDrawJsEnabled: false },
      largeFileMessage: 'This publication may take a while to process and convert. Please wait...',
    });
    try {
      const [{ blob, notices }, operationLocation] = await Promise.all([conversion, ocr]);
      const notice = notices.join(' ');
      const request: PdfFiguresRequest = {
        ...pdf,
        ...(operationLocation && { operationLocation }),
        isUsDocument,
        ...(notice && { notice }),
      };
      await file.newFile.perform('drafting', {
        initialDataBlob: blob,
        onRenderedEvent: ['application-import:load-pdf-figures', JSON.stringify(request)],
      });
    } finally {
      // the text recognition may have failed while the conversion went on
      conversion.then(({ message }) => message?.dismiss()).catch(() => {});
    }
    await shellBridge.invokeIpcCommand('requestClose');
  }

  private startAzureOcr(pdf: string | File): Promise<string> {
    const { api, appConfig } = this.services;
    const read = async (): Promise<Blob> => {
      if (typeof pdf !== 'string') return pdf;
      const response = await api.fetch(pdf);
      if (!response.ok) throw new Error(`Failed to fetch PDF from URL: ${pdf}`);
      return response.blob();
    };
    const start = async () =>
      fetchOcrOperationLocation(api.fetch, appConfig.urls.azureAi!, new Uint8Array(await (await read()).arrayBuffer()));
    const ocr = start();
    ocr.catch(() => {}); // it is awaited later, with the conversion
    return ocr;
  }

  private refuse(message: string): void {
    this.services.systemMessage.error(message);
  }
  private async reportFailure(run: () => Promise<void>): Promise<void> {
    try {
      await run();
    } catch (error) {
      captureException(error);
      this.services.systemMessage.error(IMPORT_FAILED);
    }
  }
}
