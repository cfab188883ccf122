/** Proofreads the claims of a response: the user chooses the checks, then reads what they found. */
import { tracked } from '@glimmer/tracking';
import type { PublishedSpecification } from '../../../lib/service-interfaces/publications.ts';
import type { ProfanityList } from '../../../shell/ipc/shell-settings.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { ValidationOptions } from '../../document-services/prosecution/review-service.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { chooseList } from '../../review/profanity/choose-list.ts';
import { USValidationManager } from '../../review/us-validation-manager.ts';

export class ResponseProofreading {
  /** None before a run. */
  @tracked proofreadingValidationManager: USValidationManager | undefined;
  @tracked profanityLists: readonly ProfanityList[] = [];
  readonly services: ServicesManager;
  private readonly applicationNumber: string;
  /** Without it, nobody looks whether the claims have support. */
  private readonly getPublishedSpecData: (() => Promise<PublishedSpecification | undefined>) | undefined;

  constructor(
    services: ServicesManager,
    applicationNumber: string,
    getPublishedSpecData?: () => Promise<PublishedSpecification | undefined>,
  ) {
    this.services = services;
    this.applicationNumber = applicationNumber;
    this.getPublishedSpecData = getPublishedSpecData;
    shellBridge.invokeIpcCommand('getProfanityLists').then((lists) => (this.profanityLists = lists), captureException);
  }

  get validationOptions(): ValidationOptions {
    return this.services.review.validationOptions;
  }
  /** Checks that say nothing of a response. */
  get excluded(): readonly string[] {
    return ['partNameConsistency', 'predictiveAnalytics', ...(this.getPublishedSpecData ? [] : ['unsupportedConcepts'])];
  }
  get canReviewDocument(): boolean {
    const { antecedentBasis, unsupportedConcepts, acronyms, formalities, profanities } = this.validationOptions;
    return antecedentBasis || acronyms || formalities || profanities || (!!this.getPublishedSpecData && unsupportedConcepts);
  }

  readonly loadProofreadingValidationManager = (): void => {
    const { list, lists } = chooseList(this.validationOptions, this.profanityLists);
    this.profanityLists = lists;
    this.proofreadingValidationManager = this.createValidationManager(this.validationOptions, list);
  };
  readonly saveProfanityLists = (lists: readonly ProfanityList[]): void => void (this.profanityLists = lists);
  readonly clearProofreadingValidationManager = (): void => void (this.proofreadingValidationManager = undefined);

  /** A run of its own, which shows nothing here. */
  createValidationManager(options: Partial<ValidationOptions>, list?: ProfanityList): USValidationManager {
    const { claims, spec, terms } = this.services;
    const manager = new USValidationManager(this.applicationNumber, claims.claims, this.getPublishedSpecData?.());
    manager.validationsTask.perform(spec.fields, terms.terms, options, list).catch(captureException);
    return manager;
  }
}
