/** Undo and redo in the focused editor: all that a screen with one editor needs, and what larger screens extend. */
import { service } from '@ember/service';
import { ActionManager } from './action.ts';
import { EditorCommandAction } from './editor-command-action.ts';
import type { FocusedEditor } from './page-services.ts';

export class UndoAction extends EditorCommandAction {
  static readonly actionId = 'undo';
  readonly commandName = 'undo';
}

export class RedoAction extends EditorCommandAction {
  static readonly actionId = 'redo';
  readonly commandName = 'redo';
}

export const basicActions = [UndoAction, RedoAction] as const;

export class BasicActionsManager<Host extends object = object> extends ActionManager<Host> {
  @service('editor') declare readonly editorService: FocusedEditor;

  readonly actions = this.createActions(basicActions);

  override get actionInit() {
    return { ...super.actionInit, editorService: this.editorService };
  }
}
