/** Insert and change formulas through the formula dialog. An empty formula goes. */
import { Command, type Editor, type ModelElement } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import type { FormulaKind } from './edit-formula.ts';
import type { FormulaIntegration } from './formula-integration.ts';
import { mathmlToSvgDataUrl, SVG_DATA_URL_PREFIX } from './mathml-to-svg.ts';

interface FormulaOptions {
  /** The formula to change; default: the selected one, else a new one. */
  readonly target?: ModelElement | undefined;
}

/** A formula in the line. */
export class FormulaCommand extends Command {
  private readonly kind: FormulaKind;

  constructor(editor: Editor, kind: FormulaKind) {
    super(editor);
    this.kind = kind;
  }

  override refresh(): void {
    const { document, schema } = this.editor.model;
    this.isEnabled = schema.checkChild(document.selection.getFirstPosition()!, 'mathml');
  }

  override execute({ target }: FormulaOptions = {}): Promise<void> {
    const { editor, kind } = this;
    const selected = editor.model.document.selection.getSelectedElement();
    const formula = target ?? (selected?.name === 'mathml' ? selected : undefined);
    return editor.plugins.get('MathType').integration.open({
      kind,
      mathml: formula?.getAttribute('formula') as string | undefined,
      insert: (mathml) => () => replaceFormula(editor, formula, mathml, 'mathml', { formula: mathml }),
    });
  }
}

interface FormulaBlockOptions {
  readonly integration?: FormulaIntegration;
  readonly targetImg?: ModelElement | undefined;
}

/** A formula that stands alone: a picture with the MathML behind it. */
export class FormulaBlockCommand extends Command {
  private readonly kind: FormulaKind;

  constructor(editor: Editor, kind: FormulaKind) {
    super(editor);
    this.kind = kind;
  }

  override refresh(): void {
    this.isEnabled = !!this.editor.commands.get('insertImage')?.isEnabled;
  }

  override execute({ integration, targetImg }: FormulaBlockOptions = {}): Promise<void> | undefined {
    const { editor, kind } = this;
    if (!integration) {
      captureException(`${kind === 'math' ? 'MathType' : 'ChemType'}Block must be called with a MathType integration`);
      return undefined;
    }
    return integration.open({
      kind,
      mathml: targetImg?.getAttribute('formula') as string | undefined,
      insert: async (mathml) => {
        const src = mathml && (await draw(mathml));
        const attributes = { src, formula: mathml, ...(kind === 'chemistry' && { customEditor: 'chemistry' }) };
        return () => replaceFormula(editor, targetImg, mathml, 'imageBlock', attributes);
      },
    });
  }
}

/** A formula that cannot be drawn has an empty picture: it must not be lost. */
async function draw(mathml: string): Promise<string> {
  try {
    return await mathmlToSvgDataUrl(mathml, 'block');
  } catch (error) {
    captureException(error);
    return SVG_DATA_URL_PREFIX;
  }
}

/** While changes are tracked the old formula is struck and the new one inserted, so that either can be kept. */
function replaceFormula(
  { model, plugins }: Editor,
  old: ModelElement | undefined,
  mathml: string,
  name: string,
  attributes: Record<string, string>,
): void {
  if (old && !old.root.document) return;
  model.change((writer) => {
    const place = old && model.createSelection(old, 'on');
    const isRecording = plugins.has('TrackChangesEditing') && plugins.get('TrackChangesEditing').isRecording;
    if (!mathml) {
      if (place) model.deleteContent(place);
      return;
    }
    const formula = old && !isRecording ? old : writer.createElement(name, attributes);
    if (formula === old) writer.setAttributes(attributes, old);
    else model.insertObject(formula, place, null, { setSelection: 'on', ...(!place && { findOptimalPosition: 'auto' }) });
    // the next letter would replace a selected formula
    if (model.schema.isInline(formula)) writer.setSelection(formula, 'after');
  });
}
