/** What the page of an activity of the case management works on: its files, and which of them the user has chosen. */
import { getOwner, setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import {
  foundationIpPaths,
  type FoundationIpDocument,
  type FoundationIpDocuments,
  type FoundationIpMatter,
} from '../../../lib/service-interfaces/case-management.ts';
import { PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { FILE_MS, patientFetch } from '../../common/outside/patient-fetch.ts';
import { plainFetch } from '../../common/outside/plain-fetch.ts';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type FileService from '../../services/file.ts';
import { makeFipApiRequest, officeActionFileTypes, type FipActivity, type FipDocument } from '../foundation-ip.ts';
import { orNull } from '../package/outside-services.ts';
import { maybePackageBuilderErrorToString } from '../package/package-builder-error.ts';
import { PackageBuilder } from '../package/package-builder.ts';
import { Package } from '../package/package.ts';
import type { FipIntake } from './fip-page.gts';

/** What sends the user back, with the reason. */
class UnusableActivity extends Error {}

const OTHER = 'Please select a different activity';
const NO_ACTIVITY = 'No FoundationIP activity data provided. Please select an activity with an office action or claims data.';
const FAILED = 'Failed to load data from FoundationIP. Please try again and contact support if the issue persists.';
const NOT_US = `This activity is not associated with a US application in FoundationIP. ${OTHER} for a US patent with an office action or claims data.`;
const NO_NUMBER = `No valid application number associated with this activity in FoundationIP. ${OTHER} with an office action or claims data.`;
const NO_DOCUMENTS = `No documents associated with this activity in FoundationIP. ${OTHER} with an office action or claims data.`;
const NONE_READABLE = `No documents associated with this activity in FoundationIP. ${OTHER} with an office action or claims data in PDF or DOCX format.`;

export class FoundationIpStart implements FipIntake {
  @service('file') declare private readonly fileService: FileService;
  @service declare private readonly router: RouterService;
  @service('system-message') declare private readonly messages: SystemMessages;

  @tracked isLoading = true;
  @tracked isTransitioning = false;
  @tracked isSelectingOfficeAction = true;
  @tracked applicationNumber = '';
  @tracked selectedOfficeActionDocumentId: string | undefined;
  @tracked selectedClaimsDocumentId: string | undefined;
  @tracked private fipDocuments: readonly FipDocument[] = [];
  private readonly services: ServicesManager;

  constructor(owner: Owner, services: ServicesManager, activity: FipActivity | undefined) {
    setOwner(this, owner);
    this.services = services;
    void this.load(activity);
  }

  /** What answers the office action is no claims file. */
  get filteredFipDocuments(): readonly FipDocument[] {
    if (this.isSelectingOfficeAction) return this.fipDocuments;
    return this.fipDocuments.filter(({ documentId }) => documentId !== this.selectedOfficeActionDocumentId);
  }

  private async load(activity: FipActivity | undefined): Promise<void> {
    try {
      if (!activity) throw new UnusableActivity(NO_ACTIVITY);
      await this.loadFipActivity(activity);
      this.isLoading = false;
    } catch (error) {
      if (!(error instanceof UnusableActivity)) captureException(error);
      await this.bailWithError(error instanceof UnusableActivity ? error.message : FAILED);
    }
  }

  private async loadFipActivity({ activityId, auth, matterId }: FipActivity): Promise<void> {
    const fetch = patientFetch(plainFetch, FILE_MS);
    const ask = async (path: string) => fetch(await makeFipApiRequest(auth, path));
    const answers = await Promise.all([ask(foundationIpPaths.documents(activityId)), ask(foundationIpPaths.matter(matterId))]);
    if (answers.some(({ ok }) => !ok)) throw new UnusableActivity(FAILED);
    const [{ content }, matter] = (await Promise.all(answers.map((answer) => answer.json()))) as [
      FoundationIpDocuments,
      FoundationIpMatter,
    ];
    if (matter.country.code !== 'US') throw new UnusableActivity(NOT_US);
    const { formattedApplicationNumber = '' } = matter;
    if (!Package.isValidApplicationNumber(formattedApplicationNumber)) throw new UnusableActivity(NO_NUMBER);
    if (!content.length) throw new UnusableActivity(NO_DOCUMENTS);

    const download = async ({ documentId, otherInformation = null, subject }: FoundationIpDocument): Promise<FipDocument | undefined> => {
      const answer = await ask(foundationIpPaths.document(String(documentId)));
      const [type = ''] = (answer.headers.get('Content-Type') ?? '').split(';');
      if (!answer.ok || !Object.hasOwn(officeActionFileTypes, type)) return undefined;
      return { documentId: String(documentId), subject, otherInformation, file: new Blob([await answer.blob()], { type }) };
    };
    const orNothing = (document: FoundationIpDocument) => orNull(download(document), { document: document.documentId });
    const found = (await Promise.all(content.map(orNothing))).filter((file) => !!file);
    if (!found.length) throw new UnusableActivity(NONE_READABLE);
    this.applicationNumber = formattedApplicationNumber;
    this.fipDocuments = found;
  }

  /** The message outlives the page. */
  private async bailWithError(message: string): Promise<void> {
    await this.router.transitionTo('us-prosecution.index').followRedirects().catch(captureException);
    this.messages.error(message);
  }

  readonly selectOfficeActionDocument = (documentId: string): void => {
    this.selectedOfficeActionDocumentId = documentId;
    if (this.selectedClaimsDocumentId === documentId) this.selectedClaimsDocumentId = undefined;
  };
  readonly selectClaimsDocument = (documentId: string): void => void (this.selectedClaimsDocumentId = documentId);
  readonly selectOfficeActionAgain = (): void => void (this.isSelectingOfficeAction = true);
  readonly amendClaimsOnly = (): void => {
    this.selectedOfficeActionDocumentId = undefined;
    this.isSelectingOfficeAction = false;
  };
  readonly skipClaims = (): Promise<void> => {
    this.selectedClaimsDocumentId = undefined;
    return this.transitionToNext();
  };

  readonly transitionToNext = async (): Promise<void> => {
    if (this.isSelectingOfficeAction) return void (this.isSelectingOfficeAction = false);
    if (this.isTransitioning) return;
    this.isTransitioning = true;
    const responsePackage = new Package(this.services);
    try {
      const [officeAction, claims] = [this.selectedOfficeActionDocumentId, this.selectedClaimsDocumentId].map(this.fileOf);
      this.services.caseData.contentMode = officeAction ? 'office-action' : 'amending-claims';
      if (officeAction) await responsePackage.setOfficeAction(officeAction);
      if (claims) {
        const loader = new PackageBuilder(getOwner(this)!, responsePackage).claims;
        await (claims.type === PDF_MIME_TYPE ? loader.loadFromPdf(claims) : loader.loadFromDocx(claims));
      }
      await this.fileService.writeFile.perform((filesystem) => responsePackage.save(filesystem));
      this.router.transitionTo('us-prosecution.package');
    } catch (error) {
      captureException(error);
      this.messages.error(maybePackageBuilderErrorToString(error) ?? 'An error occurred');
    } finally {
      responsePackage.destroy();
      this.isTransitioning = false;
    }
  };

  private readonly fileOf = (documentId: string | undefined): File | undefined => {
    const found = this.fipDocuments.find((document) => document.documentId === documentId);
    if (!found) return undefined;
    const { file, subject } = found;
    const extension = (officeActionFileTypes as Readonly<Record<string, string>>)[file.type]!.toLowerCase();
    return new File([file], `${subject}.${extension}`, { type: file.type });
  };
}
