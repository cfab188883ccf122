/** Takes off list items what a list command has left on them and they may not have, such as alignment. */
import { Plugin, type ModelNode } from 'ckeditor5';

export class ListCleanup extends Plugin {
  static get pluginName() {
    return 'ListCleanup' as const;
  }

  afterInit(): void {
    const { commands, model } = this.editor;
    const clean = (_event: unknown, blocks: readonly ModelNode[]) =>
      model.change((writer) => {
        for (const block of blocks)
          if (block.is('element', 'listItem'))
            for (const name of [...block.getAttributeKeys()])
              if (!model.schema.checkAttribute(block, name)) writer.removeAttribute(name, block);
      });
    for (const name of ['numberedList', 'bulletedList']) {
      const command = commands.get(name);
      if (command) this.listenTo(command, 'afterExecute', clean as never, { priority: 'low' });
    }
  }
}
