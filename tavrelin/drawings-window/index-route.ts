/** Where a drawings window begins: on the first figure, or on the page that adds it. */
import Route from '@ember/routing/route';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { InventionModel } from '../drafting/invention-controller.ts';
import { drawingsRoutes } from './routes.ts';

export class DrawingsIndexRoute extends Route {
  @service declare readonly router: RouterService;

  get services(): ServicesManager {
    return (this.modelFor('invention') as InventionModel).windowSyncingManager.services;
  }

  override model(): ServicesManager {
    return this.services;
  }

  override redirect({ drawings }: ServicesManager): void {
    const [figure] = drawings.figures;
    if (figure) this.router.replaceWith(drawingsRoutes.sheet, { queryParams: { figure: figure.id } });
  }
}
