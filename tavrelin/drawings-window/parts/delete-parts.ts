/** Deletes parts; asks first when text or drawings refer to them. */
import { ConfirmDialog } from '../../../tolvenic/confirm-dialog.gts';
import { trackDeleteParts } from '../../drawings/changes/delete-parts.ts';
import { isPartMentioned } from '../../drawings/figures/part-mentions.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';
import type { PartsHost } from './parts-host.ts';

export function deletePartsAsking(parts: readonly DocumentPart[], { services, undoStack, vorlane }: PartsHost): void {
  const onConfirm = () => undoStack.add(trackDeleteParts(services, parts));
  const isMentioned = parts.some((part) => isPartMentioned(part, services));
  const isShown = parts.some((part) => services.drawings.cellsForPart(part)?.length);
  if (!isMentioned && !isShown) return onConfirm();
  vorlane.render(ConfirmDialog, {
    title: parts.length === 1 ? 'Delete Part?' : `Delete ${parts.length} Parts?`,
    text: `${parts.length === 1 ? 'This part is' : 'One or more parts are'} ${useOf(isMentioned, isShown)} Are you sure you want to delete?`,
    verb: 'Delete',
    onConfirm,
  });
}

function useOf(isMentioned: boolean, isShown: boolean): string {
  if (!isShown) return 'tagged in the specification. If you delete, the tags will become broken.';
  if (!isMentioned)
    return 'used to number elements/links in the figures. If you delete, the elements/links in the figures will lose their numbers.';
  return 'tagged in the specification and also used to number elements/links in the figures. If you delete, the tags in the specification will become broken and the elements/links in the figures will lose their numbers.';
}
