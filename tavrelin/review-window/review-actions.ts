/** The commands of the window in which a review is read, and its View menu. */
import type Owner from '@ember/owner';
import type { Action } from '../../tolvenic/action.ts';
import { hostAction } from '../../tolvenic/host-action.ts';
import { pageZoomActions, type ZoomManager } from '../../tolvenic/page-zoom.ts';
import type { AppMenu } from '../common/menus/menu-item.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import { EditorActionManager } from '../editor/actions/editor-action-manager.ts';
import { reviewActions } from '../editor/actions/review-actions.ts';
import { documentReviewActions } from '../text-window/document-review-actions.ts';
import { historyActions, type MoveHistory } from '../text-window/move-history.ts';
import { zoomMenu } from '../text-window/zoom-menu.ts';

export interface ReviewActionHost {
  readonly services: ServicesManager;
  readonly zoomManager: ZoomManager;
  readonly moves: MoveHistory;
  readonly exportToWord: () => unknown;
  readonly openInPreparation: () => unknown;
}

/** Made with the host record and what the manager adds. */
type ReviewActionClass = { readonly actionId: string } & (new (init: any) => Action);

const actionClasses: readonly ReviewActionClass[] = [
  ...historyActions,
  ...reviewActions,
  ...documentReviewActions,
  ...pageZoomActions,
  hostAction('exportToWord', ({ exportToWord }: ReviewActionHost) => exportToWord()),
  hostAction('openInPreparation', ({ openInPreparation }: ReviewActionHost) => openInPreparation()),
];

export class ReviewActionsManager extends EditorActionManager<ReviewActionHost> {
  readonly actions: ReadonlyMap<string, Action>;

  constructor(owner: Owner, host: ReviewActionHost) {
    super(owner, host);
    const init = { ...host, ...this.actionInit };
    this.actions = new Map(actionClasses.map((Class) => [Class.actionId, new Class({ ...init, actionId: Class.actionId })]));
  }

  menus = (): AppMenu => ({ appMenu: [zoomMenu(this)], overrides: this.appMenuOverrides });
}
