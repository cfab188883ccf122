/** What the windows of a review open. */
import { getOwner } from '@ember/owner';
import Route from '@ember/routing/route';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import shellBridge from '../common/shell-bridge.ts';
import { OverviewRoute } from '../drafting/tools/overview/overview-route.ts';
import { DocumentRoute, type DocumentModel } from '../text-window/document-route.ts';
import { NewReview } from './new-review.ts';
import type { ReviewController } from './review-controller.ts';
import type { ReviewOverviewController } from './review-tools.ts';

export class ReviewRoute extends DocumentRoute {
  override async model(): Promise<DocumentModel> {
    const model = await super.model();
    const { caseData } = model.windowSyncingManager.services;
    if (caseData.contentMode !== 'review') caseData.contentMode = 'review';
    return model;
  }
}

const windowOf = (route: Route) => getOwner(route)!.lookup('controller:review') as ReviewController;

export class ReviewDocumentRoute extends Route {
  override model(): ReviewController {
    return windowOf(this);
  }
}

export class NewReviewRoute extends Route {
  override async model(): Promise<NewReview> {
    return new NewReview(windowOf(this), await shellBridge.invokeIpcCommand('getProfanityLists'));
  }
}

/** The first run needs no click. */
export class ReviewOverviewRoute extends OverviewRoute {
  override setupController(...args: Parameters<Route['setupController']>): void {
    super.setupController(...args);
    const controller = args[0] as ReviewOverviewController;
    controller.services.readTexts();
    if (!controller.validationManager) controller.reviewFile();
  }
}

abstract class ForwardRoute extends Route {
  @service declare private readonly router: RouterService;
  protected abstract readonly to: string;

  override beforeModel(): void {
    this.router.replaceWith(`review.tools.${this.to}`);
  }
}
export class ToolsIndexRoute extends ForwardRoute {
  protected readonly to = 'overview';
}
export class ConsistencyIndexRoute extends ForwardRoute {
  protected readonly to = 'consistency.terms';
}
