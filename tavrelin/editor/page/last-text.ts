/** The text that the user was in before a panel took the focus: what the panel inserts goes there, at the caret. */
import type { RichTextEditor } from '../create-editor.ts';
import type { EditorService } from '../editor-service.ts';

export const noTextMessage = 'Click into the text first, where this should stand.';

export class LastText {
  private editor: RichTextEditor | undefined;

  constructor(editorService: EditorService) {
    this.editor = editorService.peekFocusedEditor?.editor;
  }

  /** For `editorFocused`. */
  readonly follow = ({ editor }: { readonly editor: RichTextEditor }): void => void (this.editor = editor);

  /** It has the focus again. Nothing, as long as the user has been in no text. */
  enter(): RichTextEditor | undefined {
    const { editor } = this;
    if (!editor || editor.state === 'destroyed') return undefined;
    editor.editing.view.focus();
    return editor;
  }
}
