/** Opens the page of a figure. Only its own sheet is drawn: a paper for each of sixty would take 300 MB. */
import Route from '@ember/routing/route';
import { service } from '@ember/service';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { DocumentModel } from '../text-window/document-route.ts';
import { loadDrawingFonts } from '../drawings/canvas/load-fonts.ts';
import type MetricsService from '../services/metrics.ts';

export class DrawingsSheetRoute extends Route {
  @service declare readonly metrics: MetricsService;

  private get services(): ServicesManager {
    return (this.modelFor('invention') as DocumentModel).windowSyncingManager.services;
  }

  /** Texts would break elsewhere in another font. */
  override async model(): Promise<void> {
    await loadDrawingFonts();
  }

  override activate(): void {
    const { drawings } = this.services;
    const shapes = drawings.sheets.flatMap(({ canvas }) => canvas.elements.map(({ shape }) => shape));
    this.metrics.trackEvent({
      event: 'v2.drawings.loaded',
      sheetCount: drawings.sheets.length,
      figureCount: drawings.figures.length,
      stencilsUsed: Object.fromEntries(Array.from(Map.groupBy(shapes, String), ([shape, { length }]) => [shape, length])),
    });
  }
}
