/** What all pages of the tools window use: the document, and the way from page to page. */
import Controller, { inject as controller } from '@ember/controller';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type AppConfigService from '../../services/app-config.ts';
import type { InventionController } from '../invention-controller.ts';
import { childOf, shownSettings, shownToolsPages } from './tools-pages.ts';

export class ToolsController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service declare readonly router: RouterService;

  get windowSyncingManager() {
    return this.inventionController.windowSyncingManager;
  }
  get services() {
    return this.inventionController.services;
  }

  get pages() {
    return shownToolsPages(this.inventionController);
  }
  get settings() {
    return shownSettings(this.inventionController);
  }
  get shownPage(): string {
    return childOf('invention.tools', this.router.currentRouteName);
  }
  get shownSettings(): string {
    return childOf('invention.tools.settings', this.router.currentRouteName);
  }

  showPage = (id: string): void => void this.router.transitionTo(`invention.tools.${id}`);
  showSettings = (id: string): void => void this.router.transitionTo(`invention.tools.settings.${id}`);
}
