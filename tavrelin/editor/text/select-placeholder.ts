/** A click into a highlighted "[field]" selects it whole, so that the next words take its place. A second click sets the caret. */
import { ClickObserver, findAttributeRange, Plugin, type ModelRange } from 'ckeditor5';

export class SelectPlaceholder extends Plugin {
  static get pluginName() {
    return 'SelectPlaceholder' as const;
  }

  init(): void {
    const { editing, model } = this.editor;
    const { document } = editing.view;
    const { selection } = model.document;
    let before: ModelRange | null = null;
    editing.view.addObserver(ClickObserver);
    this.listenTo(document, 'mousedown', () => (before = selection.getFirstRange()));
    this.listenTo(document, 'click', () => {
      const position = selection.getFirstPosition();
      const highlight = position?.textNode?.getAttribute('highlight');
      if (!position || !highlight || !selection.isCollapsed || before?.containsPosition(position)) return;
      const field = findAttributeRange(position, 'highlight', highlight, model);
      const text = Array.from(field.getItems(), (item) => (item.is('$textProxy') ? item.data : '')).join('');
      if (/^\[[^[\]]+\]$/.test(text)) model.change((writer) => writer.setSelection(field));
    });
  }
}
