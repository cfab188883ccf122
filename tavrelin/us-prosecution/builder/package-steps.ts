/** The way through the package builder: what each step leaves behind, and which one follows. */
import { getOwner, setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import dayjs from 'dayjs';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import { FILE_MS, patientFetch } from '../../common/outside/patient-fetch.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { findClaims } from '../../document-services/claims/import-claims.ts';
import { getResponseDates } from '../../prosecution/office-action/response-dates.ts';
import type MetricsService from '../../services/metrics.ts';
import { maybePackageBuilderErrorToString, PackageBuilderError } from '../package/package-builder-error.ts';
import type { PackageBuilder } from '../package/package-builder.ts';
import { PackageGenerator } from '../package/package-generator.ts';
import { loadTemplateFile, type ResponseTemplate } from '../response/response-templates.ts';
import { AttorneyList } from '../workbook/attorney-list.ts';
import { stepsOf } from './builder-steps.ts';

const route = 'us-prosecution.package.builder';
type StepId = 'template' | 'add-review-claims' | 'review-office-action';

const NO_CLAIMS =
  'Unable to parse the entered text as claims. Please ensure claims follow standard formatting (e.g., "Claim 1." or "1." followed by claim text on the same line) and try again.';

const advice: Readonly<Record<StepId, string>> = {
  template: 'You can change the template as long as the response is not generated.',
  'add-review-claims': 'You can go on without claims and add them to the response later.',
  'review-office-action': 'Check that every issue and every cited document was found. The response gets a section for each issue.',
};

export class PackageSteps {
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;
  @service('system-message') declare private readonly messages: SystemMessages;

  readonly builder: PackageBuilder;
  private readonly templates: readonly ResponseTemplate[];
  readonly attorneys: AttorneyList;
  @tracked isBusy = false;
  /** Where the user goes once it is known who responds. */
  @tracked private wayOn: StepId | undefined;

  constructor(builder: PackageBuilder, templates: readonly ResponseTemplate[]) {
    const owner: Owner = getOwner(builder)!;
    setOwner(this, owner);
    this.builder = builder;
    this.templates = templates;
    this.attorneys = new AttorneyList(owner, builder.package.packageService);
    const stored = builder.package.templateFile?.filename;
    builder.selectedTemplate ??= templates.find(({ title }) => title === stored) ?? templates[0] ?? null;
  }

  private get package() {
    return this.builder.package;
  }
  get steps() {
    return stepsOf(this.package.isClaimsOnly);
  }
  get shownId(): StepId {
    return (this.router.currentRouteName ?? '').slice(route.length + 1) as StepId;
  }
  /** A response without what the office action says would answer nothing. */
  get isNextBusy(): boolean {
    return this.isBusy || (this.shownId === 'review-office-action' && this.builder.isFetchingOfficeAction);
  }
  get advice(): string {
    return advice[this.shownId];
  }
  get nextUIName(): string {
    if (this.shownId === 'review-office-action') return 'Generate Response';
    return this.package.isClaimsOnly && this.shownId === 'add-review-claims' ? 'Amend Claims' : 'Next';
  }
  /** "Jun 14, 2024" */
  get dueDate(): string | undefined {
    const { notificationDate, sspMonths } = this.package.officeAction;
    const { sspDate } = getResponseDates(notificationDate, Number(sspMonths));
    return sspDate && dayjs(sspDate).format('MMM D, YYYY');
  }

  /** The office action is read in the background, while the user chooses a template. */
  async loadOfficeAction(): Promise<void> {
    const { claimsDocx } = this.package.sourceFiles;
    try {
      if (claimsDocx && isEmptyHtml(this.package.packageService.claimsHtml)) await this.builder.claims.loadFromDocx(claimsDocx);
    } catch (error) {
      this.tell(error); // claims that came along and cannot be read must not cost the office action
    }
    await this.readOfficeAction();
  }
  readonly readOfficeAction = async (): Promise<void> => {
    try {
      await this.builder.ensureOfficeActionData();
      await this.builder.save();
    } catch (error) {
      this.tell(error);
    }
  };

  /** With one that is only tried out. */
  get shownTemplates(): readonly ResponseTemplate[] {
    const { selectedTemplate } = this.builder;
    return !selectedTemplate || this.templates.includes(selectedTemplate) ? this.templates : [selectedTemplate, ...this.templates];
  }
  get isAdministrator(): boolean {
    return !!this.builder.appConfig.currentUser?.fromVoskel;
  }
  readonly selectTemplate = (template: ResponseTemplate): void => void (this.builder.selectedTemplate = template);

  /** The first page is for documents that hold nothing yet, such as one whose office action did not arrive. */
  private get isEmpty(): boolean {
    const { applicationNumber, originalOfficeAction, templateFile } = this.package;
    return !applicationNumber && !originalOfficeAction && !templateFile;
  }
  readonly canShow = (id: string): boolean => !this.isBusy && (id !== 'start' || this.isEmpty);
  readonly show = (id: string): Promise<void> =>
    this.doing(async () => {
      if (id === 'start') this.router.transitionTo('us-prosecution.index');
      else await this.leaveFor(id as StepId);
    });

  readonly next = (): Promise<void> =>
    this.doing(async () => {
      if (this.shownId === 'template') await this.leaveFor('add-review-claims');
      else if (this.shownId === 'review-office-action') await this.generate();
      else if (this.package.isClaimsOnly) await this.amendClaims();
      else this.go('review-office-action');
    });

  private get hasReadableClaims(): boolean {
    const { claimsHtml } = this.package.packageService;
    return isEmptyHtml(claimsHtml) || findClaims(claimsHtml).claims.length > 0;
  }

  private go(id: StepId): void {
    if (id === 'review-office-action' && !this.hasReadableClaims) return void this.messages.error(NO_CLAIMS);
    this.router.transitionTo(`${route}.${id}`);
  }

  // The template

  private async leaveFor(id: StepId): Promise<void> {
    if (this.shownId !== 'template') return this.go(id);
    const { selectedTemplate } = this.builder;
    if (!selectedTemplate) return;
    const message = this.messages.loading('Saving Template');
    try {
      const folder = await shellBridge.invokeIpcCommand('getResourcesDir');
      const file = await loadTemplateFile(selectedTemplate, folder, patientFetch(this.builder.outside.fetch, FILE_MS));
      const hasAttorneyFields = await this.package.services.inTurn(() => this.package.setTemplateAndGetAttorneyFields(file));
      if (!hasAttorneyFields || this.attorneys.chosen) return this.go(id);
      if (!this.attorneys.attorneys.length) await this.attorneys.onRefreshAttorneyData();
      if (!this.attorneys.attorneys.length) this.attorneys.onBack();
      this.wayOn = id;
    } finally {
      message.dismiss();
    }
  }
  get isSettingAttorney(): boolean {
    return !!this.wayOn;
  }
  readonly closeAttorney = (): void => void (this.wayOn = undefined);
  readonly goOnWithAttorney = (): void => {
    this.go(this.wayOn!);
    this.closeAttorney();
  };

  // The end

  private async generate(): Promise<void> {
    // what is read only now, the user has not checked
    if (!this.package.officeActionHtml) return this.readOfficeAction();
    await this.builder.ensureOfficeActionData();
    await new PackageGenerator(this.builder).finalizePackage();
    await this.builder.save();
    this.router.transitionTo('us-prosecution.package.editor.package');
  }

  private async amendClaims(): Promise<void> {
    const message = this.messages.loading('Generating claims');
    this.metrics.trackEvent({ event: 'Pros.amendClaims' });
    try {
      await new PackageGenerator(this.builder).finalizeClaimsOnlyPackage();
      await this.builder.save();
      this.router.transitionTo('us-prosecution.package.editor.response-builder');
    } finally {
      message.dismiss();
    }
  }

  private async doing(work: () => Promise<void>): Promise<void> {
    if (this.isBusy) return;
    this.isBusy = true;
    try {
      await work();
    } catch (error) {
      this.tell(error);
    } finally {
      this.isBusy = false;
    }
  }

  private tell(error: unknown): void {
    if (!(error instanceof PackageBuilderError) || error.report) captureException(error);
    this.messages.error(maybePackageBuilderErrorToString(error) ?? 'An error occurred');
  }
}
