/** What becomes of the selected claims in the response: each action writes another status before them. */
import type { ActionClass } from '../../../tolvenic/action.ts';
import type { AmendingState } from '../../document-services/claims/amending-state.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { addJointStep } from '../../editor/undo-step.ts';
import { ClaimAction, type ClaimActionHost } from '../../text-window/claims/claim-action.ts';
import { DeleteClaims } from '../../text-window/claims/claim-actions.ts';

const statusAction = (
  actionId: string,
  isAllowed: (state: AmendingState) => boolean,
  act: (state: AmendingState) => void,
): ActionClass<ClaimActionHost> =>
  class extends ClaimAction {
    static readonly actionId = actionId;

    protected override get selectedClaims(): readonly Claim[] {
      return super.selectedClaims.filter(({ amendingState }) => isAllowed(amendingState));
    }
    /** An undo in one of the claims takes it back in all. */
    async exec(): Promise<void> {
      const { selectedClaims } = this;
      const states = selectedClaims.map(({ amendingState }) => amendingState);
      const before = states.map(({ statusAction }) => statusAction);
      states.forEach(act);
      const after = states.map(({ statusAction }) => statusAction);
      const setAll = (actions: typeof before) => states.forEach((state, index) => (state.statusAction = actions[index]!));
      const editors = await Promise.all(selectedClaims.map(({ body }) => body.wake()));
      addJointStep(editors, { undo: () => setAll(before), redo: () => setAll(after) });
    }
  };

/** Their words leave the page, and the caret goes on in another claim. */
class CancelClaims extends DeleteClaims {
  static override readonly actionId = 'cancelClaims';

  protected override get selectedClaims(): readonly Claim[] {
    return super.selectedClaims.filter(({ amendingState }) => amendingState.canCancel);
  }
}

export const claimStatusActions: readonly ActionClass<ClaimActionHost>[] = [
  statusAction(
    'withdrawClaims',
    ({ canWithdraw }) => canWithdraw,
    (state) => state.withdraw(),
  ),
  statusAction(
    'rejoinClaims',
    ({ canRejoin }) => canRejoin,
    (state) => state.rejoin(),
  ),
  CancelClaims,
  statusAction(
    'uncancelClaims',
    ({ canUncancel }) => canUncancel,
    (state) => state.uncancel(),
  ),
];
