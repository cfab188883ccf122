/** Finds published patents by their numbers, and loads their PDFs side by side. What goes wrong with one is said on that one. */
import { trackedMap } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import { dropTask } from 'ember-concurrency';
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { lookUpPublications, type FoundPublication } from '../../drafting/import-application/publication-search.ts';
import { PatentPdfPreview } from '../../drawings/exchange/patent-pdf-preview.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';

interface Services {
  readonly api: ApiService;
  readonly appConfig: AppConfigService;
  readonly systemMessage: SystemMessages;
}

export class PatentSearch {
  private readonly services: Services;
  @tracked numberInput = '';
  /** By title, in the order in which they were found. */
  readonly pdfPreviewsMap = trackedMap<string, PatentPdfPreview>();

  constructor(services: Services) {
    this.services = services;
  }

  /** "US 2020/0123456 A1" is one number. */
  get patentNumbers(): readonly string[] {
    const joined = this.numberInput.replaceAll(/\b([A-Z]{2})\s+(?=\d)/gi, '$1').replaceAll(/(\d)\s+(?=[A-Z]\d?(?!\S))/gi, '$1');
    return joined.split(/\s+/).filter(Boolean);
  }
  get pdfPreviews(): readonly PatentPdfPreview[] {
    return [...this.pdfPreviewsMap.values()];
  }
  get hasPreviews(): boolean {
    return this.pdfPreviewsMap.size > 0;
  }
  get selectedPagesCount(): number {
    return this.pdfPreviews.reduce((sum, { selectedPages }) => sum + selectedPages.size, 0);
  }
  get totalDocumentCount(): number {
    return this.pdfPreviews.filter(({ pageCount }) => pageCount).length;
  }

  remove = (preview: PatentPdfPreview): void => void this.pdfPreviewsMap.delete(preview.title);

  /** Drops a second search while one goes on: both would load the same PDFs. */
  searchForVariraz = dropTask(async (): Promise<void> => {
    const { patentNumbers } = this;
    if (!patentNumbers.length) return;
    const message = this.services.systemMessage.loading('Locating patent data...');
    try {
      const found = await this.findPublications(patentNumbers);
      if (found) await Promise.all(this.addPreviews(patentNumbers, found).map((preview) => this.load(preview)));
    } catch (error) {
      captureException(error, { message: 'Failed to import patent drawings' });
    } finally {
      message.dismiss();
    }
  });

  private async findPublications(numbers: readonly string[]): Promise<readonly FoundPublication[] | undefined> {
    const { api, appConfig, systemMessage } = this.services;
    try {
      return await lookUpPublications(api.fetch, appConfig.urls.googleParseService!, numbers);
    } catch (error) {
      captureException(error);
      const what = `publication number${numbers.length > 1 ? 's' : ''}`;
      systemMessage.error(`There was an error finding the ${what}. Please try again or contact Kelvo support.`);
      return undefined;
    }
  }

  /** Gives those to load: each publication once, under whatever numbers it was asked for. */
  private addPreviews(numbers: readonly string[], found: readonly FoundPublication[]): PatentPdfPreview[] {
    const { api, appConfig } = this.services;
    const loaded = new Set(this.pdfPreviews.flatMap(({ pdf, publicationNumber }) => (pdf && publicationNumber) || []));
    return found.flatMap(({ publicationNumber, title: patentTitle }, index) => {
      const figFinderUrl = appConfig.urls.figFinder;
      const created = new PatentPdfPreview({ apiService: api, figFinderUrl, input: numbers[index]!, publicationNumber, patentTitle });
      const preview = this.pdfPreviewsMap.get(created.title) ?? created;
      this.pdfPreviewsMap.set(preview.title, preview);
      preview.resetAlert();
      if (!publicationNumber) preview.error('No data found for this number');
      else if (loaded.has(publicationNumber)) preview.info(`Publication ${publicationNumber} is already loaded.`);
      else {
        loaded.add(publicationNumber);
        return preview;
      }
      return [];
    });
  }

  private async load(preview: PatentPdfPreview): Promise<void> {
    const { api, appConfig } = this.services;
    const { publicationNumber, title } = preview;
    try {
      const response = await api.fetch(`${appConfig.urls.citationInspector}?${new URLSearchParams({ number: publicationNumber! })}`);
      const { cacheLink, pdfLink } = response.ok ? ((await response.json()) as CitationAnswer) : {};
      const link = cacheLink ?? pdfLink;
      if (link) return await preview.loadUsPdfFromUrl(link);
    } catch (error) {
      captureException(error, { message: `Failed api request to citation inspector for patent ${publicationNumber}` });
    }
    preview.error(`There was an error fetching data for patent ${title}. Please try again or contact Kelvo support.`);
  }
}
