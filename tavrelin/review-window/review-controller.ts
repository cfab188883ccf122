/** Every window of a review: its File menu, and the ways in which the reviewed text leaves it. */
import Controller from '@ember/controller';
import { getOwner } from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { task } from 'ember-concurrency';
import { AppMenuFactoryResource } from '../common/menus/app-menu-factory-resource.ts';
import { command } from '../common/menus/menu-command.ts';
import type { MenuItem } from '../common/menus/menu-item.ts';
import { separator } from '../editor/actions/editor-action-manager.ts';
import type AppConfigService from '../services/app-config.ts';
import type FileService from '../services/file.ts';
import type MetricsService from '../services/metrics.ts';
import type SystemMessageService from '../services/system-message.ts';
import type { DocumentModel } from '../text-window/document-route.ts';
import { WindowCommands } from '../text-window/window-commands.ts';

export class ReviewController extends Controller {
  declare model: DocumentModel;
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service('file') declare readonly fileService: FileService;
  @service('system-message') declare readonly messages: SystemMessageService;
  @service declare readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;

  private readonly commands = new WindowCommands(getOwner(this)!, () => this.windowSyncingManager);
  readonly openWindow = this.commands.openWindow;
  readonly appMenuBuilder = new AppMenuFactoryResource(getOwner(this)!, (screen) => ({
    appMenu: [this.fileMenu, ...(screen?.appMenu ?? []), this.toolsMenu],
    overrides: screen?.overrides ?? [],
  }));

  get windowSyncingManager() {
    return this.model.windowSyncingManager;
  }
  get services() {
    return this.windowSyncingManager.services;
  }
  get styleRules(): string | undefined {
    return this.windowSyncingManager.stylesGenerator?.styleRules?.join('\n');
  }

  private get hasText() {
    return { enabled: !!this.services.review.sourceFileFormat };
  }
  private get fileMenu(): MenuItem {
    const { fileService: file, hasText } = this;
    return {
      label: 'File',
      submenu: [
        command('Open', () => file.openFile.perform(), { id: 'openFile', accelerator: 'CommandOrControl+O' }),
        { label: 'New Window', id: 'newWindow', enabled: false },
        command('Close', () => file.closeFile(), { accelerator: 'CommandOrControl+W' }),
        separator,
        command('Save', () => this.commands.save(), { id: 'saveFile', accelerator: 'CommandOrControl+S', ...hasText }),
        command('Save As...', () => this.commands.save('as'), { id: 'saveFileAs', accelerator: 'CommandOrControl+Shift+S', ...hasText }),
        separator,
        command('Export to Word', () => this.exportToWord.perform(), { id: 'exportToWord', ...hasText }),
        command('Open as Preparation File', () => this.openInPreparation.perform(), { id: 'openAsPreparation', ...hasText }),
      ],
    };
  }

  /** The way back to a tools window that was closed. */
  private get toolsMenu(): MenuItem {
    const open = () => this.openWindow.perform({ type: 'tools', urlPath: this.router.urlFor('review.tools.overview') });
    return { label: 'Tools', submenu: [command('Proofreading Overview...', open, { id: 'tools_proofreadingOverview', ...this.hasText })] };
  }

  readonly exportToWord = task(async (): Promise<void> => {
    const { exportReview } = await import('./review-export.ts');
    await this.tellFailure('Could not export the document.', () => exportReview(this));
  });

  readonly openInPreparation = task(async (): Promise<void> => {
    const { openAsApplication } = await import('./review-export.ts');
    await this.tellFailure('Could not open the document as an application.', () => openAsApplication(this));
  });

  private async tellFailure(failure: string, run: () => Promise<unknown>): Promise<void> {
    const message = this.messages.loading();
    try {
      await run();
    } catch (error) {
      this.messages.error(failure);
      throw error;
    } finally {
      message.dismiss();
    }
  }
}
