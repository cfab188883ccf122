/** Ctrl+Shift+Space types a no-break space. Shift+Enter is Enter: texts have paragraphs and no other line breaks. */
import { Plugin, ViewDocumentDomEventData, type ViewDocumentEnterEvent } from 'ckeditor5';

export class CustomTyping extends Plugin {
  static get pluginName() {
    return 'CustomTyping' as const;
  }

  init(): void {
    const { keystrokes, editing } = this.editor;
    const { view } = editing;
    const harden = (_event: unknown, data: ViewDocumentEnterEvent['args'][0]) => {
      data.isSoft = false;
    };
    this.listenTo<ViewDocumentEnterEvent>(view.document, 'enter', harden, { context: '$capture', priority: 'highest' });
    keystrokes.set('Ctrl+Shift+Space', (event, cancel) => {
      cancel();
      const { domEvent } = event as unknown as ViewDocumentDomEventData<KeyboardEvent>; // the engine's type names the event inside
      view.document.fire(
        'insertText',
        new ViewDocumentDomEventData(view, domEvent, { text: '\u00a0', selection: view.document.selection }),
      );
    });
  }
}
