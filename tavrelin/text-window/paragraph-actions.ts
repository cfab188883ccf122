/** Styles, numbers, lists, alignment and columns of whole paragraphs, and tables between them, as actions over the focused editor. */
import type { ActionClass } from '../../tolvenic/action.ts';
import { editorCommand, EditorCommandAction, type EditorCommandInit } from '../../tolvenic/editor-command-action.ts';
import { paragraphStyleOptions, plainParagraph } from '../editor/paragraph-styles.ts';

type ParagraphAction = ActionClass<EditorCommandInit>;

/** On where the command has this value. */
const choice = (actionId: string, commandName: string, value: string, args: unknown = value): ParagraphAction =>
  class extends EditorCommandAction {
    static readonly actionId = actionId;
    readonly commandName = commandName;

    override get isOn(): boolean {
      return this.command?.value === value;
    }
    override exec(): unknown {
      return this.command?.execute(args);
    }
  };

const styleId = (model: string) => `style-${model}`;
const styleItem = ({ model, title }: { readonly model: string; readonly title: string }) => [title, styleId(model)] as const;

/** Header and footer lines have sections of their own. */
const styles = paragraphStyleOptions.filter(({ model }) => !['header', 'footer'].includes(model));
const caption = styles.find(({ model }) => model === 'figureCaption')!;

/** Label and action, in menu order. */
export const paragraphStyleItems = styles.map(styleItem);
export const claimStyleItems = [plainParagraph, caption].map(styleItem);
export const alignmentItems = [
  ['Align Left', 'alignLeft'],
  ['Align Center', 'alignCenter'],
  ['Align Right', 'alignRight'],
  ['Justify', 'alignJustify'],
] as const;

/** A list goes on where the one before it ended, or begins anew. */
const numbering = (actionId: string, isContinued: boolean): ParagraphAction =>
  class extends EditorCommandAction {
    static readonly actionId = actionId;
    readonly commandName = 'syncNumberedList';

    override get isEnabled(): boolean {
      return super.isEnabled && this.command?.value !== isContinued;
    }
    override get isOn(): undefined {
      return undefined;
    }
  };

class TwoColumns extends EditorCommandAction {
  static readonly actionId = 'twoColumns';
  readonly commandName = 'setPageColumns';

  override get isOn(): boolean {
    return this.command?.value === 2;
  }
  override exec(): unknown {
    return this.isOn ? this.editorService.commands.removePageColumns?.execute() : this.command?.execute(2);
  }
}

/** Its menu adds rows and columns. */
class InsertTable extends EditorCommandAction {
  static readonly actionId = 'insertTable';
  readonly commandName = 'insertTable';

  override exec(): unknown {
    return this.command?.execute({ rows: 3, columns: 3 });
  }
}

export const paragraphActions: readonly ParagraphAction[] = [
  ...styles.map(({ model }) => choice(styleId(model), 'styleParagraphs', model)),
  ...alignmentItems.map(([, actionId]) => {
    const value = actionId.slice('align'.length).toLowerCase();
    return choice(actionId, 'alignment', value, { value });
  }),
  editorCommand('paragraphNumbered'),
  numbering('continueNumbering', true),
  numbering('restartNumbering', false),
  TwoColumns,
  InsertTable,
];
