/**
 * Lets an undo take back claims that were just added, in the first of them or in the one from which they were made. Those in which
 * somebody has written since stay. The caret goes back to where it was, and stays there when a redo adds the claims again.
 */
import { renderSettled } from '@ember/renderer';
import { bringCaret } from '../common/page/caret-on-its-way.ts';
import type { Claim } from '../document-services/claims/claim.ts';
import type { ClaimsService } from '../document-services/claims/claims-service.ts';
import { deleteRevocably, untouchedAmong } from '../document-services/claims/deleted-claims.ts';
import { addJointStep } from '../editor/undo-step.ts';
import { revocable } from './delete-with-undo.ts';

export function undoAdding(service: ClaimsService, added: readonly Claim[], source: Claim | undefined): void {
  const findUntouched = untouchedAmong(service, added);
  const sourceId = source?.id;
  const deletion = revocable(async () => {
    const untouched = findUntouched();
    if (!untouched.length) return undefined;
    const { number } = untouched[0]!;
    const restore = deleteRevocably(service, untouched);
    const next = service.claims.find(({ id }) => id === sourceId) ?? service.claims[Math.max(number - 2, 0)];
    if (next) await goOnIn(next);
    return restore;
  });
  const editors = new Set([source, added[0]].flatMap((claim) => claim?.body.editor ?? []));
  addJointStep([...editors], { undo: () => bringCaret(deletion.redo), redo: () => bringCaret(deletion.undo) });
}

/** Where its caret was. */
async function goOnIn(claim: Claim): Promise<void> {
  const { view } = (await claim.body.wake()).editing;
  await renderSettled();
  view.focus();
  view.scrollToTheSelection();
}
