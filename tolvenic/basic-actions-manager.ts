/** Undo and redo in the focused editor: all that a screen with one editor needs, and what larger screens extend. */
import { service } from '@ember/service';
import { ActionManager } from './action.ts';
import { editorCommand } from './editor-command-action.ts';
import type { FocusedEditor } from './page-services.ts';

export const basicActions = [editorCommand('undo'), editorCommand('redo')];

export class BasicActionsManager<Host extends object = object> extends ActionManager<Host> {
  @service('editor') declare readonly editorService: FocusedEditor;

  readonly actions = this.createActions(basicActions);

  override get actionInit() {
    return { ...super.actionInit, editorService: this.editorService };
  }
}
