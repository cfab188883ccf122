/** Deletions of at most five characters have a class of their own: practice writes them in double brackets. */
import { Plugin, type DowncastDispatcher } from 'ckeditor5';
import { isClaimAmendingEnabled, SHORT_DELETION_CLASS } from '../claim-editing.ts';
import { isShortDeletion } from '../short-deletion.ts';

export class ClaimAmendingShortDeletion extends Plugin {
  static get pluginName() {
    return 'ClaimAmendingShortDeletion' as const;
  }

  init(): void {
    const { editor } = this;
    if (!isClaimAmendingEnabled(editor, 'shortDeletion')) return;
    const mark = (dispatcher: DowncastDispatcher) =>
      dispatcher.on(
        'addMarker:suggestion:deletion',
        (_event, { markerName, markerRange }, { mapper, writer }) => {
          const isShort = isShortDeletion(editor, markerName, markerRange);
          for (const element of mapper.markerNameToElements(markerName) ?? [])
            writer[isShort ? 'addClass' : 'removeClass'](SHORT_DELETION_CLASS, element);
        },
        { priority: 'low' },
      );
    editor.conversion.for('editingDowncast').add(mark);
  }
}
