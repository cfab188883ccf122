/** Opens the page of a figure. Its own sheet is drawn at once, the others while the window is idle. */
import Route from '@ember/routing/route';
import { service } from '@ember/service';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { InventionModel } from '../drafting/invention-controller.ts';
import { loadDrawingFonts } from '../drawings/canvas/load-fonts.ts';
import type { DrawingsService } from '../drawings/figures/drawings-service.ts';
import type { Sheet } from '../drawings/figures/sheet.ts';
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
    drawSheets(drawings, drawings.sheets);
    const shapes = drawings.sheets.flatMap(({ canvas }) => canvas.elements.map(({ shape }) => shape));
    this.metrics.trackEvent({
      event: 'v2.drawings.loaded',
      sheetCount: drawings.sheets.length,
      figureCount: drawings.figures.length,
      stencilsUsed: Object.fromEntries(Array.from(Map.groupBy(shapes, String), ([shape, { length }]) => [shape, length])),
    });
  }
}

/** One after the other, so that thumbnails that are asked for meanwhile come first. */
function drawSheets(drawings: Pick<DrawingsService, 'sheets'>, [sheet, ...others]: readonly Sheet[]): void {
  if (!sheet) return;
  drawWhenIdle(() => {
    if (drawings.sheets.includes(sheet)) void sheet.paper;
    drawSheets(drawings, others);
  });
}
