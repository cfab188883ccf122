/** What becomes of the selected claims in the response: each action writes another status before them. */
import type { ActionClass } from '../../../tolvenic/action.ts';
import type { AmendingState } from '../../document-services/claims/amending-state.ts';
import { ClaimAction, type ClaimActionHost } from '../../text-window/claims/claim-action.ts';

const statusAction = (
  actionId: string,
  isAllowed: (state: AmendingState) => boolean,
  act: (state: AmendingState) => void,
): ActionClass<ClaimActionHost> =>
  class extends ClaimAction {
    static readonly actionId = actionId;

    private get states(): readonly AmendingState[] {
      return this.selectedClaims.map(({ amendingState }) => amendingState).filter(isAllowed);
    }
    override get isEnabled(): boolean {
      return this.states.length > 0;
    }
    exec(): void {
      this.states.forEach(act);
    }
  };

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
  statusAction(
    'cancelClaims',
    ({ canCancel }) => canCancel,
    (state) => state.cancel(),
  ),
  statusAction(
    'uncancelClaims',
    ({ canUncancel }) => canUncancel,
    (state) => state.uncancel(),
  ),
];
