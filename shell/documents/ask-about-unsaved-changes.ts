/** The question before a document closes with changes that are not in the user's file. */
import type { Desktop, PageWindow } from '../../runtime/desktop.ts';

export type ChangesAnswer = 'discard' | 'cancel' | 'save';
const ANSWERS: readonly ChangesAnswer[] = ['discard', 'cancel', 'save'];

/** Names the documents, since several may be open. */
export async function askAboutUnsavedChanges(
  desktop: Pick<Desktop, 'showMessageBox'>,
  documents: readonly string[],
  parent?: PageWindow,
): Promise<ChangesAnswer> {
  const answer = await desktop.showMessageBox(
    {
      type: 'warning',
      title: 'Kelvo Variraz',
      message: 'You have unsaved changes. Do you want to save your changes?',
      detail: documents.join('\n'),
      buttons: ['Discard Changes', 'Cancel', 'Save'],
      defaultId: 2,
      cancelId: 1,
    },
    parent,
  );
  return ANSWERS[answer]!;
}
