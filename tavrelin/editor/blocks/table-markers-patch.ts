/** A comment on a cell's whole text begins in its paragraph: saved before it, the marker would stand between cell and paragraph. */
import { Plugin } from 'ckeditor5';

export class TableMarkersPatch extends Plugin {
  static get pluginName() {
    return 'TableMarkersPatch' as const;
  }

  init(): void {
    const { document } = this.editor.model;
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
