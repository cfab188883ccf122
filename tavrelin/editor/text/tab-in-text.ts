/** Tab never leaves a section: what is typed next would stand in another one. Lists and tables take the key first; F6 leads out of the text. */
import { Plugin, type ViewDocumentTabEvent } from 'ckeditor5';

export class TabInText extends Plugin {
  static get pluginName() {
    return 'TabInText' as const;
  }

  init(): void {
    const { document } = this.editor.editing.view;
    this.listenTo<ViewDocumentTabEvent>(document, 'tab', (_event, data) => data.preventDefault(), { priority: 'lowest' });
  }
}
