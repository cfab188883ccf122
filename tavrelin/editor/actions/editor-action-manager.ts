/** What the menus of all editors have in common: the focused editor, Insert, Format, and undo in place of the browser's own. */
import { service } from '@ember/service';
import { ActionManager } from '../../../tolvenic/action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { EditorService } from '../editor-service.ts';
import { numberedListStyles } from './text-actions.ts';

export const separator: MenuItem = { type: 'separator' };

/** The actions of a subclass must have `textActions` and `insertActions` among them. */
export abstract class EditorActionManager<Host extends object = object> extends ActionManager<Host> {
  /**
   * `declare` keeps a plain class field from being defined here, which would hide the getter that
   * the decorator installs.
   */
  @service('editor') declare readonly editorService: EditorService;
  @service('system-message') declare readonly messageService: SystemMessages;

  /**
   * What the constructor of each action receives. The insert actions, for instance, read
   * `editorService` from it, so a subclass that adds its own values has to spread these as well.
   */
  override get actionInit() {
    return { ...super.actionInit, editorService: this.editorService, messageService: this.messageService };
  }

  /** The shell's own would undo behind the editor's back. */
  get appMenuOverrides(): readonly MenuItem[] {
    // The second argument is the action id by which the item finds its action, here and in the
    // menus below. The accelerators are spelled for both platforms: `CommandOrControl` is Command
    // on macOS and Control elsewhere.
    return [
      this.menuItem('Undo', 'undo', { accelerator: 'CommandOrControl+Z' }),
      this.menuItem('Redo', 'redo', { accelerator: 'CommandOrControl+Shift+Z' }),
    ];
  }

  /**
   * These ids equal the `actionId` values in the insert actions, so a renamed action has to be
   * renamed here too. `ReferenceTextActionManager` takes only `label` and `submenu` from the
   * result and appends Range and Combination under its feature flags; another property added here
   * would be lost there.
   */
  insertMenu(): MenuItem {
    return {
      label: 'Insert',
      submenu: [
        this.menuItem('Image...', 'insertImage'),
        this.menuItem('Inline Equation...', 'insertInlineEquation'),
        this.menuItem('Inline Chemistry...', 'insertInlineChemistry'),
        this.menuItem('Standalone Equation...', 'insertStandaloneEquation'),
        this.menuItem('Standalone Chemistry...', 'insertStandaloneChemistry'),
      ],
    };
  }

  /**
   * Numbered lists get a nested menu with one item for each pair of action id and label in
   * `numberedListStyles`, so a new style there shows up here without a change.
   */
  formatMenu(): MenuItem {
    return {
      label: 'Format',
      submenu: [
        this.menuItem('Bold', 'bold'),
        this.menuItem('Italic', 'italic'),
        this.menuItem('Underline', 'underline'),
        this.menuItem('Strikethrough', 'strikethrough'),
        this.menuItem('Subscript', 'subscript'),
        this.menuItem('Superscript', 'superscript'),
        separator,
        this.menuItem('Bulleted List', 'bulletedList'),
        { label: 'Numbered List', submenu: numberedListStyles.map(([actionId, label]) => this.menuItem(label, actionId)) },
        this.menuItem('Decrease Indent', 'decreaseIndent'),
        this.menuItem('Increase Indent', 'increaseIndent'),
      ],
    };
  }
}
