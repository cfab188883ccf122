/** The commands of the window in which a response to a US office action is written. */
import { Action, type ActionInit } from '../../../tolvenic/action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { ClaimAction, type ClaimActionHost } from '../../text-window/claims/claim-action.ts';
import {
  ResponseWriterActionsManager,
  responseWriterActions,
  type ResponseWriterActionHost,
} from '../../text-window/claims/response-writer-actions.ts';
import { separator } from '../../editor/actions/editor-action-manager.ts';
import { claimStatusActions } from './claim-status-actions.ts';

export interface USResponseWriterHost extends ResponseWriterActionHost {
  /** Asks for the file. */
  readonly importAmendedClaims: () => unknown;
  /** Opens the dialog that corrects the words of a claim before its amendments. */
  readonly editPriorClaim: (claim: Claim) => unknown;
}

class ImportAmendedClaims extends Action {
  static readonly actionId = 'importAmendedClaims';
  private readonly host: USResponseWriterHost;

  constructor(init: ActionInit & USResponseWriterHost) {
    super(init);
    this.host = init;
  }
  exec(): unknown {
    return this.host.importAmendedClaims();
  }
}

class EditPriorClaim extends ClaimAction {
  static readonly actionId = 'editPriorClaim';
  private readonly editPriorClaim: USResponseWriterHost['editPriorClaim'];

  constructor(init: ActionInit & ClaimActionHost & USResponseWriterHost) {
    super(init);
    this.editPriorClaim = init.editPriorClaim;
  }
  override get isEnabled(): boolean {
    return this.selectedClaims.length === 1 && this.selectedClaims[0]!.amendingState.isFrozen;
  }
  exec(): unknown {
    return this.editPriorClaim(this.selectedClaims[0]!);
  }
}

export class USResponseWriterActionsManager extends ResponseWriterActionsManager<USResponseWriterHost> {
  readonly transformationTemplateRouteName = 'us-prosecution.package.tools.settings.claims';
  readonly actions = this.createWriterActions([...responseWriterActions, ...claimStatusActions, ImportAmendedClaims, EditPriorClaim]);

  /** Also opened by a click on the status of a claim. */
  get statusItems(): readonly MenuItem[] {
    return [
      this.menuItem('Withdraw', 'withdrawClaims'),
      this.menuItem('Rejoin', 'rejoinClaims'),
      this.menuItem('Cancel', 'cancelClaims'),
      this.menuItem('Uncancel', 'uncancelClaims'),
    ];
  }

  override claimsMenu(): readonly MenuItem[] {
    return [
      ...this.statusItems,
      separator,
      ...super.claimsMenu(),
      separator,
      this.menuItem('Import Amended Claims', 'importAmendedClaims'),
    ];
  }
}
