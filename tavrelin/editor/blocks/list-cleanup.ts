/** Corrects the engine's list commands: what they leave on items that may not have it, and where they act. */
import { Plugin, type ModelElement, type ModelNode } from 'ckeditor5';
import { numericAttribute } from '../list-numbering.ts';
import { isInStruckText } from '../tagging/struck-text.ts';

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

    const allow = (name: string, isAllowed: (blocks: readonly ModelElement[]) => boolean) => {
      const check = (event: { return?: unknown; stop(): void }, _name: string, isEnabled: boolean) => {
        if (!isEnabled || isAllowed([...model.document.selection.getSelectedBlocks()])) return;
        event.return = false;
        event.stop();
      };
      this.listenTo(commands.get(name)!, 'set:isEnabled', check as never, { priority: 'highest' });
    };
    // a list may begin at an inner level, so that a table put between its items moves none; but no item is moved there by hand
    allow('indentList', ([first]) => !first || hasItemBefore(first));
    // discarding the deletion would leave a list item
    const isLive = (block: ModelElement) => block.isEmpty || !isInStruckText(model, model.createRangeIn(block));
    for (const name of ['numberedList', 'bulletedList']) allow(name, (blocks) => blocks.some(isLive));
  }
}

/** Whether the same list has an item of its own level before it. */
function hasItemBefore(item: ModelElement): boolean {
  const level = numericAttribute(item, 'listIndent');
  let before = item.previousSibling;
  while (before?.is('element', 'listItem') && numericAttribute(before, 'listIndent') > level) before = before.previousSibling;
  return !!before?.is('element', 'listItem') && numericAttribute(before, 'listIndent') === level;
}
