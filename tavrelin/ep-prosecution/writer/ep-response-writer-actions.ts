/** The commands of the window in which a response to a European office action is written. */
import { Action, type ActionInit } from '../../../tolvenic/action.ts';
import type { MenuItem } from '../../common/menus/menu-item.ts';
import {
  ResponseWriterActionsManager,
  responseWriterActions,
  type ResponseWriterActionHost,
} from '../../text-window/claims/response-writer-actions.ts';
import type { DeletedImportedClaims } from './deleted-imported-claims.ts';

export interface EPResponseWriterHost extends ResponseWriterActionHost {
  readonly deletedClaims: DeletedImportedClaims;
}

/** All that were deleted; a single one has its own button. */
class RestoreClaims extends Action {
  static readonly actionId = 'restoreClaims';
  private readonly deleted: DeletedImportedClaims;

  constructor(init: ActionInit & EPResponseWriterHost) {
    super(init);
    this.deleted = init.deletedClaims;
  }
  override get isEnabled(): boolean {
    return this.deleted.all.length > 0;
  }
  async exec(): Promise<void> {
    for (const claim of this.deleted.all) await this.deleted.restore(claim);
  }
}

export class EPResponseWriterActionsManager extends ResponseWriterActionsManager<EPResponseWriterHost> {
  readonly transformationTemplateRouteName = 'ep-prosecution.tools.settings.claims';
  readonly actions = this.createWriterActions([...responseWriterActions, RestoreClaims]);

  override claimsMenu(): readonly MenuItem[] {
    return [...super.claimsMenu(), this.menuItem('Restore Claims', 'restoreClaims')];
  }
}
