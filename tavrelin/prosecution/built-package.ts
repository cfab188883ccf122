/** A package that was built: the way from page to page, and back to the steps that built it. US and EP extend it. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { FileTypeName, OpenWindowOptions } from '../../shell/ipc/document-windows.ts';
import type { Vorlane } from '../../tolvenic/page-services.ts';
import type { AppMenuFactoryResource } from '../common/menus/app-menu-factory-resource.ts';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type FileService from '../services/file.ts';
import type MetricsService from '../services/metrics.ts';
import type { PackageNavigation, PackagePage } from './package-pages.gts';
import { DirtyPromptModal } from './package-viewer/dirty-prompt-modal.gts';

/** What the pages ask of their window. */
export interface PackageWindow {
  readonly fileType: FileTypeName;
  readonly appMenuBuilder: AppMenuFactoryResource;
  readonly openWindow: { perform(options: OpenWindowOptions): Promise<unknown> };
  /** False when the user has cancelled it. */
  readonly save: () => Promise<boolean>;
}

export abstract class BuiltPackage {
  @service('file') declare protected readonly fileService: FileService;
  @service declare protected readonly metrics: MetricsService;
  @service declare protected readonly router: RouterService;
  @service('system-message') declare protected readonly messages: SystemMessages;
  @service declare protected readonly vorlane: Vorlane;

  readonly window: PackageWindow;
  /** Leads to its pages. */
  protected abstract readonly route: string;
  protected abstract readonly pages: readonly PackagePage[];
  /** The last step that built it. */
  protected abstract readonly lastStep: string;
  /** Forgets what was built. */
  protected abstract clear(): unknown;

  constructor(owner: Owner, window: PackageWindow) {
    setOwner(this, owner);
    this.window = window;
  }

  get navigation(): PackageNavigation {
    const { pages, route, router } = this;
    return {
      pages,
      shownId: (router.currentRouteName ?? '').slice(route.length + 1),
      show: (id) => router.transitionTo(`${route}.${id}`),
      openWindow: (id) => this.openWindow({ type: 'prosecution', urlPath: router.urlFor(`${route}.${id}`) }),
    };
  }
  readonly openWindow = (options: OpenWindowOptions): void => void this.window.openWindow.perform(options).catch(captureException);

  readonly goBack = async (): Promise<void> => {
    const { goBackToPackageBuilder } = this;
    const isSaved = !(await shellBridge.invokeIpcCommand('hasUnsavedChanges'));
    if (isSaved) await goBackToPackageBuilder(false);
    else this.vorlane.render(DirtyPromptModal, { goBackToPackageBuilder });
  };
  /** The document then has no file, so that the old one stays. */
  private readonly goBackToPackageBuilder = async (save: boolean): Promise<void> => {
    if (save && !(await this.window.save())) return;
    await this.fileService.disassociateFilePath();
    await this.clear();
    this.router.transitionTo(this.lastStep);
  };
  readonly newFile = (): void => void this.fileService.newFile.perform(this.window.fileType).catch(captureException);
}
