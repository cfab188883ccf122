/** Where a drawings window begins: on the first figure, or on the page that adds it. */
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { ServicesRoute } from '../drafting/tools/services-route.ts';
import { drawingsRoutes } from './routes.ts';

export class DrawingsIndexRoute extends ServicesRoute {
  @service declare readonly router: RouterService;

  override redirect({ drawings }: ServicesManager): void {
    const [figure] = drawings.figures;
    if (figure) this.router.replaceWith(drawingsRoutes.sheet, { queryParams: { figure: figure.id } });
  }
}
