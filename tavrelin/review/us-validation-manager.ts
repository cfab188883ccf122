/** Checks the claims of a response, US or European, for the sidebar beside it. */
import { tracked } from '@glimmer/tracking';
import { restartableTask } from 'ember-concurrency';
import type { PublishedSpecification } from '../../lib/service-interfaces/publications.ts';
import type { ProfanityList } from '../../shell/ipc/shell-settings.ts';
import { captureException } from '../common/report.ts';
import type { Claim } from '../document-services/claims/claim.ts';
import type { ValidationOptionValues } from '../document-services/prosecution/review-service.ts';
import type { Term } from '../document-services/references/term.ts';
import type { ClaimField, SpecField } from '../document-services/spec/spec-section.ts';
import { USProsecutionValidator } from './checks/document-validator.ts';
import { antecedentSteps, collect, formatSteps, supportSteps } from './validation-manager.ts';
import type { ValidationProblem } from './validation-problem.ts';

type Problems = readonly ValidationProblem[];

export class USValidationManager {
  readonly applicationNumber: string;
  readonly claims: readonly Claim[];
  @tracked isRunning = false;
  @tracked validationSucceeded = false;
  @tracked specData: PublishedSpecification | undefined;
  /** By phrase of the claims, in lower case. */
  @tracked claimPhraseInfo: ReadonlyMap<string, { readonly problems: Problems }> = new Map();
  @tracked antecedentProblems: Problems = [];
  @tracked formalityProblems: Problems = [];
  @tracked acronymProblems: Problems = [];
  @tracked profanityProblems: Problems = [];
  private readonly specification: Promise<PublishedSpecification | undefined>;

  constructor(applicationNumber: string, claims: readonly Claim[], specification?: Promise<PublishedSpecification | undefined>) {
    this.applicationNumber = applicationNumber;
    this.claims = claims;
    this.specification = specification ?? Promise.resolve(undefined);
  }

  readonly validationsTask = restartableTask(
    async (
      fields: readonly SpecField[],
      terms: readonly Pick<Term, 'defaultRendering'>[],
      options: Partial<ValidationOptionValues>,
      list?: Pick<ProfanityList, 'name' | 'list'>,
    ): Promise<void> => {
      this.isRunning = true;
      this.validationSucceeded = false;
      try {
        this.specData = await this.specification;
        // canceled claims are not part of the response
        const checked = fields.filter((field): field is ClaimField => !!field.claim && !field.claim.amendingState.isCanceled);
        const names = terms.map(({ defaultRendering }) => defaultRendering.matchingText);
        const validator = await USProsecutionValidator.create(checked, this.specData, names);
        const { acronymValidator, profanityValidator, supportValidator } = validator;
        if (options.antecedentBasis) this.antecedentProblems = await collect(antecedentSteps(validator));
        if (options.unsupportedConcepts && supportValidator) {
          const problems = await collect(supportSteps(terms, supportValidator));
          const byPhrase = Map.groupBy(problems, ({ target }) => target.text.toLowerCase());
          this.claimPhraseInfo = new Map(Array.from(byPhrase, ([text, ofPhrase]) => [text, { problems: ofPhrase }]));
        }
        if (options.formalities) this.formalityProblems = await collect(formatSteps(validator));
        if (options.acronyms) this.acronymProblems = await collect(acronymValidator.findProblems());
        if (options.profanities && list) this.profanityProblems = await collect(profanityValidator.findProfanity(list));
        this.validationSucceeded = true;
      } catch (error) {
        captureException(error);
      } finally {
        this.isRunning = false;
      }
    },
  );
}
