/** The menus of the terms page: Insert, Format and Terms. */
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { OpenWindowOptions } from '../../../shell/ipc/document-windows.ts';
import { dialogAction, hostAction } from '../../../tolvenic/host-action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import { separator } from '../../editor/actions/editor-action-manager.ts';
import type { InsertDialogs } from '../../editor/actions/insert-actions.ts';
import { ReferenceTextActionManager, referenceTextActions } from '../../editor/actions/reference-text-actions.ts';
import type { TermsArg } from './add-term.gts';
import { ClearTermsModal } from './clear-terms.gts';
import { ImportTermsModal } from './import-terms.gts';

export interface TermsActionHost extends InsertDialogs, TermsArg {
  readonly openWindow: (options: OpenWindowOptions) => Promise<unknown>;
  readonly openAddTermModal: () => void;
}

/** Fired on the editor of a definition. The answer is true where a language model can go on from its beginning. */
export const DEFINE_TERM = 'defineTerm';

export class TermsActionManager extends ReferenceTextActionManager<TermsActionHost> {
  @service declare readonly router: RouterService;

  override readonly actions = this.createActions([
    ...referenceTextActions,
    hostAction<TermsActionHost>('addTerm', ({ openAddTermModal }) => openAddTermModal()),
    hostAction<TermsActionHost>('defineTerm', () => this.defineTerm()),
    dialogAction('importTerms', ImportTermsModal),
    dialogAction('clearTerms', ClearTermsModal),
    hostAction<TermsActionHost>('defineTemplate', ({ openWindow }) =>
      openWindow({ type: 'tools', urlPath: this.router.urlFor('invention.tools.settings.terms') }),
    ),
  ]);

  private defineTerm(): void {
    const canDefine = this.editorService.focusedEditor?.editor.fire(DEFINE_TERM);
    if (!canDefine) this.messageService.info('Click into a definition that has only its beginning.');
  }

  override get appMenu(): readonly MenuItem[] {
    const terms = [
      this.menuItem('Add New Term', 'addTerm'),
      this.menuItem('Define Term', 'defineTerm'),
      this.menuItem('Import Terms', 'importTerms'),
      separator,
      this.menuItem('Define Template', 'defineTemplate'),
      this.menuItem('Clear Terms', 'clearTerms'),
    ];
    return [...super.appMenu, { label: 'Terms', submenu: terms }];
  }
}
