/**
 * What all windows of a drafting document share: its session, its File and Tools menus, its dialogs, and the one way
 * to open another window of it. Screens inject it as the controller "invention".
 */
import { getOwner } from '@ember/owner';
import Controller from '@ember/controller';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { didCancel, task, timeout } from 'ember-concurrency';
import { modifier } from 'ember-modifier';
import { Modals } from '../../tolvenic/modals.ts';
import { AppMenuFactoryResource } from '../common/menus/app-menu-factory-resource.ts';
import { localStorageValue } from '../common/local-storage.ts';
import { captureException } from '../common/report.ts';
import { createSearchAndReplaceOverride } from '../common/menus/search-and-replace-item.ts';
import shellBridge from '../common/shell-bridge.ts';
import type { DocumentModel } from '../text-window/document-route.ts';
import { WindowCommands } from '../text-window/window-commands.ts';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import type { Filesystem } from '../document-services/storage/filesystem.ts';
import type { MergeContext, UnmergedDocxContext } from '../docx-import/merge-context.ts';
import type { EditorService } from '../editor/editor-service.ts';
import { SpecExporter } from '../export/dialog/spec-exporter.ts';
import type AppConfigService from '../services/app-config.ts';
import type FileService from '../services/file.ts';
import type MetricsService from '../services/metrics.ts';
import type SystemMessageService from '../services/system-message.ts';
import { builtScreens } from './built-screens.ts';
import { reportImageImports } from './image-import-metric.ts';
import { FileMerge } from './merge/file-merge.ts';
import { marginsFit } from './page-setup.ts';
import { fileMenu, searchRoute, toolsMenu, type MenuWindow } from './window-menus.ts';

/** The window's dialogs and what each is told. */
interface WindowDialogs {
  export: SpecExporter;
  fontWarning: undefined;
  import: undefined;
  mergeExternalFile: MergeContext;
  downloadUnmergedAnnotations: UnmergedDocxContext;
  pageSetup: { readonly isPageSizeA4: boolean };
  marginsInvalid: { readonly isPageSizeA4: boolean };
  brokenDefinitions: { readonly isMerge: boolean };
}

export class InventionController extends Controller implements MenuWindow {
  declare model: DocumentModel;
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service('system-message') declare readonly messageService: SystemMessageService;
  @service('file') declare readonly fileService: FileService;
  @service('editor') declare readonly editorService: EditorService;
  @service declare readonly metrics: MetricsService;
  @service declare readonly router: RouterService;

  /** In all windows, and after a restart. */
  @localStorageValue('hideFontWarning', false) declare hideFontWarning: boolean;
  readonly modals = new Modals<WindowDialogs>();
  readonly merge = new FileMerge(getOwner(this)!, this);
  private readonly commands = new WindowCommands(getOwner(this)!, () => this.windowSyncingManager);
  readonly openWindow = this.commands.openWindow;
  readonly signOut = this.commands.signOut;
  readonly editProfile = this.commands.editProfile;

  readonly appMenuBuilder = new AppMenuFactoryResource(getOwner(this)!, (screen) => ({
    appMenu: [fileMenu(this), toolsMenu(this), ...(screen?.appMenu ?? [])],
    overrides: [
      ...(screen?.overrides ?? []),
      ...(builtScreens.has(searchRoute) ? [createSearchAndReplaceOverride(this.router.urlFor(searchRoute))] : []),
    ],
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
  get isWriter(): boolean {
    return this.windowSyncingManager.isWriter;
  }
  get features() {
    return this.appConfig.features;
  }
  get isInReviewMode(): boolean {
    return this.services.caseData.isInReviewMode;
  }

  /** On the window's frame, once. */
  setup = modifier(() => {
    if (this.windowSyncingManager.flags.didBreakDefinitions)
      queueMicrotask(() => this.modals.open('brokenDefinitions', { isMerge: false }));
    return reportImageImports(this.editorService, this.metrics);
  });

  // Windows and files

  save = async (as?: 'as'): Promise<void> => {
    this.logPerfStats.perform().catch(captureException);
    await this.commands.save(as);
  };

  exportBlobTask = task(async (blob: Blob, name: string): Promise<string | null> => this.fileService.exportFileAs.perform(blob, name));

  reloadFile = task(async (make: () => Promise<Filesystem>): Promise<void> => this.windowSyncingManager.reloadFromFilesystem.perform(make));

  /** The document as it is now, without media that nothing uses. */
  getZippedContent = (): ZipFilesystem['zipObj'] => {
    const filesystem = new ZipFilesystem();
    this.windowSyncingManager.writeToFilesystem(filesystem, { excludeGraveyard: true });
    return filesystem.zipObj;
  };

  private logPerfStats = task(async (): Promise<void> => {
    const stats = await shellBridge.invokeIpcCommand('getPerfStats');
    this.metrics.amplitude?.trackEvent({ event: 'v2.perf.save', ...stats });
  });

  takeHeapSnapshot = task(async (): Promise<void> => {
    const path = await shellBridge.invokeIpcCommand('exportFileAs', 'memory.heapsnapshot');
    if (!path) return;
    const message = this.messageService.loading('Writing the memory snapshot...');
    try {
      await timeout(1); // so that the message is painted
      await shellBridge.process.takeHeapSnapshot(path);
    } finally {
      message.dismiss();
    }
  });

  // Export

  openExportModal = (): void => {
    this.windowSyncingManager.flushPendingChanges();
    this.modals.open('export', new SpecExporter(this.services, this.features, (event) => this.metrics.trackEvent(event)));
  };
  closeExportModal = (didExportVsdx: boolean): void => {
    if (didExportVsdx && !this.hideFontWarning) this.modals.open('fontWarning');
    else this.modals.close();
  };
  toggleFontWarning = (isHidden: boolean): void => void (this.hideFontWarning = isHidden);

  // Page setup

  openPageSetup = (): void => this.modals.open('pageSetup', { isPageSizeA4: this.services.caseData.isPageSizeA4 });

  checkMargins = (isPageSizeA4: boolean): void => {
    if (!marginsFit(this.services.styles.margins.toJSON(), isPageSizeA4)) return this.modals.open('marginsInvalid', { isPageSizeA4 });
    this.services.caseData.isPageSizeA4 = isPageSizeA4;
    this.modals.close();
  };

  openDocumentStyles = (): void => {
    this.modals.close();
    const urlPath = this.router.urlFor('invention.tools.settings.document-styles');
    this.openWindow.perform({ type: 'tools', urlPath }).catch(captureException);
  };

  /** Starts the write of what was converted. */
  dismissBrokenNotification = (): void => {
    this.windowSyncingManager.setDirty.perform().catch((error: unknown) => {
      if (!didCancel(error)) captureException(error);
    });
    this.modals.close();
  };
}
