/** What all pages of the tools window use: the document, and the way from page to page. */
import Controller, { inject as controller } from '@ember/controller';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { editChemicalStructure } from '../../editor/media/edit-chemical-structure.ts';
import type { OpenChemicalDataEvent } from '../../editor/media/open-chemical-data-event.ts';
import type AppConfigService from '../../services/app-config.ts';
import { builtScreens } from '../built-screens.ts';
import type { InventionController } from '../invention-controller.ts';
import { childOf, shownSettings, shownToolsPages } from './tools-pages.ts';

export class ToolsController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service declare readonly router: RouterService;
  @service('system-message') declare private readonly systemMessage: SystemMessages;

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

  /** Opens the structure of a picture that was double-clicked. */
  openChemicalData = (event: Event): void => {
    const hasEditor = !!this.inventionController.features.ChemDrawJS && builtScreens.has('chemdraw-editor');
    editChemicalStructure(this.services, this.systemMessage, hasEditor, event as OpenChemicalDataEvent).catch(captureException);
  };

  showPage = (id: string): void => void this.router.transitionTo(`invention.tools.${id}`);
  showSettings = (id: string): void => void this.router.transitionTo(`invention.tools.settings.${id}`);
}
