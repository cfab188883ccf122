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
  @tracked manager: USValidationManager | undefined;
  @tracked lists: readonly ProfanityList[] = [];
  readonly services: ServicesManager;
  private readonly applicationNumber: string;
  /** Without it, nobody looks whether the claims have support. */
  private readonly getSpecification: (() => Promise<PublishedSpecification | undefined>) | undefined;

  constructor(services: ServicesManager, applicationNumber: string, getSpecification?: () => Promise<PublishedSpecification | undefined>) {
    this.services = services;
    this.applicationNumber = applicationNumber;
    this.getSpecification = getSpecification;
    shellBridge.invokeIpcCommand('getProfanityLists').then((lists) => (this.lists = lists), captureException);
  }

  get options(): ValidationOptions {
    return this.services.review.validationOptions;
  }
  /** Checks that say nothing of a response. */
  get excluded(): readonly string[] {
    return ['partNameConsistency', 'predictiveAnalytics', ...(this.getSpecification ? [] : ['unsupportedConcepts'])];
  }
  get canRun(): boolean {
    const { antecedentBasis, unsupportedConcepts, acronyms, formalities, profanities } = this.options;
    return antecedentBasis || acronyms || formalities || profanities || (!!this.getSpecification && unsupportedConcepts);
  }

  readonly run = (): void => {
    const { list, lists } = chooseList(this.options, this.lists);
    this.lists = lists;
    this.manager = this.start(this.options, list);
  };
  readonly setLists = (lists: readonly ProfanityList[]): void => void (this.lists = lists);
  readonly clear = (): void => void (this.manager = undefined);

  /** A run of its own, which shows nothing here. */
  start(options: Partial<ValidationOptions>, list?: ProfanityList): USValidationManager {
    const { claims, spec, terms } = this.services;
    const manager = new USValidationManager(this.applicationNumber, claims.claims, this.getSpecification?.());
    manager.validationsTask.perform(spec.fields, terms.terms, options, list).catch(captureException);
    return manager;
  }
}
