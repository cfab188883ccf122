/** Text is subscript or superscript, never both. */
import { Plugin, SubscriptEditing, SuperscriptEditing, UndoEditing } from 'ckeditor5';
import { changeInLastUndoStep } from '../undo-step.ts';

export class SupSubEditing extends Plugin {
  static get pluginName() {
    return 'SupSubEditing' as const;
  }
  static get requires() {
    return [SubscriptEditing, SuperscriptEditing, UndoEditing] as const;
  }

  init(): void {
    const { commands, model } = this.editor;
    for (const [name, other] of [
      ['subscript', 'superscript'],
      ['superscript', 'subscript'],
    ] as const) {
      const removeOther = () =>
        changeInLastUndoStep(this.editor, (writer) => {
          const { selection } = model.document;
          if (selection.isCollapsed) writer.removeSelectionAttribute(other);
          for (const range of selection.getRanges()) writer.removeAttribute(other, range);
        });
      this.listenTo(commands.get(name)!, 'execute', removeOther, { priority: 'low' });
    }
  }
}
