/**
 * Comments and tracked changes of the whole document. Most of its texts sleep: they have marks, but no annotations on screen,
 * which are all that the shared actions know of.
 */
import type { Editor } from 'ckeditor5';
import type { ActionClass } from '../../tolvenic/action.ts';
import { ConfirmDialog } from '../../tolvenic/confirm-dialog.gts';
import { hostAction } from '../../tolvenic/host-action.ts';
import type { Vorlane } from '../../tolvenic/page-services.ts';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { annotationNotes, annotationsOf, nextAnnotation } from '../editor/annotations/annotation-notes.ts';
import type { EditorService } from '../editor/editor-service.ts';
import type { SleepingText } from '../editor/fields/sleeping-text.ts';
import { markerGroup, markerGroups, markerThreadId } from '../editor/marker-names.ts';
import { textOf } from '../editor/page/wake-in-view.ts';
import { enter } from '../editor/page/enter-text.ts';
import { changeInOneUndoStep, changeTogether } from '../editor/fields/change-texts.ts';
import { offerToTakeBack } from './offer-to-take-back.ts';

interface DocumentReviewHost {
  readonly services: Pick<ServicesManager, 'caseData' | 'comments' | 'suggestions'>;
  readonly editorService: EditorService;
  readonly messageService: SystemMessages;
  readonly vorlane: Vorlane;
}
type Group = typeof markerGroups.comment | typeof markerGroups.suggestion;

const surfaces = (): Element[] => [...document.querySelectorAll('.zq-page [data-text]')];
/** Also the title, which stands outside of the pages. */
type MarkedText = Pick<SleepingText, 'editor' | 'content'>;
const titleOf = ({ titleContainer: content }: DocumentReviewHost['services']['caseData']): MarkedText => ({
  editor: content.editor,
  content,
});
const marksOf = ({ content }: MarkedText, ...groups: readonly Group[]): string[] =>
  content.markers.map(({ name }) => name).filter((name) => groups.includes(markerGroup(name) as Group));

const hasComments = ({ services }: DocumentReviewHost): boolean => services.comments.threads.length > 0;
const hasChanges = ({ services }: DocumentReviewHost): boolean => services.suggestions.suggestions.length > 0;

type SettleAll = 'acceptAllSuggestions' | 'discardAllSuggestions';

const settleAll = (actionId: string, command: SettleAll, done: string) =>
  hostAction(
    actionId,
    ({ messageService, services }: DocumentReviewHost) => {
      const texts = [titleOf(services.caseData), ...surfaces().map(textOf)].filter((text) => marksOf(text, 'suggestion').length);
      if (!texts.length) return;
      offerToTakeBack(messageService, `All suggestions have been ${done}.`, settleTexts(texts, command));
    },
    hasChanges,
  );

/** The result takes it back, and says how many texts had to stay as they are. */
function settleTexts(texts: readonly MarkedText[], command: SettleAll): () => number {
  const settleAwake = (editor: Editor) =>
    editor.model.change(({ batch }) => {
      editor.execute(command);
      return batch;
    });
  const settleAsleep = (asleep: readonly MarkedText[]) =>
    changeTogether(asleep, () => {
      // they share an editor
      for (const editor of new Set<Editor>(asleep.map(({ content }) => content.editor))) editor.execute(command);
    });
  const takeBack = changeInOneUndoStep(texts, settleAwake, settleAsleep);
  return () => takeBack() ?? 0;
}

function deleteAllComments({ threads }: DocumentReviewHost['services']['comments']): void {
  for (const text of surfaces().map(textOf)) {
    const { editor } = text.content;
    const channelId = editor.config.get('collaboration')?.channelId ?? '';
    for (const name of marksOf(text, 'comment'))
      editor.plugins.get('CommentsRepository').removeCommentThread({ channelId, threadId: markerThreadId(name) });
  }
  for (const thread of [...threads]) thread.delete(); // those of texts that sleep
}

/** From the caret, or from the page's beginning or end. */
async function goToAnnotation({ editorService }: DocumentReviewHost, way: 1 | -1): Promise<void> {
  const { focusedEditor } = editorService;
  const all = surfaces();
  const here = focusedEditor ? all.findIndex((surface) => surface.contains(focusedEditor.editor.sourceElement)) : -1;
  const managerOf = (editor: Editor | undefined) => editorService.annotationsManagers.filter((manager) => manager.editor === editor);
  const inText = nextAnnotation(managerOf(focusedEditor?.editor), { focusedEditor }, way);
  if (inText) return inText.focus();
  const further = way > 0 ? all.slice(here + 1) : (here < 0 ? all : all.slice(0, here)).toReversed();
  const next = further.find((surface) => marksOf(textOf(surface), 'comment', 'suggestion').length);
  if (!next) return;
  await enter(next, way > 0 ? 'start' : 'end');
  const note = annotationNotes(managerOf(textOf(next).editor)).at(way > 0 ? 0 : -1);
  if (note) annotationsOf(note)[0]!.focus();
}

const goTo = (actionId: string, way: 1 | -1) =>
  hostAction(
    actionId,
    (host: DocumentReviewHost) => goToAnnotation(host, way).catch(captureException),
    (host) => hasComments(host) || hasChanges(host),
  );

export const documentReviewActions: readonly ActionClass<DocumentReviewHost>[] = [
  settleAll('acceptAllSuggestions', 'acceptAllSuggestions', 'accepted'),
  settleAll('rejectAllSuggestions', 'discardAllSuggestions', 'rejected'),
  hostAction(
    'deleteAllComments',
    ({ vorlane, services }: DocumentReviewHost) =>
      vorlane.render(ConfirmDialog, {
        title: 'Delete All Comments',
        text: 'Deleted comments cannot be brought back.',
        verb: 'Delete',
        onConfirm: () => deleteAllComments(services.comments),
      }),
    hasComments,
  ),
  goTo('prevAnnotation', -1),
  goTo('nextAnnotation', 1),
];
