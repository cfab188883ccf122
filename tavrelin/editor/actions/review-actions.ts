/** Comments and tracked changes of all editors on screen, as actions. */
import { Action, type ActionClass, type ActionInit } from '../../../tolvenic/action.ts';
import { ConfirmDialog } from '../../../tolvenic/confirm-dialog.gts';
import { editorCommand } from '../../../tolvenic/editor-command-action.ts';
import type { Vorlane } from '../../../tolvenic/page-services.ts';
import { annotationNotes, nextAnnotation, settleNote } from '../annotations/annotation-notes.ts';
import { askToRemove } from '../annotations/comment-text.gts';
import type { EditorService } from '../editor-service.ts';

/**
 * What the screen has to lend: the editors' shared state, and the place where confirmation dialogs
 * are rendered.
 */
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
  /** The one whose card is active, where several share the words. */
  exec(): void {
    const { activeAnnotations, selectedCommentThreads: threads } = this.editorService;
    // Of the threads a, b and c at the selection, b is taken if its card is the visited one. If
    // none of them is, the last, c, is taken; without active annotations the comparison finds
    // nothing and the same fallback applies. An empty list gives undefined, and nothing is asked.
    const thread = threads.find(({ threadId }) => threadId === activeAnnotations?.visitedThreadId) ?? threads.at(-1);
    if (thread) askToRemove(this.vorlane, thread);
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
      // The list is read on confirmation and not when the dialog opens, so threads added or
      // removed in the meantime are accounted for.
      onConfirm: () => {
        for (const thread of this.editorService.commentThreads) thread.remove();
      },
    });
  }
}

/** The change whose words are selected, as after a step to it, or else all that touch the selection. */
const settleSelected = (actionId: string, how: 'accept' | 'reject'): ActionClass<ReviewHost> =>
  class extends ReviewAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      // Tells only that the active editor is at a suggestion. Which one is meant, a visited change
      // or those in the selection, is settled in `exec`.
      return !!this.editorService.activeAnnotations?.isAtSuggestion;
    }
    exec(): void {
      const { activeAnnotations, commands } = this.editorService;
      // Notes of the active editor only, unlike the steps between annotations below, which take in
      // the managers of all editors.
      const notes = activeAnnotations ? annotationNotes([activeAnnotations]) : [];
      // A note can hold several changes. One visited change is enough to pick the note, and it is
      // then settled as a whole.
      const visited = notes.find(({ changes }) => changes.some((change) => change.isVisited));
      // The editor's commands say "discard" where the actions say "reject", so the name is
      // translated here. The command is the way out when no change was visited, and works on the
      // selection.
      if (visited) settleNote(visited, how);
      else commands[how === 'accept' ? 'acceptSuggestion' : 'discardSuggestion']?.execute();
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
      // Each command settles a whole editor, so the set keeps it from running once per suggestion:
      // three suggestions in two editors make two calls. The set is complete before the first
      // call, so it does not matter that suggestions vanish while the loop runs.
      for (const editor of new Set(this.editorService.suggestions.map((suggestion) => suggestion.editor))) editor.execute(command);
    }
  };

/**
 * `way` is 1 for the next annotation and -1 for the previous one.
 */
const goTo = (actionId: string, way: 1 | -1): ActionClass<ReviewHost> =>
  class extends ReviewAction {
    static readonly actionId = actionId;

    override get isEnabled(): boolean {
      return this.editorService.annotations.length > 0;
    }
    exec(): void {
      const { annotationsManagers, focusedEditor } = this.editorService;
      const selection = getSelection();
      // `getRangeAt(0)` throws when the selection has no range, as before the first click into the
      // page, hence the count is checked first. `null` then tells `nextAnnotation` that there is
      // no position in the page to start from.
      const domRange = selection?.rangeCount ? selection.getRangeAt(0) : null;
      // Without an annotation to go to, the focus stays where it is.
      nextAnnotation(annotationsManagers, { focusedEditor, domRange }, way)?.focus();
    }
  };

/**
 * Each first argument is the id that menus use, and the second is what the editor is told, so
 * `rejectAllSuggestions` runs `discardAllSuggestions`. Adding a comment needs no class of its own,
 * as it is a plain editor command.
 */
export const reviewActions: readonly ActionClass<ReviewHost>[] = [
  editorCommand('addCommentThread'),
  RemoveCommentThread,
  DeleteAllComments,
  settleSelected('acceptSuggestion', 'accept'),
  settleAll('acceptAllSuggestions', 'acceptAllSuggestions'),
  settleSelected('rejectSuggestion', 'reject'),
  settleAll('rejectAllSuggestions', 'discardAllSuggestions'),
  goTo('prevAnnotation', -1),
  goTo('nextAnnotation', 1),
];
