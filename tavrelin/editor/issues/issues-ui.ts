/** Offers to modify or remove the issue at the caret, and shows the text being chosen for an issue. */
import { Plugin, type Editor, type ModelRange } from 'ckeditor5';
import { FunctionCommand } from '../function-command.ts';
import { findIssueInRange } from '../issue-markers.ts';
import { ISSUE_CANDIDATE_MARKER } from '../marker-names.ts';
import { IconButtonView } from '../ui/icon-button-view.ts';
import { PopoverBalloonPanelView } from '../ui/popover-balloon-panel-view.ts';
import { aboveOrBelow, whenSelectionRests } from '../ui/selection-balloon.ts';

/** Fires "on-modifyIssue" and "on-removeIssue". */
export class IssuesUI extends Plugin {
  static get pluginName() {
    return 'IssuesUI' as const;
  }

  /** The issue for which the balloon is open. */
  declare issueId: string | undefined;
  private balloon: PopoverBalloonPanelView | undefined;
  /**
   * Ends the watch on the selection; set by init and called by destroy.
   */
  private stop: (() => void) | undefined;

  init(): void {
    const { editor } = this;
    // Makes issueId observable. The field above is merely declared because set throws when the
    // object already has a plain property of that name.
    this.set('issueId', undefined);
    editor.conversion
      .for('editingDowncast')
      .markerToHighlight({ model: ISSUE_CANDIDATE_MARKER, view: { classes: 'oa-issue-candidate-highlighted' } });
    editor.commands.add('highlightCandidateIssue', new FunctionCommand(editor, highlightCandidate, { affectsData: false }));
    editor.commands.add('unhighlightCandidateIssue', new FunctionCommand(editor, unhighlightCandidate, { affectsData: false }));
    this.stop = whenSelectionRests(editor, () => this.showHideBalloon());
  }

  override destroy(): void {
    this.stop?.();
    this.balloon?.destroy();
    super.destroy();
  }

  /**
   * Ends in either pin or hide, so that the open balloon and issueId stay in step. Without focus,
   * a selected range or an issue that the range touches, it hides.
   */
  showHideBalloon(): void {
    const { editing, model, ui } = this.editor;
    const { mapper, view } = editing;
    const selected = view.document.selection.getFirstRange();
    const issue = ui.focusTracker.isFocused && selected && findIssueInRange(model, mapper.toModelRange(selected));
    if (!issue) return this.hide();
    // The shared range goes from model to view to DOM. For a caret that range is the caret itself,
    // so the balloon points there and not at the whole issue.
    const target = view.domConverter.viewRangeToDom(mapper.toViewRange(issue.issueRange));
    (this.balloon ??= this.createBalloon()).pin({ target, positions: aboveOrBelow });
    this.issueId = issue.id;
  }

  private hide(): void {
    this.balloon?.hide();
    this.issueId = undefined;
  }

  private createBalloon(): PopoverBalloonPanelView {
    const { editor } = this;
    const balloon = new PopoverBalloonPanelView({ editor, classNames: ['edit-issues-ui-balloon'] });
    for (const [label, command] of [
      ['Modify', 'modifyIssue'],
      ['Remove', 'removeIssue'],
    ] as const) {
      // The balloon is reused from issue to issue, so the id is read at the press, not when the
      // button is made. The command and the event come before hide, which clears the id.
      const onMousedown = () => {
        if (!this.issueId) return;
        editor.execute(command, this.issueId);
        this.fire(`on-${command}`);
        this.hide();
      };
      // The label also decides the class: Remove gives edit-issue-remove, by which the tests find
      // the button.
      const classNames = ['edit-issue-button', `edit-issue-${label.toLowerCase()}`];
      balloon.content.add(new IconButtonView({ editor, label, classNames, onMousedown }));
    }
    return balloon;
  }
}

/** Not undoable: undoing the issue made of it would show the candidate again. */
function highlightCandidate({ model }: Editor, range: ModelRange): void {
  model.enqueueChange({ isUndoable: false }, (writer) => {
    // One candidate exists at a time. A further call moves its marker, since addMarker would throw
    // on a name in use.
    if (model.markers.has(ISSUE_CANDIDATE_MARKER)) writer.updateMarker(ISSUE_CANDIDATE_MARKER, { range });
    else writer.addMarker(ISSUE_CANDIDATE_MARKER, { range, usingOperation: true, affectsData: false });
    writer.setSelection(null);
  });
}

function unhighlightCandidate({ model }: Editor): void {
  // createIssue calls this even when no candidate is shown, and removeMarker would throw on a
  // missing marker.
  if (model.markers.has(ISSUE_CANDIDATE_MARKER))
    model.enqueueChange({ isUndoable: false }, (writer) => writer.removeMarker(ISSUE_CANDIDATE_MARKER));
}
