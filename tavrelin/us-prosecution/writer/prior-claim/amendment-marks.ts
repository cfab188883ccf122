/** Keeps in a text where it will be amended: `prior-text` writes the marks and reads them again. */
import { Plugin } from 'ckeditor5';

export const AMENDMENT_MARK = 'amendment-mark';
const ELEMENT = 'amendmentMark';
const attributes = ['data-name', 'data-end'] as const;

export class AmendmentMarks extends Plugin {
  static get pluginName() {
    return 'AmendmentMarks' as const;
  }

  init(): void {
    const { conversion, model } = this.editor;
    model.schema.register(ELEMENT, { allowWhere: '$text', isInline: true, allowAttributes: [...attributes] });
    conversion.for('upcast').elementToElement({
      view: AMENDMENT_MARK,
      model: (view, { writer }) => writer.createElement(ELEMENT, Object.fromEntries(view.getAttributes())),
    });
    conversion.for('downcast').elementToElement({
      model: ELEMENT,
      view: (element, { writer }) =>
        writer.createEmptyElement(AMENDMENT_MARK, Object.fromEntries(element.getAttributes() as Iterable<[string, string]>)),
    });
  }
}
