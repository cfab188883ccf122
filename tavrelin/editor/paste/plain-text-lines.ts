/** Each line of pasted plain text is a paragraph. The engine would begin one at a blank line only, and put breaks into it. */
import { Plugin, ViewUpcastWriter, type ViewDocumentClipboardInputEvent } from 'ckeditor5';

/** As the engine reads them. */
const TAB = '\u00a0'.repeat(4);

export class PlainTextLines extends Plugin {
  static get pluginName() {
    return 'PlainTextLines' as const;
  }

  init(): void {
    const { document } = this.editor.editing.view;
    const writer = new ViewUpcastWriter(document);
    const split = (_event: unknown, data: ViewDocumentClipboardInputEvent['args'][0]) => {
      if (data.dataTransfer.getData('text/html')) return;
      const lines = data.dataTransfer
        .getData('text/plain')
        .split(/[\r\n]+/)
        .flatMap((line) => line.trim() || []);
      if (lines.length < 2) return;
      const paragraphs = lines.map((line) => writer.createElement('p', null, [writer.createText(line.replaceAll('\t', TAB))]));
      data.content = writer.createDocumentFragment(paragraphs);
    };
    this.listenTo<ViewDocumentClipboardInputEvent>(document, 'clipboardInput', split, { priority: 'high' });
  }
}
