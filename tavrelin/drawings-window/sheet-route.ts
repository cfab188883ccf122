/** Opens the page of a figure. Its own sheet is drawn at once, the others while the window is idle. */
import Route from '@ember/routing/route';
import { service } from '@ember/service';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { InventionModel } from '../drafting/invention-controller.ts';
import { loadDrawingFonts } from '../drawings/canvas/load-fonts.ts';
import type MetricsService from '../services/metrics.ts';
import { drawWhenIdle } from './draw-when-idle.ts';

export class DrawingsSheetRoute extends Route {
  @service declare readonly metrics: MetricsService;

  private get services(): ServicesManager {
    return (this.modelFor('invention') as InventionModel).windowSyncingManager.services;
  }

  /** Texts would break elsewhere in another font. */
  override async model(): Promise<void> {
    await loadDrawingFonts();
  }

  override activate(): void {
    const { drawings } = this.services;
    for (const sheet of drawings.sheets) drawWhenIdle(() => void (drawings.sheets.includes(sheet) && sheet.paper));
    const shapes = drawings.sheets.flatMap(({ canvas }) => canvas.elements.map(({ shape }) => shape));
    this.metrics.trackEvent({
      event: 'v2.drawings.loaded',
      sheetCount: drawings.sheets.length,
      figureCount: drawings.figures.length,
      stencilsUsed: Object.fromEntries(Array.from(Map.groupBy(shapes, String), ([shape, { length }]) => [shape, length])),
    });
  }
}
