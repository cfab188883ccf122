/** Marks the issues in an examiner's text; they are saved with it. */
import { Plugin, type DowncastAddMarkerEvent, type DowncastDispatcher, type Editor, type ModelRange } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { FunctionCommand } from '../function-command.ts';
import { findIssueMarker } from '../issue-markers.ts';
import { issueMarkerName, markerGroups } from '../marker-names.ts';

export class IssuesEditing extends Plugin {
  static get pluginName() {
    return 'IssuesEditing' as const;
  }

  init(): void {
    const { commands, conversion } = this.editor;
    conversion.for('upcast').dataToMarker({ view: markerGroups.issue });
    conversion.for('dataDowncast').markerToData({ model: markerGroups.issue });
    // Its high priority puts it ahead of the markerToData converter, and it takes only issues
    // whose two ends both lie where text may stand.
    conversion.for('dataDowncast').add((dispatcher) => this.storeEndsInText(dispatcher));
    conversion.for('editingDowncast').markerToHighlight({
      model: markerGroups.issue,
      view: ({ markerName }) => {
        // issue:a:103 gives the id a and the category 103. issue:a gives no category, and the
        // override attribute is then left off.
        const [, id = '', category] = markerName.split(':');
        return {
          classes: 'oa-issue-highlighted',
          attributes: { 'data-issue-id': id, ...(category && { 'data-type-override': category }) },
        };
      },
    });
    commands.add('createIssue', new FunctionCommand(this.editor, createIssue));
    commands.add('modifyIssue', new FunctionCommand(this.editor, modifyIssue));
    commands.add('removeIssue', new FunctionCommand(this.editor, removeIssue));
  }

  /** Beside a citation the engine would write attributes of it, but the readers of stored issues look for elements. */
  private storeEndsInText(dispatcher: DowncastDispatcher): void {
    const { schema } = this.editor.model;
    dispatcher.on<DowncastAddMarkerEvent>(
      `addMarker:${markerGroups.issue}`,
      (event, { markerName, markerRange }, { consumable, mapper, writer }) => {
        const { start, end } = markerRange;
        // The position test comes before consume: when it fails, the marker is still unconsumed,
        // and the markerToData converter can write it as attributes, as for an issue around a
        // whole paragraph.
        if (![start, end].every((position) => schema.checkChild(position, '$text')) || !consumable.consume(markerRange, event.name)) return;
        // Id and category together, a:103 from issue:a:103, so that loading restores the same
        // marker name.
        const name = markerName.slice(markerGroups.issue.length + 1);
        // the end first: an element put at the start would shift it
        writer.insert(mapper.toViewPosition(end), writer.createUIElement('issue-end', { name }));
        writer.insert(mapper.toViewPosition(start), writer.createUIElement('issue-start', { name }));
        event.stop();
      },
      { priority: 'high' },
    );
  }
}

function createIssue(
  editor: Editor,
  range: ModelRange,
  { id = crypto.randomUUID(), issueCategory }: { id?: string; issueCategory?: string } = {},
) {
  // unhighlightCandidateIssue enqueues its change, so it waits for this block to end and runs as a
  // batch of its own. Undo then takes back the issue alone, which usingOperation has put in the
  // history.
  editor.model.change((writer) => {
    editor.execute('unhighlightCandidateIssue');
    writer.addMarker(issueMarkerName(id, issueCategory), { range, usingOperation: true, affectsData: true });
  });
}

/** Hands the issue to the screen, which lets the user choose again, makes a new issue and removes this one. */
function modifyIssue(editor: Editor, issueId: string): void {
  const marker = findIssueMarker(editor.model, issueId);
  if (!marker) return reportMissing(issueId, 'modifyIssue');
  editor.model.change((writer) => writer.setSelection(null));
  const settings = editor.config.get('issues');
  // Undefined for a marker named without a category, and passed on like that. A category is
  // checked first: the tests accept 103, while odd is reported and the screen is not called. With
  // no issues config, any category counts as unrecognized.
  const issueCategory = marker.name.split(':')[2];
  if (issueCategory && !settings?.isIssueCategory(issueCategory))
    captureException('Unrecognized issue category annotation', { issueCategory });
  else settings?.modifyIssue(issueId, issueCategory);
}

function removeIssue({ model }: Editor, issueId: string): void {
  // The id alone is enough: a also finds issue:a:103. A plain change keeps the removal undoable.
  const marker = findIssueMarker(model, issueId);
  if (marker) model.change((writer) => writer.removeMarker(marker));
  else reportMissing(issueId, 'removeIssue');
}

/**
 * The command name tells the reports apart, since both callers send the same message.
 */
function reportMissing(issueId: string, commandName: string): void {
  captureException('Issue marker not found', { issueId, commandName });
}
