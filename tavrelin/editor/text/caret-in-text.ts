/**
 * Keeps the browser's caret in front of signs and buttons that are drawn at the end of a paragraph and are no text.
 * From behind them an arrow key leads out of the editor, which does not notice, and what is typed then is lost.
 */
import { Plugin } from 'ckeditor5';

export class CaretInText extends Plugin {
  static get pluginName() {
    return 'CaretInText' as const;
  }

  init(): void {
    const { view } = this.editor.editing;
    const { document, domConverter } = view;
    const step = () => {
      const selection = getSelection();
      let place = selection?.focusNode && domConverter.domPositionToView(selection.focusNode, selection.focusOffset);
      if (!place?.isAtEnd || !place.nodeBefore?.is('uiElement')) return;
      while (place.nodeBefore?.is('uiElement')) place = view.createPositionBefore(place.nodeBefore);
      const { parent, offset } = domConverter.viewPositionToDom(place)!;
      if (selection!.isCollapsed) selection!.collapse(parent, offset);
      else selection!.extend(parent, offset);
    };
    this.listenTo(document, 'arrowKey', step, { priority: 'highest' });
  }
}
