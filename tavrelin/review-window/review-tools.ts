/** The tools window of a review: the pages of an application's, over the reviewed text. */
import Controller, { inject as controller } from '@ember/controller';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import type { ConsistencyRoutes } from '../drafting/tools/consistency/consistency-page.gts';
import { OverviewController } from '../drafting/tools/overview/overview-controller.ts';
import type { ToolsPage } from '../drafting/tools/tools-frame.gts';
import type { ReviewController } from './review-controller.ts';

const TOOLS = 'review.tools';

export class ReviewToolsController extends Controller {
  @controller('review') declare private readonly window: ReviewController;
  @service declare private readonly router: RouterService;

  readonly pages: readonly ToolsPage[] = [
    { id: 'overview', label: 'Proofread', icon: 'proofreading' },
    { id: 'consistency', label: 'Consistency', icon: 'consistency' },
    { id: 'claim-tree', label: 'Claim tree', icon: 'claimTree' },
    { id: 'profanity', label: 'Word lists', icon: 'bulletedList', isApart: true },
    { id: 'user-dictionary', label: 'Spelling', icon: 'titleCase' },
  ];
  readonly consistencyRoutes: ConsistencyRoutes = {
    terms: `${TOOLS}.consistency.terms`,
    sequences: `${TOOLS}.consistency.sequences`,
    rGroups: `${TOOLS}.consistency.r-groups`,
    partNames: `${TOOLS}.consistency.part-names`,
    compounds: `${TOOLS}.consistency.compounds`,
  };

  get services() {
    return this.window.services;
  }
  get shownPage(): string {
    return this.router.currentRouteName?.slice(TOOLS.length + 1).split('.')[0] ?? '';
  }
  showPage = (id: string): void => void this.router.transitionTo(`${TOOLS}.${id}`);
}

export class ReviewOverviewController extends OverviewController {
  @controller('review') declare protected readonly window: ReviewController;
}
