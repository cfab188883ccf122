/** A command that is one function of the editor. Enabled unless the editor is read-only or a plugin forbids it. */
import { Command, type Editor } from 'ckeditor5';

export class FunctionCommand<Args extends unknown[], Result> extends Command {
  private readonly run: (editor: Editor, ...args: Args) => Result;

  constructor(editor: Editor, run: (editor: Editor, ...args: Args) => Result, { affectsData = true } = {}) {
    super(editor);
    this.run = run;
    this.affectsData = affectsData;
    // the engine would ask at every key whether it is enabled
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
