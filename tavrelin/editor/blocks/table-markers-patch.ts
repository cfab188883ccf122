/** A comment on a cell's whole text begins in its paragraph: saved before it, the marker would stand between cell and paragraph. */
import { Plugin } from 'ckeditor5';

export class TableMarkersPatch extends Plugin {
  static get pluginName() {
    return 'TableMarkersPatch' as const;
  }

  init(): void {
    const { conversion, data } = this.editor;
    const { document } = this.editor.model;
    // the engine drops a blank in a cell that stands alone before a marker
    conversion.for('upcast').add((dispatcher) =>
      dispatcher.on(
        'text',
        (_event, reading, { writer }) => {
          const { viewItem, modelCursor } = reading;
          const { nextSibling } = viewItem;
          const isBeforeText = nextSibling?.is('element') && !data.htmlProcessor.domConverter.blockElements.includes(nextSibling.name);
          if (viewItem.data.trim() || !isBeforeText || !modelCursor.parent.is('element', 'tableCell')) return;
          const paragraph = writer.createElement('paragraph');
          writer.insert(paragraph, modelCursor);
          reading.modelCursor = writer.createPositionAt(paragraph, 0);
        },
        { priority: 'high' },
      ),
    );
    document.registerPostFixer((writer) => {
      let hasChanged = false;
      for (const { name, data } of document.differ.getChangedMarkers()) {
        const start = data.newRange?.start;
        const first = start?.nodeAfter;
        if (!start?.isAtStart || !start.parent.is('element', 'tableCell') || !first?.is('element', 'paragraph')) continue;
        writer.updateMarker(name, { range: writer.createRange(writer.createPositionAt(first, 0), data.newRange!.end) });
        hasChanged = true;
      }
      return hasChanged;
    });
  }
}
