/** Leaves files dragged over the text to the page, which knows what to do with them: the editor shows no drop caret. */
import { Plugin, type ViewDocumentDragOverEvent } from 'ckeditor5';

export class PermitFileDrop extends Plugin {
  static get pluginName() {
    return 'PermitFileDrop' as const;
  }

  init(): void {
    this.listenTo<ViewDocumentDragOverEvent>(this.editor.editing.view.document, 'dragover', (event, { dataTransfer }) => {
      if (dataTransfer.types.includes('Files')) event.stop();
    });
  }
}
