/** Formulas that stand alone: pictures that keep their MathML. */
import { Plugin, type DowncastAttributeEvent, type ModelElement, type ViewElement } from 'ckeditor5';
import { findImage } from '../media/media.ts';
import { onDoubleClick } from '../ui/double-click-observer.ts';
import { mathmlBehind, PICTURE_MATHML_ATTRIBUTES } from './clean-mathml.ts';
import { FormulaBlockCommand } from './formula-commands.ts';

export class MathtypeBlock extends Plugin {
  static get pluginName() {
    return 'MathtypeBlock' as const;
  }

  init(): void {
    const { commands, conversion, model, plugins } = this.editor;
    if (!plugins.has('ImageBlockEditing')) return;
    const allowAttributes = ['formula', 'customEditor'];
    model.schema.extend('imageBlock', { allowAttributes });
    conversion.for('upcast').attributeToAttribute({ view: { name: 'figure', key: 'data-custom-editor' }, model: 'customEditor' });
    conversion.for('downcast').attributeToAttribute({
      model: { name: 'imageBlock', key: 'customEditor' },
      view: (value: unknown) => (value ? { key: 'data-custom-editor', value: String(value) } : null),
    });
    for (const key of PICTURE_MATHML_ATTRIBUTES) {
      conversion.for('upcast').attributeToAttribute({
        view: { name: 'img', key },
        model: { key: 'formula', value: (image: ViewElement) => mathmlBehind(image) || null },
      });
    }
    this.writeFormula('dataDowncast', 'data-block-mathml');
    this.writeFormula('editingDowncast', 'data-mathml');
    commands.add('MathTypeBlock', new FormulaBlockCommand(this.editor, 'math'));
    commands.add('ChemTypeBlock', new FormulaBlockCommand(this.editor, 'chemistry'));
    onDoubleClick(this, (targetImg) => {
      if (!targetImg.is('element', 'imageBlock') || !targetImg.hasAttribute('formula')) return;
      const { integration } = plugins.get('MathType');
      this.editor.execute(targetImg.getAttribute('customEditor') === 'chemistry' ? 'ChemTypeBlock' : 'MathTypeBlock', {
        integration,
        targetImg,
      });
    });
  }

  private writeFormula(pipeline: 'dataDowncast' | 'editingDowncast', key: string): void {
    this.editor.conversion.for(pipeline).add((dispatcher) =>
      dispatcher.on<DowncastAttributeEvent<ModelElement>>(
        'attribute:formula:imageBlock',
        (event, { item, attributeNewValue }, { consumable, mapper, writer }) => {
          if (!consumable.consume(item, event.name)) return;
          const image = findImage(mapper.toViewElement(item)!)!;
          if (attributeNewValue) writer.setAttribute(key, attributeNewValue, image);
          else writer.removeAttribute(key, image);
        },
      ),
    );
  }
}
