/** Takes the drawing sheets of an imported publication out of its PDF and puts them behind the new document's figures. */
import type { LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import type { PdfFiguresRequest } from '../../../shell/ipc/events.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { StatusMessageOptions, SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { importFiguresWithOcr } from '../../drawings/exchange/ocr-figures.ts';
import { PatentPdfPreview } from '../../drawings/exchange/patent-pdf-preview.ts';
import { fetchOcrResults } from '../../llm/ai-proxy-client.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';

interface Host {
  readonly services: ServicesManager;
  readonly api: ApiService;
  readonly appConfig: AppConfigService;
  readonly systemMessage: SystemMessages;
  /** Opens the drawings window, with all that was read from the pictures marked. */
  readonly reviewParts: () => void;
}

const NO_FIGURES = 'The text has been imported. The drawings of the PDF have to be added by hand.';

export async function loadPdfFigures({ services, api, appConfig, systemMessage, reviewParts }: Host, payload: string): Promise<void> {
  const { drawings } = services;
  // a window that is loaded again gets the request again
  if (drawings.cells.some((cell) => cell.isElement && cell.isLocked && cell.shape === 'backgroundImage')) return;
  const request = JSON.parse(payload) as PdfFiguresRequest;
  const { operationLocation, notice } = request;
  const withNotice = (text: string) => [text, notice].filter((part) => part).join(' ');
  /** Drawings without labels are better than none. */
  const fetchText = (job: string): Promise<LayoutResult | undefined> =>
    fetchOcrResults(api.fetch, job, appConfig.urls.azureAi!).then(
      ({ analyzeResult }) => analyzeResult,
      captureException as () => undefined,
    );
  const message = systemMessage.loading({ body: 'Finishing loading figure data...', includeBackdrop: false });
  try {
    const preview = new PatentPdfPreview({ apiService: api, figFinderUrl: appConfig.urls.figFinder, input: '' });
    const ocr = operationLocation ? await fetchText(operationLocation) : undefined;
    await loadPdf(preview, request, ocr);
    if (!preview.selectedPages.size) return void systemMessage.info(withNotice(NO_FIGURES));

    const isComplete = await services.inTurn(async () => {
      const isComplete = await importFiguresWithOcr(services, preview, ocr);
      drawings.importedFiguresNeedReview = true;
      return isComplete;
    });
    const show = (body: string): StatusMessageOptions => ({ body: withNotice(body), action: { text: 'Review Parts', fn: reviewParts } });
    if (isComplete) systemMessage.success(show('Figures loaded successfully. Verify the figure and part labels are correctly placed.'));
    else
      systemMessage.info(
        show('Figures loaded successfully however the OCR data was incomplete. Please verify the figure labels are correctly placed.'),
      );
  } catch (error) {
    systemMessage.error(withNotice(NO_FIGURES));
    throw error;
  } finally {
    message.dismiss();
  }
}

async function loadPdf(preview: PatentPdfPreview, request: PdfFiguresRequest, ocr: LayoutResult | undefined): Promise<void> {
  if ('url' in request)
    return request.isUsDocument ? preview.loadUsPdfFromUrl(request.url, true, ocr) : preview.loadEpPdfFromUrl(request.url, true, ocr);
  const bytes = await shellBridge.system.files.promises.readFile(request.filePath);
  return preview.loadPdf(new File([bytes as BlobPart], 'file.pdf', { type: 'application/pdf' }), true);
}
