/** An action that is a command of the focused editor: on while the command's value is true. */
import { Action, type ActionClass, type ActionInit } from './action.ts';
import type { FocusedEditor } from './page-services.ts';

export interface EditorCommandInit extends ActionInit {
  readonly editorService: FocusedEditor;
}

export abstract class EditorCommandAction extends Action {
  /** "undo" */
  abstract readonly commandName: string;
  protected readonly editorService: FocusedEditor;

  constructor(init: EditorCommandInit) {
    super(init);
    this.editorService = init.editorService;
  }

  protected get command() {
    return this.editorService.commands[this.commandName];
  }

  override get isEnabled(): boolean {
    return this.command?.isEnabled ?? false;
  }

  /** Commands that are no toggles have other values, or none. */
  override get isOn(): boolean | undefined {
    const value = this.command?.value;
    return typeof value === 'boolean' ? value : undefined;
  }

  exec(): unknown {
    return this.command?.execute();
  }
}

/** The action has the name of its command, if no other is given. */
export const editorCommand = (actionId: string, commandName = actionId): ActionClass<EditorCommandInit> =>
  class extends EditorCommandAction {
    static readonly actionId = actionId;
    readonly commandName = commandName;
  };
