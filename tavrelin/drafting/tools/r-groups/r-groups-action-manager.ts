/** The menus of the R-groups page: Insert, Format and R-groups. */
import { hostAction } from '../../../../tolvenic/host-action.ts';
import type { MenuItem } from '../../../common/menus/menu-item.ts';
import type { ServicesManager } from '../../../document-services/session/services-manager.ts';
import type { InsertDialogs } from '../../../editor/actions/insert-actions.ts';
import { modalAction, type ModalHost } from '../../../editor/actions/modal-action.ts';
import { ReferenceTextActionManager, referenceTextActions } from '../../../editor/actions/reference-text-actions.ts';

export interface RGroupsHost extends InsertDialogs, ModalHost {
  readonly services: Pick<ServicesManager, 'rGroups'>;
  readonly getSelectedDescriptionIds: () => readonly string[];
  readonly selectAllRGroupDescriptions: () => void;
}

export class RGroupsActionManager extends ReferenceTextActionManager<RGroupsHost> {
  override readonly actions = this.createActions([
    ...referenceTextActions,
    modalAction('addRGroup'),
    modalAction('deleteAllRGroups'),
    hostAction<RGroupsHost>(
      'selectAllRGroupDescriptions',
      ({ selectAllRGroupDescriptions }) => selectAllRGroupDescriptions(),
      ({ services }) => services.rGroups.rGroups.length > 0,
    ),
    hostAction<RGroupsHost>(
      'deleteSelectedDescriptions',
      ({ openModal, getSelectedDescriptionIds }) =>
        openModal('deleteSelectedDescriptions', { selectedDescriptionIds: getSelectedDescriptionIds() }),
      ({ getSelectedDescriptionIds }) => getSelectedDescriptionIds().length > 0,
    ),
  ]);

  get groupItems(): readonly MenuItem[] {
    return [
      this.menuItem('Add New R-group', 'addRGroup'),
      this.menuItem('Delete All R-groups', 'deleteAllRGroups'),
      this.menuItem('Select All R-group Descriptions', 'selectAllRGroupDescriptions', { accelerator: 'Shift+CmdOrCtrl+a' }),
      this.menuItem('Delete Selected R-group Descriptions', 'deleteSelectedDescriptions'),
    ];
  }
  override get appMenu(): readonly MenuItem[] {
    return [...super.appMenu, { label: 'R-groups', submenu: this.groupItems }];
  }
}
