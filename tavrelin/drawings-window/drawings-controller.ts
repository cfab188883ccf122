/** What the pages of a drawings window share: the style of new cells, and what is done with whole sheets. */
import Controller, { inject as controller } from '@ember/controller';
import { getOwner } from '@ember/owner';
import { service } from '@ember/service';
import { task } from 'ember-concurrency';
import { Modals } from '../../tolvenic/modals.ts';
import { captureException } from '../common/report.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { MemoryFilesystem } from '../document-services/storage/memory-filesystem.ts';
import type { InventionController } from '../drafting/invention-controller.ts';
import { copySheetsToFilesystem } from '../drawings/figures/sheet-copies.ts';
import type { Figure } from '../drawings/figures/figure.ts';
import type { Sheet } from '../drawings/figures/sheet.ts';
import { StickySettings } from '../drawings/figures/sticky-settings.ts';
import type FileService from '../services/file.ts';
import type MetricsService from '../services/metrics.ts';
import type SystemMessageService from '../services/system-message.ts';
import type { DrawingImports } from './actions/common-actions.ts';
import { DrawingFunctions } from './imports/drawing-functions.ts';
import type { DrawingsSheetController } from './sheet-controller.ts';

interface DrawingsDialogs {
  deleteSheets: { readonly sheets: readonly Sheet[]; readonly figuresText: string };
}

export class DrawingsController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @controller('invention.drawings.sheet') declare private readonly sheetController: DrawingsSheetController;
  @service('file') declare readonly fileService: FileService;
  @service('system-message') declare readonly systemMessage: SystemMessageService;
  @service declare readonly metrics: MetricsService;

  readonly stickySettings = new StickySettings();
  readonly modals = new Modals<DrawingsDialogs>();
  readonly drawingFunctions = new DrawingFunctions(getOwner(this)!, () => this.services);

  get services(): ServicesManager {
    return this.inventionController.services;
  }
  get imports(): DrawingImports {
    const { features } = this.inventionController;
    return { ...this.drawingFunctions.api, ...(features.ToolsWindowDraftingLibrary && { openDraftingLibrarySheets: this.openLibrary }) };
  }
  private openLibrary = (): void => {
    const { openWindow, router } = this.inventionController;
    const urlPath = router.urlFor('invention.tools.drafting-library', { queryParams: { pivot: 'figures' } });
    openWindow.perform({ type: 'tools', urlPath }).catch(captureException);
  };

  /** With the rest of their groups, behind the last sheet. */
  duplicateSheets = task(async (sheets: readonly Sheet[]): Promise<readonly Sheet[]> => {
    const { services } = this;
    const copies = new MemoryFilesystem();
    copySheetsToFilesystem(services, sheets, copies, { ignoreExternalParts: true });
    return services.inTurn(async () => {
      const { length } = services.drawings.sheets;
      await services.merge(copies, { skipTagging: true });
      return services.drawings.sheets.slice(length);
    });
  });

  /** Asks first: it can't be undone. */
  deleteSheets = (sheets: readonly Sheet[]): void => {
    const figures = sheets.flatMap((sheet) => sheet.figures);
    const isOne = sheets.length === 1 && figures.length === 1;
    const labels = figures.map(({ label }) => label).join(', ');
    this.modals.open('deleteSheets', { sheets, figuresText: `${labels} ${isOne ? 'and its description' : 'and their descriptions'}` });
  };

  /** The page goes on with the figure that stood next to those. */
  confirmDeleteSheets = (sheets: readonly Sheet[]): void => {
    const { sheetController, services } = this;
    const { figures, sheets: all } = services.drawings;
    const isStaying = ({ sheet }: Figure) => !sheets.includes(sheet);
    const place = figures.indexOf(sheetController.activeFigure!);
    const next = figures.slice(place).find(isStaying) ?? figures.findLast(isStaying);
    this.modals.close();
    if (next) sheetController.uiController.activeFigure = next;
    for (const sheet of sheets) if (all.includes(sheet)) sheet.delete(); // another window may have been first
    this.metrics.trackEvent({ event: 'v2.drawings.deleteSheetModalConfirmed' });
  };

  /** As a document of their own. */
  exportSheets = async (sheets: readonly Sheet[]): Promise<void> => {
    const copies = new MemoryFilesystem();
    try {
      copySheetsToFilesystem(this.services, sheets, copies);
      await this.fileService.exportFilesystem.perform(copies, 'drawing');
    } catch (error) {
      captureException(error);
      this.systemMessage.error('The sheets could not be exported.');
    }
  };
}
