/** The PDF of a published patent. It turns sideways pages upright and selects the drawing sheets by itself. */
import type { LayoutPage, LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import type { DrawingSheetRange } from '../../../lib/service-interfaces/publications.ts';
import { JOB_POLL_INTERVAL_MS, jobTimeouts, type ServerJob, type ServerJobState } from '../../../lib/service-interfaces/server-job.ts';
import { ipDataRequest } from '../../common/outside/ip-data.ts';
import { plainFetch } from '../../common/outside/plain-fetch.ts';
import { pollingFetch } from '../../common/outside/polling-fetch.ts';
import { PdfPreview } from './pdf-preview.ts';

interface PatentSource {
  /** Adds the credentials that each address needs. */
  readonly apiService: { readonly fetch: typeof globalThis.fetch };
  /** Without it, the texts of the PDF tell where the drawings are. */
  readonly figFinderUrl: string | undefined;
  /** As the user typed it. */
  readonly input: string;
  readonly publicationNumber?: string | undefined;
  readonly patentTitle?: string | undefined;
}

type Range = DrawingSheetRange | undefined;

/** The heading of a drawing sheet stands above it. In points. */
const HEADING = 100;
/** Line numbers stand left of it. In inches. */
const TEXT_MARGIN = 0.8;

export class PatentPdfPreview extends PdfPreview {
  override readonly cropsToDrawingArea = true;
  readonly publicationNumber: string | undefined;
  readonly patentTitle: string | undefined;
  private readonly fetch: typeof globalThis.fetch;
  private readonly figFinderUrl: string | undefined;

  constructor({ apiService, figFinderUrl, input, publicationNumber, patentTitle }: PatentSource) {
    super(publicationNumber && publicationNumber !== input ? `${input} (${publicationNumber})` : input);
    [this.fetch, this.figFinderUrl] = [apiService.fetch, figFinderUrl];
    [this.publicationNumber, this.patentTitle] = [publicationNumber, patentTitle];
  }

  async loadUsPdfFromUrl(url: string, skipImages = false, ocr?: LayoutResult): Promise<void> {
    const found = ocr ? sheetRangeFromOcr(ocr) : this.findFigures(url);
    await this.load(
      () => this.fetch(url),
      skipImages,
      async () => {
        try {
          return await found;
        } catch {
          this.manuallyFindFigs();
          return undefined;
        }
      },
    );
  }

  /** `path` at the IP-data service. */
  loadEpPdfFromUrl(path: string, skipImages = false, ocr?: LayoutResult): Promise<void> {
    const request = ipDataRequest(path, 'application/pdf');
    return this.load(
      () => plainFetch(request),
      skipImages,
      () => ocr && figureRangeFromOcr(ocr),
    );
  }

  private async load(download: () => Promise<Response>, skipImages: boolean, findRange: () => Range | Promise<Range>): Promise<void> {
    const response = await download().catch(() => undefined);
    if (!response?.ok)
      return this.error(`There was an error fetching the pdf for patent ${this.title}. Please try again or contact Kelvo support.`);
    await this.loadPdf(new File([await response.blob()], 'patent.pdf', { type: 'application/pdf' }), skipImages);
    this.selectedPages.clear();
    await this.findLandscapePages();
    const range = await findRange();
    if (range) this.selectPages(range.start, range.end);
  }

  /** Both included; never beyond the PDF. */
  selectPages(start: number, end: number): void {
    for (let page = Math.max(start, 1); page <= Math.min(end, this.pdfContent.length); page++) this.selectedPages.add(page);
  }

  private findFigures(url: string): Promise<DrawingSheetRange> {
    const body = new FormData();
    body.set('url', url);
    const found = this.figFinderUrl
      ? this.fetch(this.figFinderUrl, { method: 'POST', body }).then((answer) => this.fetchFigFinderResults(answer))
      : Promise.reject(new Error('No figure finder configured'));
    found.catch(() => {}); // it is awaited once the PDF has loaded
    return found;
  }

  async fetchFigFinderResults(answer: Response): Promise<DrawingSheetRange> {
    if (!answer.ok) throw new Error('Fig finder response failed');
    const { path, result = await this.waitForFigures(path) } = (await answer.json()) as ServerJob;
    const found = await this.fetch(result!);
    if (!found.ok) throw new Error('Fig finder result failed');
    return (await found.json()) as DrawingSheetRange;
  }

  private async waitForFigures(path: string): Promise<string | undefined> {
    const isDone = async (response: Response) => ((await response.json()) as ServerJobState).state === 'SUCCESS';
    const limits = { pollInterval: JOB_POLL_INTERVAL_MS, maxMs: jobTimeouts.figFinder };
    const state = await pollingFetch(() => this.fetch(path), isDone, limits);
    return ((await state.json()) as ServerJobState).result;
  }

  manuallyFindFigs(): void {
    for (const [index, texts] of this.pdfContent.entries())
      if (texts.some(({ str, y }) => y < HEADING && str.trim().toLowerCase().includes('sheet'))) this.selectedPages.add(index + 1);
  }

  async findLandscapePages(): Promise<void> {
    for (const [index, texts] of this.pdfContent.entries()) {
      const words = texts.filter(({ str }) => str.trim().length > 1);
      if (words.filter(({ width, height }) => width < height).length > words.length / 2) await this.rotatePage(index + 1);
    }
  }

  /** Upright or turned by a quarter, back and forth. */
  override async rotatePage(page: number): Promise<void> {
    const wasTurned = this.rotatedPages.delete(page);
    if (!wasTurned) this.rotatedPages.set(page, 90);
    await this.rotatePageImage(page, wasTurned ? -90 : 90);
  }
}

/** "Sheet 2 of 7" on more than one page. */
export function sheetRangeFromOcr({ pages }: LayoutResult): Range {
  const range = rangeOf(pages, ({ lines }) => lines.some(({ content }) => /sheet \d+ of \d+/i.test(content)));
  return range && range.start < range.end ? range : undefined;
}

/** Pages with a caption of their own, but not those of the text, which have numbered lines. */
export function figureRangeFromOcr({ pages }: LayoutResult): Range {
  return rangeOf(pages, ({ lines, words }) => {
    const margin = words.filter(({ polygon }) => polygon[0]! < TEXT_MARGIN);
    if (margin.length && margin.every(({ content }) => /^\d{1,2}$/.test(content))) return false;
    return lines.some(({ content }) => /^fig(?:ure)?\.?\s+(\d{1,3}[A-Z]?)$/i.test(content));
  });
}

function rangeOf(pages: readonly LayoutPage[], isWanted: (page: LayoutPage) => boolean): Range {
  const start = pages.findIndex(isWanted) + 1;
  return start ? { start, end: pages.findLastIndex(isWanted) + 1 } : undefined;
}
