/** Connects the document window to the shell and to the other windows: what they ask it to show, its menus, its review mode. */
import Controller, { inject as controller } from '@ember/controller';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { dropTask, task } from 'ember-concurrency';
import { modifier } from 'ember-modifier';
import type { EditorPlace } from '../../../shell/ipc/events.ts';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { AppMenu, ContextMenu, ContextMenuOpening, MenuItem } from '../../common/menus/menu-item.ts';
import { defaultContextMenuIds, SCREEN_ITEMS_PRIORITY } from '../../common/menus/menu-item.ts';
import { afterTyping } from '../../common/page/after-typing.ts';
import { onceForEach } from '../../common/once-for-each.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { showEditorPlace } from '../../text-window/show-editor-place.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import { editChemicalStructure } from '../../editor/media/edit-chemical-structure.ts';
import type { OpenChemicalDataEvent } from '../../editor/media/open-chemical-data-event.ts';
import { builtScreens } from '../built-screens.ts';
import type { InventionController } from '../invention-controller.ts';
import type { InventionActionManager } from './invention-action-manager.ts';

export interface DocumentWindowEvents {
  /** An element's id or a sheet, with its "#". */
  scrollTo: [target: string];
  insertChemdrawStructure: [svg: string, cdxml: string, importRGroups: boolean];
}

/** Which items are greyed out depends on the texts. */
const menuOf = onceForEach((manager: InventionActionManager) =>
  afterTyping((): AppMenu => ({ appMenu: manager.appMenu, overrides: manager.appMenuOverrides })),
);

const cutAndCopy: readonly MenuItem[] = [
  { label: 'Cut', id: defaultContextMenuIds.cut, role: 'cut' },
  { label: 'Copy', id: defaultContextMenuIds.copy, role: 'copy' },
];
/** Right before "Paste". */
const CLIPBOARD_ITEMS_PRIORITY = 1;

export class InventionDocumentController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @service('context-menu') declare readonly contextMenu: ContextMenu;
  @service('editor') declare readonly editorService: EditorService;
  @service('system-message') declare private readonly systemMessage: SystemMessages;
  @service declare private readonly api: ApiService;
  @service('app-config') declare private readonly appConfig: AppConfigService;

  /** Set by the view. */
  @tracked actionManager: InventionActionManager | undefined;
  @tracked isStylesEditorOpen = false;
  readonly eventBus = new EventEmitter<DocumentWindowEvents>();

  get services() {
    return this.inventionController.services;
  }

  /** While the view is shown. */
  setup = modifier(() => {
    this.contextMenu.on('open', this.onContextMenu);
    const stop = [
      shellBridge.addIpcEventListener('scroll-to', (target) => this.eventBus.fire('scrollTo', target)),
      shellBridge.addIpcEventListener('scroll-to-editor-range', (place) => void this.scrollToEditorRange(place).catch(captureException)),
      shellBridge.addIpcEventListener('insert-chemdraw-structure', (...structure) =>
        this.eventBus.fire('insertChemdrawStructure', ...structure),
      ),
      shellBridge.addIpcEventListener('application-import:load-pdf-figures', (request) =>
        this.loadPdfFigures.perform(request).catch(captureException),
      ),
    ];
    queueMicrotask(this.setReviewMode);
    return () => {
      this.contextMenu.off('open', this.onContextMenu);
      for (const end of stop) end();
    };
  });

  /** The shell then sends what a new window was opened for. */
  onRendered = (): void => shellBridge.sendIpcEvent('file-event', 'on-rendered');

  onActionsManager = (manager: InventionActionManager | undefined): void => {
    this.actionManager = manager;
  };

  appMenuFactory = (): AppMenu => (this.actionManager ? menuOf(this.actionManager)() : { appMenu: [], overrides: [] });

  private onContextMenu = ({ event, params, addItems }: ContextMenuOpening): void => {
    // several selected texts are no selection to the browser
    if (!params.editFlags.canCopy && (event.target as Element).closest('[data-selected]')) addItems(cutAndCopy, CLIPBOARD_ITEMS_PRIORITY);
    if (this.actionManager) addItems(this.actionManager.getContextMenuItems(event), SCREEN_ITEMS_PRIORITY);
  };

  /** The reader of PDFs comes with the first import. */
  loadPdfFigures = dropTask(async (request: string): Promise<void> => {
    const { api, appConfig, services, systemMessage } = this;
    const { loadPdfFigures } = await import('./load-pdf-figures.ts');
    await loadPdfFigures({ api, appConfig, services, systemMessage, reviewParts: this.reviewParts }, request);
  });
  private reviewParts = (): void => {
    this.services.drawings.importedFiguresNeedReview = false;
    this.inventionController.openWindow
      .perform({ type: 'drawings', onRenderedEvent: ['application-import:open-ocr-review-mode'] })
      .catch(captureException);
  };

  scrollToEditorRange(place: EditorPlace): Promise<void> {
    return showEditorPlace(this.services, this.editorService, place);
  }

  importClaims = (file: File): void => this.inventionController.merge.onImportFile({ file });

  /** Opens the structure of a picture that was double-clicked. */
  onOpenChemicalData = task(async (event: OpenChemicalDataEvent): Promise<void> => {
    const { features } = this.inventionController;
    const hasEditor = !!features.ChemDrawJS && builtScreens.has('chemdraw-editor');
    await editChemicalStructure(this.services, this.systemMessage, hasEditor, event);
  });
  openChemicalData = (event: Event): void => void this.onOpenChemicalData.perform(event as OpenChemicalDataEvent).catch(captureException);

  openStylesEditor = (): void => void (this.isStylesEditorOpen = true);
  closeStylesEditor = (): void => void (this.isStylesEditorOpen = false);

  /** In review mode the shell closes the drawings and tools windows. */
  setReviewMode = (): void => {
    shellBridge.invokeIpcCommand('setReviewMode', this.services.caseData.isInReviewMode).catch(captureException);
  };
}
