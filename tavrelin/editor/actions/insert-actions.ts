/** Pictures, formulas and wordings for the focused editor. The screen lends the dialogs. */
import { Action, type ActionClass, type ActionInit } from '../../../tolvenic/action.ts';
import type { EditorService } from '../editor-service.ts';

/** Each calls back with what the user chose or wrote. */
export interface InsertDialogs {
  readonly insertImage: (insert: (file: File) => void) => void;
  readonly openInsertRangeModal: (insert: (html: string) => void) => void;
  readonly openInsertCombinationModal: (insert: (html: string) => void) => void;
}

type InsertInit = ActionInit & InsertDialogs & { readonly editorService: EditorService };
type InsertActionClass = ActionClass<InsertDialogs & { readonly editorService: EditorService }>;

abstract class InsertAction extends Action {
  protected readonly init: InsertInit;

  constructor(init: InsertInit) {
    super(init);
    this.init = init;
  }

  /** Dialogs take the focus, so what follows one asks for the editor before. */
  protected get editor() {
    // Looked up on each read, and undefined while no editor has the focus.
    return this.init.editorService.focusedEditor?.editor;
  }
}

class InsertImage extends InsertAction {
  static readonly actionId = 'insertImage';

  /**
   * Also looked up on each read. `exec` therefore keeps the command it found and runs that one in
   * the callback, when the focus may already have moved to the dialog.
   */
  private get command() {
    return this.init.editorService.commands.uploadImage;
  }
  override get isEnabled(): boolean {
    return this.command?.isEnabled ?? false;
  }
  exec(): void {
    const { command } = this;
    if (command) this.init.insertImage((file) => command.execute({ file }));
  }
}

/**
 * The action id and the command name differ: `insertStandaloneChemistry` runs `ChemTypeBlock`. The
 * command alone decides whether the action is enabled.
 */
const formula = (actionId: string, commandName: string): InsertActionClass =>
  class extends InsertAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      return this.init.editorService.commands[commandName]?.isEnabled ?? false;
    }
    exec(): unknown {
      // The chemistry commands take their integration from the `MathType` plugin as well.
      // `plugins.get` throws for a plugin that is not loaded, so a focused editor must have it;
      // only a missing editor is tolerated.
      const integration = this.editor?.plugins.get('MathType').integration;
      return this.init.editorService.commands[commandName]?.execute({ integration });
    }
  };

const wording = (actionId: string, dialog: 'openInsertRangeModal' | 'openInsertCombinationModal'): InsertActionClass =>
  class extends InsertAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      // The text goes straight into the model and not through a command, so no command's enabled
      // state keeps it out of a read-only editor. This check does that instead.
      return !!this.editor && !this.editor.isReadOnly;
    }
    exec(): void {
      const { editor } = this;
      if (!editor) return;
      // `editor` was read before the dialog opened, so the text goes to the editor the user came
      // from. `parse` turns the HTML into a model fragment, `insertContent` puts it in place of
      // the selection, and the focus goes back last so that typing can continue.
      this.init[dialog]((html) => {
        editor.model.insertContent(editor.data.parse(html));
        editor.editing.view.focus();
      });
    }
  };

/**
 * The menus refer to these ids. The last two are listed in any case, even where the feature flags
 * leave their menu items out.
 */
export const insertActions: readonly InsertActionClass[] = [
  InsertImage,
  formula('insertInlineEquation', 'MathType'),
  formula('insertInlineChemistry', 'ChemType'),
  formula('insertStandaloneEquation', 'MathTypeBlock'),
  formula('insertStandaloneChemistry', 'ChemTypeBlock'),
  wording('insertRange', 'openInsertRangeModal'),
  wording('insertCombination', 'openInsertCombinationModal'),
];
