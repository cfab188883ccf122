/** Proofreads a document: the checks are chosen, then their findings read. Each kind of document extends it. */
import Controller, { inject as controller } from '@ember/controller';
import { tracked } from '@glimmer/tracking';
import { service } from '@ember/service';
import { task } from 'ember-concurrency';
import type { ProfanityList } from '../../../../shell/ipc/shell-settings.ts';
import type { AppMenuFactoryResource } from '../../../common/menus/app-menu-factory-resource.ts';
import type { AppMenu } from '../../../common/menus/menu-item.ts';
import { captureException } from '../../../common/report.ts';
import type { ValidationOptions } from '../../../document-services/prosecution/review-service.ts';
import type { ServicesManager } from '../../../document-services/session/services-manager.ts';
import { chooseList } from '../../../review/profanity/choose-list.ts';
import { ValidationManager } from '../../../review/validation-manager.ts';
import type ApiService from '../../../services/api.ts';
import type { InventionController } from '../../invention-controller.ts';

export interface OverviewModel {
  readonly profanityLists: readonly ProfanityList[];
}

export abstract class OverviewController extends Controller {
  declare model: OverviewModel;
  protected abstract readonly window: { readonly services: ServicesManager; readonly appMenuBuilder: AppMenuFactoryResource };
  @service declare private readonly api: ApiService;
  @tracked validationManager: ValidationManager | null = null;
  @tracked hideIgnoredProblems = true;
  @tracked private updatedProfanityLists: readonly ProfanityList[] | null = null;

  get services(): ServicesManager {
    return this.window.services;
  }
  get appMenuBuilder(): AppMenuFactoryResource {
    return this.window.appMenuBuilder;
  }
  get profanityLists(): readonly ProfanityList[] {
    return this.updatedProfanityLists ?? this.model.profanityLists;
  }
  get options(): ValidationOptions {
    return this.services.review.validationOptions;
  }
  get canReviewDocument(): boolean {
    return Object.values(this.options.toJSON()).includes(true);
  }

  appMenuFactory = (): AppMenu => {
    const item = (id: string, label: string, hide: boolean) =>
      ({
        id,
        label,
        type: 'checkbox',
        checked: this.hideIgnoredProblems === hide,
        click: () => this.setHideIgnoredProperties(hide),
      }) as const;
    const submenu = [
      item('viewCurrentIssues', 'Current Issues', true),
      item('viewIgnoredAndCurrentIssues', 'Ignored, Accepted, and Current Issues', false),
    ];
    return { appMenu: [{ label: 'View', submenu }] };
  };

  setHideIgnoredProperties = (hide: boolean): void => void (this.hideIgnoredProblems = hide);

  /** The page shows the results as they come. */
  readonly onReviewFile = task(async (): Promise<void> => {
    const manager = new ValidationManager(this.services, this.api);
    const { options } = this;
    manager.doAntecedents = options.antecedentBasis;
    manager.doClaimSupport = options.unsupportedConcepts;
    manager.doAcronyms = options.acronyms;
    manager.doFormalities = options.formalities;
    manager.doPartNameConsistency = options.partNameConsistency;
    manager.doProfanity = options.profanities;
    manager.doPredictiveAnalytics = options.predictiveAnalytics;
    this.validationManager = manager;
    const { list, lists } = chooseList(options, this.profanityLists);
    this.saveProfanityLists(lists);
    await manager.setupTask.perform();
    manager.startReviewValidationTask.perform(1, list).catch(captureException);
  });
  reviewFile = (): void => void this.onReviewFile.perform().catch(captureException);
  saveProfanityLists = (lists: readonly ProfanityList[]): void => void (this.updatedProfanityLists = lists);
  onClearResults = (): void => void (this.validationManager = null);
}

export class InventionOverviewController extends OverviewController {
  @controller('invention') declare protected readonly window: InventionController;
}
