/** Reads `ins` as underlined text; the engine reads `u` and the style, and writes `u`. */
import { Plugin, UnderlineEditing } from 'ckeditor5';

export class InsEditing extends Plugin {
  static get pluginName() {
    return 'InsEditing' as const;
  }
  static get requires() {
    return [UnderlineEditing] as const;
  }

  init(): void {
    this.editor.conversion.for('upcast').elementToAttribute({ view: 'ins', model: 'underline' });
  }
}
