/**
 * Lets an undo take back claims that were just added, in the first of them or in the one from which they were made. Those in which
 * somebody has written since stay. The caret goes back to where it was, and stays there when a redo adds the claims again.
 */
import { renderSettled } from '@ember/renderer';
import { bringCaret } from '../common/caret-on-its-way.ts';
import { captureException } from '../common/report.ts';
import type { Claim } from '../document-services/claims/claim.ts';
import type { ClaimsService } from '../document-services/claims/claims-service.ts';
import { deleteRevocably } from '../document-services/claims/deleted-claims.ts';
import { addEmptyStep, joinUndoSteps } from '../editor/undo-step.ts';

export function undoAdding(service: ClaimsService, added: readonly Claim[], source: Claim | undefined): void {
  const texts = new Map(added.map(({ id, html }) => [id, html]));
  const sourceId = source?.id;
  let restore: (() => Promise<void>) | undefined;

  const undo = async () => {
    const untouched = service.claims.filter(({ id, html }) => texts.get(id) === html);
    if (!untouched.length) return;
    const { number } = untouched[0]!;
    restore = deleteRevocably(service, untouched);
    const next = service.claims.find(({ id }) => id === sourceId) ?? service.claims[Math.max(number - 2, 0)];
    if (next) await goOnIn(next);
  };
  const redo = async () => {
    await restore?.();
    restore = undefined;
  };
  const editors = new Set([source, added[0]].flatMap((claim) => claim?.body.editor ?? []));
  // the step is undone in an editor that goes with its claim
  const later = (step: () => Promise<void>) => () => void bringCaret(() => Promise.resolve().then(step)).catch(captureException);
  joinUndoSteps(
    Array.from(editors, (editor) => [editor, addEmptyStep(editor)]),
    { undo: later(undo), redo: later(redo) },
  );
}

/** Where its caret was. */
async function goOnIn(claim: Claim): Promise<void> {
  const { view } = (await claim.body.wake()).editing;
  await renderSettled();
  view.focus();
  view.scrollToTheSelection();
}
