/** A command that is one function of the editor. Enabled unless the editor is read-only or a plugin forbids it. */
import { Command, type Editor } from 'ckeditor5';

export class FunctionCommand<Args extends unknown[], Result> extends Command {
  private readonly run: (editor: Editor, ...args: Args) => Result;

  constructor(editor: Editor, run: (editor: Editor, ...args: Args) => Result, { affectsData = true } = {}) {
    super(editor);
    this.run = run;
    this.affectsData = affectsData;
    // its place is an argument, not the selection: else the engine would ask at every key whether it is enabled
    this._isEnabledBasedOnSelection = false;
    this.stopListening(editor.model.document, 'change');
    this.refresh();
  }
  override refresh(): void {
    this.isEnabled = true;
  }
  override execute(...args: Args): Result {
    return this.run(this.editor, ...args);
  }
}

/** May also run while changes are tracked: it edits text only through the model's `insertContent` and `deleteContent`. */
export function addTrackedCommand<Args extends unknown[], Result>(
  editor: Editor,
  name: string,
  run: (editor: Editor, ...args: Args) => Result,
): void {
  editor.commands.add(name, new FunctionCommand(editor, run));
  editor.once('ready', () => {
    if (editor.plugins.has('TrackChangesEditing')) editor.plugins.get('TrackChangesEditing').enableCommand(name);
  });
}
