/** The text that the user was in before a panel took the focus: what the panel inserts goes there, at the caret. */
import { ModelLiveRange, type ModelRange } from 'ckeditor5';
import type { RichTextEditor } from '../create-editor.ts';
import type { EditorService } from '../editor-service.ts';
import { ensureProperSpacing } from '../paste/paste-spacing.ts';

export const noTextMessage = 'Click into the text first, where this should stand.';

export class LastText {
  private editor: RichTextEditor | undefined;

  constructor(editorService: EditorService) {
    this.editor = editorService.peekFocusedEditor?.editor;
  }

  /** For `editorFocused`. */
  readonly follow = ({ editor }: { readonly editor: RichTextEditor }): void => void (this.editor = editor);

  /** As one step, with blanks between it and the words around it. False as long as the user has been in no text. */
  insert(write: (editor: RichTextEditor) => ModelRange): boolean {
    const { editor } = this;
    if (!editor || editor.state === 'destroyed') return false;
    editor.editing.view.focus();
    editor.model.change(() => {
      const inserted = ModelLiveRange.fromRange(write(editor));
      ensureProperSpacing(editor, inserted);
      inserted.detach();
    });
    return true;
  }
}
