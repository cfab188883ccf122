/** The menus of the compounds page: Insert, Format and Compounds. */
import type { MenuItem } from '../../../common/menus/menu-item.ts';
import type { InsertDialogs } from '../../../editor/actions/insert-actions.ts';
import { modalAction, type ModalHost } from '../../../editor/actions/modal-action.ts';
import { ReferenceTextActionManager, referenceTextActions } from '../../../editor/actions/reference-text-actions.ts';

export class CompoundsActionManager extends ReferenceTextActionManager<InsertDialogs & ModalHost> {
  override readonly actions = this.createActions([
    ...referenceTextActions,
    modalAction('addCompound'),
    modalAction('importCompounds'),
    modalAction('deleteAllCompounds'),
  ]);

  override get appMenu(): readonly MenuItem[] {
    const compounds = [
      this.menuItem('Add New Compound', 'addCompound'),
      this.menuItem('Import Compounds', 'importCompounds'),
      this.menuItem('Delete All Compounds', 'deleteAllCompounds'),
    ];
    return [...super.appMenu, { label: 'Compounds', submenu: compounds }];
  }
}
