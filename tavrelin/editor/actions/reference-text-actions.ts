/**
 * The Insert and Format menus of editors of terms, sequences, compounds and R-groups.
 * A screen extends the manager: `actions = this.createActions([...referenceTextActions, AddTerm])`, and appends its own menu to `appMenu`.
 */
import { service } from '@ember/service';
import type { AppConfig } from '../../common/outside/app-config.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import { EditorActionManager } from './editor-action-manager.ts';
import { insertActions, type InsertDialogs } from './insert-actions.ts';
import { textActions } from './text-actions.ts';

export const referenceTextActions = [...textActions, ...insertActions] as const;

export class ReferenceTextActionManager<Host extends InsertDialogs = InsertDialogs> extends EditorActionManager<Host> {
  @service('app-config') declare readonly appConfig: AppConfig;

  readonly actions = this.createActions(referenceTextActions);

  get appMenu(): readonly MenuItem[] {
    return [this.insertMenu(), this.formatMenu()];
  }

  override insertMenu(): MenuItem {
    const { label, submenu = [] } = super.insertMenu();
    const { SmallMolecule, LargeMolecule, RangeComboInsertion } = this.appConfig.features;
    if (!SmallMolecule && !LargeMolecule && !RangeComboInsertion) return { label, submenu };
    return { label, submenu: [...submenu, this.menuItem('Range...', 'insertRange'), this.menuItem('Combination...', 'insertCombination')] };
  }
}
