/** Comments and tracked changes of all editors on screen, as actions. */
import { Action, type ActionClass, type ActionInit } from '../../../tolvenic/action.ts';
import { ConfirmDialog } from '../../../tolvenic/confirm-dialog.gts';
import { editorCommand } from '../../../tolvenic/editor-command-action.ts';
import type { Vorlane } from '../../../tolvenic/page-services.ts';
import type { Annotation } from '../annotations/annotations.ts';
import type { EditorService } from '../editor-service.ts';

interface ReviewHost {
  readonly editorService: EditorService;
  readonly vorlane: Vorlane;
}

abstract class ReviewAction extends Action {
  protected readonly editorService: EditorService;
  protected readonly vorlane: Vorlane;

  constructor(init: ActionInit & ReviewHost) {
    super(init);
    this.editorService = init.editorService;
    this.vorlane = init.vorlane;
  }
}

class RemoveCommentThread extends ReviewAction {
  static readonly actionId = 'removeCommentThread';

  override get isEnabled(): boolean {
    return this.editorService.selectedCommentThreads.length > 0;
  }
  exec(): void {
    for (const thread of this.editorService.selectedCommentThreads) thread.remove();
  }
}

class DeleteAllComments extends ReviewAction {
  static readonly actionId = 'deleteAllComments';

  override get isEnabled(): boolean {
    return this.editorService.commentThreads.length > 0;
  }
  exec(): void {
    this.vorlane.render(ConfirmDialog, {
      title: 'Delete All Comments',
      text: 'Deleted comments cannot be brought back.',
      verb: 'Delete',
      onConfirm: () => {
        for (const thread of this.editorService.commentThreads) thread.remove();
      },
    });
  }
}

/** The changes at the selection. */
const settleSelected = (actionId: string, command: 'acceptSuggestion' | 'discardSuggestion'): ActionClass<ReviewHost> =>
  class extends ReviewAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      return this.editorService.selectedSuggestions.length > 0;
    }
    exec(): void {
      this.editorService.commands[command]?.execute();
    }
  };

/** One undo step in each editor. */
const settleAll = (actionId: string, command: 'acceptAllSuggestions' | 'discardAllSuggestions'): ActionClass<ReviewHost> =>
  class extends ReviewAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      return this.editorService.suggestions.length > 0;
    }
    exec(): void {
      for (const editor of new Set(this.editorService.suggestions.map((suggestion) => suggestion.editor))) editor.execute(command);
    }
  };

abstract class GoToAnnotation extends ReviewAction {
  override get isEnabled(): boolean {
    return this.editorService.annotations.length > 0;
  }
  exec(): void {
    const { annotations, focusedEditor } = this.editorService;
    const selection = getSelection();
    const position = { focusedEditor, domRange: selection?.rangeCount ? selection.getRangeAt(0) : null };
    // the one just visited is selected, and begins before the caret
    this.find(
      annotations.filter((annotation) => !focusedEditor || !annotation.isSelected || annotation.editor !== focusedEditor.editor),
      position,
    )?.focus();
  }
  protected abstract find(annotations: readonly Annotation[], from: Parameters<Annotation['isBefore']>[0]): Annotation | undefined;
}

class PreviousAnnotation extends GoToAnnotation {
  static readonly actionId = 'prevAnnotation';
  protected find: GoToAnnotation['find'] = (annotations, from) => annotations.findLast((annotation) => annotation.isBefore(from));
}

class NextAnnotation extends GoToAnnotation {
  static readonly actionId = 'nextAnnotation';
  protected find: GoToAnnotation['find'] = (annotations, from) => annotations.find((annotation) => annotation.isAfter(from));
}

export const reviewActions: readonly ActionClass<ReviewHost>[] = [
  editorCommand('addCommentThread'),
  RemoveCommentThread,
  DeleteAllComments,
  settleSelected('acceptSuggestion', 'acceptSuggestion'),
  settleAll('acceptAllSuggestions', 'acceptAllSuggestions'),
  settleSelected('rejectSuggestion', 'discardSuggestion'),
  settleAll('rejectAllSuggestions', 'discardAllSuggestions'),
  PreviousAnnotation,
  NextAnnotation,
];
