/** Fires "kelvo:typing" once for every key that changed the text, with true when it deleted. Shortcuts of typing hang on it. */
import { Plugin, Typing } from 'ckeditor5';

export class KelvoTyping extends Plugin {
  static get pluginName() {
    return 'KelvoTyping' as const;
  }
  static get requires() {
    return [Typing] as const;
  }

  init(): void {
    const { commands, model } = this.editor;
    let isDeletion: boolean | undefined;
    for (const name of ['insertText', 'delete', 'deleteForward'])
      this.listenTo(commands.get(name)!, 'execute', () => (isDeletion = name !== 'insertText'), { priority: 'highest' });
    this.listenTo(model.document, 'change:data', (_event, batch) => {
      // what follows from a key joins its batch, and is no typing
      if (!batch.isTyping || isDeletion === undefined) return;
      const wasDeletion = isDeletion;
      isDeletion = undefined;
      this.fire('kelvo:typing', wasDeletion);
    });
  }
}
