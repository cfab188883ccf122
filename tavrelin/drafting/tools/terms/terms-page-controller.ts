/** Adds, edits, deletes and merges the terms of the terms page, and takes over those of other documents. */
import Controller, { inject as controller } from '@ember/controller';
import { getOwner } from '@ember/owner';
import { renderSettled } from '@ember/renderer';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { cached, tracked } from '@glimmer/tracking';
import { task } from 'ember-concurrency';
import { modifier } from 'ember-modifier';
import type { OpenWindowOptions } from '../../../../shell/ipc/document-windows.ts';
import { Modals } from '../../../../tolvenic/modals.ts';
import type { Vorlane } from '../../../../tolvenic/page-services.ts';
import { htmlToPlainText } from '../../../common/text/html-text.ts';
import type { AppMenu } from '../../../common/menus/menu-item.ts';
import { captureException } from '../../../common/report.ts';
import shellBridge from '../../../common/shell-bridge.ts';
import type { SystemMessages } from '../../../common/status-message.ts';
import type { Term } from '../../../document-services/references/term.ts';
import type { InsertDialogs } from '../../../editor/actions/insert-actions.ts';
import type { EditorService } from '../../../editor/editor-service.ts';
import type { InventionController } from '../../invention-controller.ts';
import { AddTermModal } from '../../terms/add-term.gts';
import { deleteTerm } from '../../terms/delete-references.ts';
import { ImportTermsModal } from '../../terms/import-terms.gts';
import { TermsActionManager } from '../../terms/terms-action-manager.ts';
import { focusField } from '../reference-text/focus-field.ts';
import { tagSearchParams } from '../search/search-state.ts';

/** A term as it is dragged; its id is that of its own document. */
export interface DraggedTerm {
  readonly id: string;
  readonly html: string;
  readonly definition: string;
  readonly plural: string;
  readonly richText: string;
}

/** A term of this document, or only the data of another one's. */
export type MergedTerm = Term | (Omit<DraggedTerm, 'id'> & { readonly tagValue: string });

interface TermsDialogs {
  editTerm: { readonly model: Term };
  mergeTerms: { readonly source: MergedTerm; readonly target: Term; readonly duplicates?: boolean };
}

export class TermsPageController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;
  @service('system-message') declare readonly messageService: SystemMessages;
  @service('editor') declare readonly editorService: EditorService;
  @service declare readonly vorlane: Vorlane;
  @service declare readonly router: RouterService;

  readonly modals = new Modals<TermsDialogs>();
  @tracked actionManager: TermsActionManager | undefined;
  private scrollToTerm: ((id: string) => Promise<void>) | undefined;

  get services() {
    return this.inventionController.services;
  }
  get document() {
    return this.services;
  }
  get termsService() {
    return this.services.terms;
  }
  get editorConfig() {
    return this.services.editorConfig;
  }
  @cached
  get taggables() {
    return this.services.tagging.tagRenderings.filter(({ tagType }) => tagType === 'term');
  }

  /** Other windows may ask for the dialogs. */
  setup = modifier(() => {
    const stop = [
      shellBridge.addIpcEventListener('terms:add-term', this.openAddTermModal),
      shellBridge.addIpcEventListener('terms:import', () => void this.vorlane.render(ImportTermsModal, { services: this.services })),
    ];
    return () => {
      for (const end of stop) end();
    };
  });

  openWindow = (options: OpenWindowOptions): Promise<void> => this.inventionController.openWindow.perform(options);

  get openDraftingLibrary() {
    const open = () => this.router.transitionTo('invention.tools.drafting-library', { queryParams: { pivot: 'terms' } });
    return this.inventionController.features.ToolsWindowDraftingLibrary ? open : undefined;
  }

  createActionManager = (init: InsertDialogs): TermsActionManager => {
    const { services, openWindow, openAddTermModal } = this;
    const manager = new TermsActionManager(getOwner(this)!, { ...init, services, openWindow, openAddTermModal });
    queueMicrotask(() => (this.actionManager = manager)); // the page that draws its menu is being drawn
    return manager;
  };

  appMenuFactory = (): AppMenu => ({
    appMenu: this.actionManager?.appMenu ?? [],
    overrides: this.actionManager?.appMenuOverrides ?? [],
  });

  get optionsMenu() {
    const { actionManager: manager } = this;
    if (!manager) return [];
    return [
      manager.menuItem('Import Terms...', 'importTerms'),
      manager.menuItem('Define Template...', 'defineTemplate'),
      manager.menuItem('Clear All Terms/Definitions', 'clearTerms'),
    ];
  }

  onScrollToTerm = (scrollToTerm: (id: string) => Promise<void>): void => {
    this.scrollToTerm = scrollToTerm;
  };

  openAddTermModal = (): void => void this.vorlane.render(AddTermModal, { services: this.services, onAdded: this.focusTerm });

  editTerm = (term: Term): void => this.modals.open('editTerm', { model: term });

  deleteTerm = (term: Term): void => {
    this.editorService.flushChanges(); // its definition may be half typed
    deleteTerm(term, this.messageService);
  };

  showUses = ({ tagRenderings }: Term): void => {
    const queryParams = tagSearchParams(
      'term',
      tagRenderings.map(({ matchingText }) => matchingText),
    );
    this.router.transitionTo('invention.tools.advanced-search', { queryParams });
  };

  mergeTerms = (source: Term, target: Term): void => this.modals.open('mergeTerms', { source, target });

  /** Another term has this name: the user is asked whether the two are one. */
  onDuplicates = (term: Term, singular: string): boolean => {
    const target = this.termsService.getTerm(singular);
    if (!target || target === term) return false;
    this.modals.open('mergeTerms', { source: term, target, duplicates: true });
    return true;
  };

  /** Back to the term whose name was taken, unless it is gone. */
  onTermsMergedClosed = (): void => {
    const { source, duplicates } = this.modals.context as TermsDialogs['mergeTerms'];
    const model = duplicates && this.termsService.terms.find(({ tagValue }) => tagValue === source.tagValue);
    if (model) this.modals.open('editTerm', { model });
    else this.modals.close();
  };

  onExternalTermMerged = task(async (term: Term): Promise<void> => {
    term.cleanTags();
    await this.services.tagging.tagThings({ tagRenderings: term.tagRenderings });
    await this.focusTerm(term);
  });

  getClipboardData = ({ id, html, definition, plural, richText }: Term): DraggedTerm => ({ definition, html, plural, richText, id });

  importFromClipboard = async ({ id, ...dragged }: DraggedTerm): Promise<void> => {
    const target = this.termsService.getTerm(dragged.html);
    if (target) return this.modals.open('mergeTerms', { source: { ...dragged, tagValue: id }, target });
    const term = this.termsService.addTerm(dragged.html, { definition: dragged.definition, plural: dragged.plural });
    this.onExternalTermMerged.perform(term).catch(captureException);
    const undo = () => this.termsService.deleteObjects([term]);
    const body = `Term "${htmlToPlainText(term.richText)}" has been added successfully.`;
    this.messageService.success({ body, action: { text: 'UNDO', fn: undo } });
  };

  focusTerm = async (term: Term): Promise<void> => {
    await renderSettled();
    await this.scrollToTerm?.(term.id);
  };

  focusDefinition = focusField;
}
