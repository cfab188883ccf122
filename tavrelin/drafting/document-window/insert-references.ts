/** Puts a new numbered label, a reference to a new part, or text that follows the document at the caret. */
import { Action, type ActionInit } from '../../../tolvenic/action.ts';
import { editorCommand, EditorCommandAction } from '../../../tolvenic/editor-command-action.ts';
import type { LabelsManager } from '../../document-services/base/labels-manager.ts';
import type { DocumentInfoId } from '../../editor/auto-sync.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';

interface InsertReferenceInit extends ActionInit {
  readonly editorService: EditorService;
}

abstract class InsertReference extends Action {
  private readonly editorService: EditorService;
  protected abstract readonly commandName: 'insertLabel' | 'createAndInsertNewPart';

  constructor(init: InsertReferenceInit) {
    super(init);
    this.editorService = init.editorService;
  }

  protected get editor() {
    return this.editorService.focusedEditor?.editor;
  }
  override get isEnabled(): boolean {
    return this.editorService.commands[this.commandName]?.isEnabled ?? false;
  }
}

export class InsertLabel extends InsertReference {
  protected readonly commandName = 'insertLabel';
  private readonly name: string;

  constructor({ name, ...init }: InsertReferenceInit & { readonly name: string }) {
    super(init);
    this.name = name;
  }

  exec(): void {
    const { editor, name } = this;
    const range = editor?.model.document.selection.getFirstRange();
    if (!editor || !range) return;
    const label = editor.execute('insertLabel', { name, id: crypto.randomUUID() }, range);
    const view = editor.editing.mapper.toViewElement(label);
    if (view && name === NEW_LABEL) editor.plugins.get('LabelEditing').showLabelFormBalloon(view);
  }
}

/** The user gives the part its name in a balloon at the reference. */
export class InsertNewPart extends InsertReference {
  static readonly actionId = 'insertNewPart';
  protected readonly commandName = 'createAndInsertNewPart';

  /** Only texts beside drawings know to whose parts a new one belongs. */
  override get isEnabled(): boolean {
    const { getCreatePartSeriesIndex } = this.editor?.config.get('insertions') ?? {};
    const locator = this.editor?.config.get('locator');
    return super.isEnabled && getCreatePartSeriesIndex?.(locator && 'path' in locator ? locator.path : '') !== undefined;
  }
  exec(): void {
    const { editor } = this;
    if (!editor) return;
    const { model, plugins } = editor;
    const replaced = getRangeText(model, model.document.selection.getFirstRange()!);
    const { range, newPart } = editor.execute('createAndInsertNewPart', {});
    if (!range || !newPart) return;
    const name = replaced.replace(/\s\d+\w*\s*$/, '').trim(); // "washer" of a selected "washer 32"
    plugins.get('LabelEditing').showPartFormBalloon(range, newPart, name);
    if (name) newPart.name = name;
  }
}

/** Label and action, in menu order. Headers and footers are made of them. */
export const documentInfoItems = [
  ['Title', 'insertTitle'],
  ['Docket Number', 'insertDocketNumber'],
  ['Page Number', 'insertPageNumber'],
] as const;

const insertDocumentInfo = (actionId: string, item: DocumentInfoId) =>
  class extends EditorCommandAction {
    static readonly actionId = actionId;
    readonly commandName = 'insertDocInfo';

    override exec(): unknown {
      return this.command?.execute(item);
    }
  };

export const insertFollowingText = [
  editorCommand('insertPartsList'),
  insertDocumentInfo('insertTitle', 'title'),
  insertDocumentInfo('insertDocketNumber', 'docket-number'),
  insertDocumentInfo('insertPageNumber', 'page-number'),
];

export const NEW_LABEL = 'New';
const DEFAULT_NAMES = ['Equation', 'Image', 'Table'];

export const getLabelNames = ({ labelNames }: Pick<LabelsManager, 'labelNames'>): readonly string[] => [
  ...new Set([...DEFAULT_NAMES, ...labelNames.filter((name) => name.trim() && name !== NEW_LABEL)]),
];
