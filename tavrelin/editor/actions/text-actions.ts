/** Formats and lists, as actions over the focused editor. */
import type { ActionClass } from '../../../tolvenic/action.ts';
import { basicActions } from '../../../tolvenic/basic-actions-manager.ts';
import { editorCommand, EditorCommandAction, type EditorCommandInit } from '../../../tolvenic/editor-command-action.ts';

type TextActionClass = ActionClass<EditorCommandInit>;

/** On in lists of this style; makes one of other paragraphs. */
const listStyle = (actionId: string, type: string): TextActionClass =>
  class extends EditorCommandAction {
    static readonly actionId = actionId;
    readonly commandName = 'listStyle';

    override get isOn(): boolean {
      return this.command?.value === type;
    }
    override exec(): unknown {
      return this.command?.execute({ type });
    }
  };

/** In menu order. The empty style is that of the document's style template. */
export const numberedListStyles = [
  ['numberedListDecimal', 'Decimal', 'decimal'],
  ['numberedListDecimalLeadingZero', 'Decimal with Leading Zeroes', 'decimal-leading-zero'],
  ['numberedListLowerLatin', 'Lowercase Latin', 'lower-latin'],
  ['numberedListUpperLatin', 'Uppercase Latin', 'upper-latin'],
  ['numberedListLowerRoman', 'Lowercase Roman', 'lower-roman'],
  ['numberedListUpperRoman', 'Uppercase Roman', 'upper-roman'],
] as const;

export const textActions: readonly TextActionClass[] = [
  ...basicActions,
  ...['bold', 'italic', 'strikethrough', 'underline', 'subscript', 'superscript', 'bulletedList', 'numberedList'].map((name) =>
    editorCommand(name),
  ),
  listStyle('numberedListDefault', 'default'),
  ...numberedListStyles.map(([actionId, , type]) => listStyle(actionId, type)),
  editorCommand('increaseIndent', 'indent'),
  editorCommand('decreaseIndent', 'outdent'),
];
