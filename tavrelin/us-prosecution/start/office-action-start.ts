/** What the first page of a response works on: the office action is searched for by its number, or comes as a file. */
import { getOwner, setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import type { Vorlane } from '../../../tolvenic/page-services.ts';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { NimbrelModal } from '../../prosecution/nimbrel-modal.gts';
import { yearMonthDay } from '../../prosecution/office-action/response-dates.ts';
import type FileService from '../../services/file.ts';
import type MetricsService from '../../services/metrics.ts';
import { officeActionFileTypes } from '../foundation-ip.ts';
import { maybePackageBuilderErrorToString } from '../package/package-builder-error.ts';
import { PackageBuilder } from '../package/package-builder.ts';
import { Package } from '../package/package.ts';
import type { OfficeActionIntake } from './start-page.gts';

export class OfficeActionStart implements OfficeActionIntake {
  @service('file') declare private readonly fileService: FileService;
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;
  @service('system-message') declare private readonly messages: SystemMessages;
  @service declare private readonly vorlane: Vorlane;

  @tracked applicationNumber = '';
  @tracked applicationFile: File | undefined;
  @tracked mostRecentOA = '';
  @tracked isFetchingOfficeAction = false;
  @tracked showRequiredFields = false;
  /** The document is written, with the office action in it. */
  @tracked isGoingOn = false;
  /** Number without an office action: a file that is chosen next is the one that counts. */
  private missingNumber = '';
  private readonly services: ServicesManager;
  private package: Package | undefined;

  constructor(owner: Owner, services: ServicesManager) {
    setOwner(this, owner);
    this.services = services;
  }

  /** The program was launched for this application. */
  lookUp(applicationNumber: string): void {
    this.metrics.trackEvent({ event: 'Pros.initAppNum' });
    this.applicationNumber = applicationNumber;
    void this.findOfficeActions();
  }

  get isAppNumberValid(): boolean {
    return Package.isValidApplicationNumber(this.applicationNumber);
  }
  get isValidOfficeActionInput(): boolean {
    return this.isAppNumberValid || !!this.applicationFile;
  }
  get isSearchDisabled(): boolean {
    return !!this.applicationFile || !this.isAppNumberValid;
  }
  get isNextDisabled(): boolean {
    return !this.applicationFile && !this.mostRecentOA;
  }
  get showAmendClaimsButton(): boolean {
    return !this.isFetchingOfficeAction && !this.mostRecentOA && !this.applicationFile;
  }

  private async loadPackage(): Promise<Package> {
    if (!this.isValidOfficeActionInput) {
      this.showRequiredFields = true;
      throw new Error(`"${this.applicationNumber}" is not a valid application number`);
    }
    this.package ??= new Package(this.services);
    const isByNumber = this.isAppNumberValid && (this.applicationNumber !== this.missingNumber || !this.applicationFile);
    await this.package.setOfficeAction(isByNumber ? this.applicationNumber : this.applicationFile!);
    return this.package;
  }
  private forgetPackage(): void {
    this.package?.destroy();
    this.package = undefined;
  }

  readonly requestOfficeActions = (): Promise<void> => {
    this.metrics.trackEvent({ event: 'Pros.input', mode: 'appNum' });
    return this.findOfficeActions();
  };
  private async findOfficeActions(): Promise<void> {
    this.isFetchingOfficeAction = true;
    try {
      const responsePackage = await this.loadPackage();
      await new PackageBuilder(getOwner(this)!, responsePackage).setOAUrls();
      const { officeActionDate } = responsePackage.data;
      this.mostRecentOA = yearMonthDay(officeActionDate);
    } catch (error) {
      this.forgetPackage();
      this.missingNumber = this.applicationNumber;
      this.services.officeAction.applicationNumber = '';
      this.tell(error);
    } finally {
      this.isFetchingOfficeAction = false;
    }
  }

  readonly onApplicationFile = (file: File): void => {
    this.applicationFile = file;
    const format = (officeActionFileTypes as Readonly<Record<string, string>>)[file.type] ?? 'Unknown';
    this.metrics.trackEvent({ event: 'Pros.input', mode: 'upload', format });
  };
  readonly showNimbrelModal = (): void => void this.vorlane.render(NimbrelModal, { onBlob: this.onBlob });
  /** Read at once: the other program may have handed over what is no file. */
  private readonly onBlob = async (file: File): Promise<void> => {
    this.applicationFile = file;
    try {
      await this.loadPackage();
    } catch (error) {
      captureException(error);
      this.messages.error('Failed to load the package.');
    }
  };

  readonly onCancel = (): void => {
    this.applicationNumber = this.mostRecentOA = '';
    this.showRequiredFields = this.isFetchingOfficeAction = false;
    this.applicationFile = undefined;
    this.services.officeAction.applicationNumber = '';
    this.forgetPackage();
  };

  readonly transitionToNext = (): Promise<void> =>
    this.goOn(async () => {
      const responsePackage = this.package ?? (await this.loadPackage());
      await this.fileService.writeFile.perform((filesystem) => responsePackage.save(filesystem));
    });

  readonly onAmendClaimsButton = (): Promise<void> =>
    this.goOn(async () => {
      this.services.caseData.contentMode = 'amending-claims';
      await this.fileService.writeFile.perform((filesystem) => this.services.write(filesystem));
    });

  private async goOn(save: () => Promise<void>): Promise<void> {
    if (this.isGoingOn) return;
    this.isGoingOn = true;
    try {
      await save();
      this.forgetPackage();
      this.router.transitionTo('us-prosecution.package');
    } catch (error) {
      this.tell(error);
    } finally {
      this.isGoingOn = false;
    }
  }

  private tell(error: unknown): void {
    captureException(error);
    this.messages.error(maybePackageBuilderErrorToString(error) ?? 'An error occurred');
  }
}
