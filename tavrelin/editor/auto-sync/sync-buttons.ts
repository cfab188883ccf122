/** What the balloon offers for content that differs from its source. */
import type { AutoSyncButton } from '../auto-sync.ts';

export function sourceButtons(pullLabel: string, pushLabel: string): AutoSyncButton[] {
  return [
    { label: pullLabel, disableOnError: true, execute: (editor, marker) => editor.execute('syncReferenceFieldFromSource', marker) },
    { label: pushLabel, disableOnError: true, execute: (editor, marker) => editor.execute('syncReferenceFieldToSource', marker) },
    ignoreButton('Ignore sync'),
    {
      label: 'Delete synced content',
      execute: ({ model }, marker) => model.deleteContent(model.createSelection(marker.getRange()), { doNotResetEntireContent: true }),
    },
  ];
}

/** The text stays, as text of its own. */
export function ignoreButton(label: string): AutoSyncButton {
  return { label, execute: ({ model }, marker) => model.change((writer) => writer.removeMarker(marker)) };
}
