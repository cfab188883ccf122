/** Ctrl+Shift+Space types a no-break space. */
import { Plugin, ViewDocumentDomEventData } from 'ckeditor5';

export class CustomTyping extends Plugin {
  static get pluginName() {
    return 'CustomTyping' as const;
  }

  init(): void {
    const { keystrokes, editing } = this.editor;
    const { view } = editing;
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
