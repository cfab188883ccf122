/** Formulas in the line: model element `mathml` with the MathML in `formula`, saved as a `math` element, shown as a picture. */
import {
  Plugin,
  toWidget,
  type DowncastConversionApi,
  type ModelElement,
  type UpcastConversionApi,
  type UpcastElementEvent,
} from 'ckeditor5';
import { onDoubleClick } from '../ui/double-click-observer.ts';
import { cleanMathml, mathmlBehind } from './clean-mathml.ts';
import { FormulaCommand } from './formula-commands.ts';
import { FormulaIntegration } from './formula-integration.ts';
import { drawInlinePicture, getInlinePicture } from './inline-pictures.ts';

export const INLINE_FORMULA = 'mathml';

export class MathType extends Plugin {
  static get pluginName() {
    return 'MathType' as const;
  }

  readonly integration = new FormulaIntegration(this.editor);

  init(): void {
    const { commands, conversion, data, model } = this.editor;
    model.schema.register(INLINE_FORMULA, { inheritAllFrom: '$inlineObject', allowAttributes: ['formula'] });
    // else the blank before a formula would be saved as one that does not break
    data.htmlProcessor.domConverter.inlineObjectElements.push('math');
    conversion.for('upcast').add((dispatcher) => dispatcher.on<UpcastElementEvent>('element:math', this.read));
    // a formula that stood alone and is pasted into a line
    conversion.for('upcast').elementToElement({
      view: (image) => (image.name === 'img' && !image.findAncestor('figure') && mathmlBehind(image) ? { name: true } : null),
      model: (image, { writer }) => writer.createElement(INLINE_FORMULA, { formula: mathmlBehind(image) }),
      converterPriority: 'high',
    });
    conversion.for('dataDowncast').elementToElement({ model: INLINE_FORMULA, view: write });
    conversion.for('editingDowncast').elementToStructure({ model: { name: INLINE_FORMULA, attributes: ['formula'] }, view: this.show });
    commands.add('MathType', new FormulaCommand(this.editor, 'math'));
    commands.add('ChemType', new FormulaCommand(this.editor, 'chemistry'));
    onDoubleClick(this, (formula) => {
      if (formula.name !== INLINE_FORMULA) return;
      const isChemistry = /^<math[^>]*\sclass="chemistry"/.test(String(formula.getAttribute('formula')));
      this.editor.execute(isChemistry ? 'ChemType' : 'MathType', { target: formula });
    });
  }

  override destroy(): void {
    this.integration.destroy();
    super.destroy();
  }

  private read = (_event: unknown, data: UpcastElementEvent['args'][0], api: UpcastConversionApi): void => {
    const { viewItem, modelCursor } = data;
    if (!api.consumable.test(viewItem, { name: true })) return;
    const page = this.editor.data.htmlProcessor.domConverter.viewToDom(viewItem) as Element;
    const formula = api.writer.createElement(INLINE_FORMULA, { formula: cleanMathml(page.outerHTML) });
    if (!api.safeInsert(formula, modelCursor)) return;
    api.consumable.consume(viewItem, { name: true });
    api.updateConversionResult(formula, data);
  };

  private show = (formula: ModelElement, { writer }: DowncastConversionApi) => {
    const { view } = this.editor.editing;
    const mathml = String(formula.getAttribute('formula'));
    const picture = getInlinePicture(mathml);
    const image = writer.createEmptyElement('img', { 'data-mathml': mathml, alt: mathml.replace(/<[^>]*>/g, ''), ...picture });
    if (!picture) {
      void drawInlinePicture(mathml).then(({ src, style }) => {
        if (!image.isAttached() || this.editor.state === 'destroyed') return;
        view.change((later) => {
          later.setAttribute('src', src, image);
          later.setAttribute('style', style, image);
        });
      });
    }
    return toWidget(writer.createContainerElement('span', { class: 'zq-formula' }, [image]), writer, { label: 'formula' });
  };
}

function write(formula: ModelElement, { writer }: DowncastConversionApi) {
  const page = new DOMParser().parseFromString(String(formula.getAttribute('formula')), 'text/html');
  const math = page.querySelector('math');
  const attributes = Object.fromEntries([...(math?.attributes ?? [])].map(({ name, value }) => [name, value]));
  return writer.createRawElement('math', attributes, (element) => element.replaceChildren(...(math?.cloneNode(true).childNodes ?? [])));
}
