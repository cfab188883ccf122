/** Reads the reference signs printed in pictures, and puts the document's part numbers and figure labels over them. */
import type Owner from '@ember/owner';
import { dropTask } from 'ember-concurrency';
import { captureException } from '../common/report.ts';
import type { ElementCell } from '../drawings/cells/cell.ts';
import { AddCellsOperation } from '../drawings/changes/add-delete-cells.ts';
import { trackCellChangeOperation } from '../drawings/changes/cell-operations.ts';
import {
  findFiguresInAzureOcrPage,
  mapOntoElement,
  replaceFigureLabels,
  replacePartNumberLabels,
} from '../drawings/exchange/ocr-labels.ts';
import { fetchOcrOperationLocation, fetchOcrResults } from '../llm/ai-proxy-client.ts';
import type ApiService from '../services/api.ts';
import type AppConfigService from '../services/app-config.ts';
import type { SheetPage } from './sheet-page.ts';

const FAILED = 'Unable to identify part references in the image. Please try again and contact Kelvo support if the problem persists.';

export class PartRecognition {
  private readonly page: SheetPage;
  private readonly api: ApiService;
  private readonly appConfig: AppConfigService;

  constructor(owner: Owner, page: SheetPage) {
    this.page = page;
    this.api = owner.lookup('service:api') as ApiService;
    this.appConfig = owner.lookup('service:app-config') as AppConfigService;
  }

  /** The organisation's server reads the pictures. */
  get enableIdentifyPartReferences(): boolean {
    return !!this.appConfig.urls.azureAi;
  }
  get selectedImages(): readonly ElementCell[] {
    return this.page.paper.selectedElements.filter(isPicture);
  }

  ocrAllImagesOnAllSheets = (): Promise<void> =>
    this.run.perform(this.page.services.drawings.sheets.flatMap(({ canvas }) => canvas.elements.filter(isPicture)));
  ocrSelectedImages = (): Promise<void> => this.run.perform(this.selectedImages);

  /** Drops a second start: all numbers would be there twice. A picture that can't be read does not stop the others. */
  private run = dropTask(async (images: readonly ElementCell[]): Promise<void> => {
    const { systemMessage } = this.page;
    const message = systemMessage.loading({ body: 'Identifying part references...', includeBackdrop: false });
    let [found, failures] = [0, 0];
    for (const image of images)
      try {
        found += await this.ocrImage(image);
      } catch (error) {
        captureException(error);
        failures++;
      }
    message.dismiss();
    if (failures) systemMessage.error(FAILED);
    else if (!found) systemMessage.info('No part references were found.');
    else
      systemMessage.success({
        body: 'Verify the figure and part labels are correctly placed.',
        action: { text: 'Review Parts', fn: () => (this.page.isInOcrReviewMode = true) },
      });
  });

  /** Gives how many signs it found. */
  private async ocrImage(image: ElementCell): Promise<number> {
    const { services } = this.page;
    const { azureAi } = this.appConfig.urls;
    const picture = services.media.getMediaFile(image.imageData!.hash!);
    if (!picture) return 0;
    const job = await fetchOcrOperationLocation(this.api.fetch, azureAi!, picture.arrayBuffer);
    const { analyzeResult } = await fetchOcrResults(this.api.fetch, job, azureAi!);
    const [page] = analyzeResult?.pages ?? [];
    if (!page) throw new Error(FAILED);
    return services.inTurn(() => this.label(image, page));
  }

  private label(image: ElementCell, page: Parameters<typeof mapOntoElement>[0]): number {
    const { services, undoStack } = this.page;
    // the user may have gone on drawing
    const figure = services.drawings.figures.find(({ id }) => id === image.figureId);
    if (!figure || !image.graph) return 0;
    const { sheet } = figure;
    const map = mapOntoElement(page, image);
    const captions = findFiguresInAzureOcrPage(page, sheet.figures);
    const labels = captions.map((caption) => caption.figure.element);
    const moved = trackCellChangeOperation(figure, labels, ['position', 'size', 'fillStyle', 'ocrConfidence'], () =>
      replaceFigureLabels(captions, map),
    );
    if (moved) undoStack.add(moved);
    const added = replacePartNumberLabels(services, page, sheet, map, captions, figure);
    for (const [owner, cells] of Map.groupBy(added, ({ cell }) => sheet.figures.find(({ id }) => id === cell.figureId)!))
      undoStack.add(new AddCellsOperation(owner, cells));
    return captions.length + added.length;
  }
}

const isPicture = ({ imageData }: ElementCell): boolean => !!imageData?.hash;
