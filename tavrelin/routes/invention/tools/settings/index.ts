import Route from '@ember/routing/route';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';

export default class SettingsIndexRoute extends Route {
  @service declare private readonly router: RouterService;

  override beforeModel(): void {
    this.router.replaceWith('invention.tools.settings.document-styles');
  }
}
