/** In place of the package builder: what the steps to a response show, over the services of a sample. */
import type Owner from '@ember/owner';
import { tracked } from '@glimmer/tracking';
import { BasicActionsManager } from '../tolvenic/basic-actions-manager.ts';
import type { SystemMessages } from '../tavrelin/common/status-message.ts';
import { DOCX_MIME_TYPE, PDF_MIME_TYPE } from '../tavrelin/common/files/mime-types.ts';
import type { CitationRecord } from '../tavrelin/document-services/prosecution/citation-record.ts';
import type { ServicesManager } from '../tavrelin/document-services/session/services-manager.ts';
import type { ListedArt } from '../tavrelin/prosecution/office-action/art-list.gts';
import type { ExaminerSearch } from '../tavrelin/us-prosecution/builder/biblio-section.gts';
import type { ClaimsIntake } from '../tavrelin/us-prosecution/builder/claims-step.gts';
import type { OfficeActionReview } from '../tavrelin/us-prosecution/builder/review-office-action.gts';
import type { AttorneyChoice } from '../tavrelin/us-prosecution/builder/responding-attorney.gts';
import type { ListedAttorney } from '../tavrelin/us-prosecution/data-workbook.ts';
import type { FipDocument } from '../tavrelin/us-prosecution/foundation-ip.ts';
import type { FipIntake } from '../tavrelin/us-prosecution/start/fip-page.gts';
import { DEFAULT_TEMPLATES, type ResponseTemplate } from '../tavrelin/us-prosecution/response/response-templates.ts';
import type { OfficeActionIntake } from '../tavrelin/us-prosecution/start/start-page.gts';
import { originalClaims } from './sample-office-action.ts';

const pause = (ms: number) => new Promise((next) => setTimeout(next, ms));

/** The workbench serves pictures at another address than the program. */
export const templates: readonly ResponseTemplate[] = DEFAULT_TEMPLATES.map((template) => ({
  ...template,
  thumbnail: `/tavrelin/public${template.thumbnail}`,
}));

export class SampleIntake implements OfficeActionIntake {
  @tracked applicationNumber = '';
  @tracked applicationFile: File | undefined;
  @tracked mostRecentOA = '';
  @tracked isFetchingOfficeAction = false;
  @tracked showRequiredFields = false;
  readonly isGoingOn = false;
  private readonly tell: (text: string) => void;
  readonly transitionToNext: () => void;

  constructor(tell: (text: string) => void, goOn: () => void) {
    this.tell = tell;
    this.transitionToNext = goOn;
  }

  get isAppNumberValid() {
    return /^\d\d\/?\d{3},?\d{3}$/.test(this.applicationNumber.trim());
  }
  get isValidOfficeActionInput() {
    return this.isAppNumberValid || !!this.applicationFile;
  }
  get isSearchDisabled() {
    return !!this.applicationFile || !this.isAppNumberValid;
  }
  get isNextDisabled() {
    return !this.applicationFile && !this.mostRecentOA;
  }
  get showAmendClaimsButton() {
    return !this.isFetchingOfficeAction && !this.mostRecentOA && !this.applicationFile;
  }
  requestOfficeActions = async () => {
    this.isFetchingOfficeAction = true;
    await pause(3000);
    this.isFetchingOfficeAction = false;
    this.mostRecentOA = '03/14/2024';
  };
  onApplicationFile = (file: File) => void (this.applicationFile = file);
  showNimbrelModal = () => this.tell('Here a document is chosen in the widget of another program.');
  onCancel = () => {
    this.applicationNumber = this.mostRecentOA = '';
    this.applicationFile = undefined;
  };
  onAmendClaimsButton = () => this.tell('Here begins a package that only amends claims.');
}

const fipFile = (documentId: string, subject: string, type: string): FipDocument => ({
  documentId,
  subject,
  otherInformation: null,
  file: new Blob([], { type }),
});

export class SampleFipIntake implements FipIntake {
  readonly isLoading = false;
  readonly isTransitioning = false;
  readonly applicationNumber = '17/412,386';
  @tracked isSelectingOfficeAction = true;
  @tracked selectedOfficeActionDocumentId: string | undefined = '1';
  @tracked selectedClaimsDocumentId: string | undefined;
  private readonly documents = [
    fipFile('1', 'Non-Final Rejection 2024-03-14', DOCX_MIME_TYPE),
    fipFile('2', 'Claims as filed', PDF_MIME_TYPE),
    fipFile('3', 'Response 2023-09-01', DOCX_MIME_TYPE),
  ];
  private readonly goOn: () => void;

  constructor(goOn: () => void) {
    this.goOn = goOn;
  }
  get filteredFipDocuments() {
    return this.documents.filter(({ documentId }) => this.isSelectingOfficeAction || documentId !== this.selectedOfficeActionDocumentId);
  }
  selectOfficeActionDocument = (documentId: string) => void (this.selectedOfficeActionDocumentId = documentId);
  selectClaimsDocument = (documentId: string) => void (this.selectedClaimsDocumentId = documentId);
  selectOfficeActionAgain = () => void (this.isSelectingOfficeAction = true);
  transitionToNext = () => (this.isSelectingOfficeAction ? void (this.isSelectingOfficeAction = false) : this.goOn());
  amendClaimsOnly = () => {
    this.selectedOfficeActionDocumentId = undefined;
    this.isSelectingOfficeAction = false;
  };
  skipClaims = () => this.goOn();
}

export class SampleAttorneys implements AttorneyChoice {
  readonly attorneys: readonly ListedAttorney[] = [
    { id: '1', name: 'Ada N. Marsh', regNum: '98,001', phone: '555-0142', org: 'Marsh & Oduya' },
    { id: '2', name: 'Ben Oduya', regNum: '98,002', phone: '555-0143', org: 'Marsh & Oduya' },
  ];
  @tracked chosen: ListedAttorney | undefined;
  readonly hasSource = true;
  readonly isSourceShared = false;
  private readonly tell: (text: string) => void;

  constructor(tell: (text: string) => void) {
    this.tell = tell;
  }
  choose = (attorney: ListedAttorney | undefined) => void (this.chosen = attorney);
  onRefreshAttorneyData = () => this.tell('Here the workbook is read again.');
  openSource = () => this.tell('Here the workbook opens in another program.');
  onBack = () => this.tell('Here the user chooses another workbook.');
}

const examinersOf: Readonly<Record<string, readonly string[]>> = {
  '3753': ['FIXTURE, LEE F', 'MODEL, CASEY L', 'TELLER, JORDAN A'],
};

const listed = ({ id, prettyDocId = '', firstInventor }: CitationRecord, canRemove = true): ListedArt => ({
  id,
  label: prettyDocId,
  note: firstInventor,
  artId: id,
  canRemove,
});

export class SampleBuilder implements ClaimsIntake, OfficeActionReview, ExaminerSearch {
  @tracked selectedTemplate: ResponseTemplate | null = templates[0]!;
  @tracked examinerOptions = examinersOf['3753']!;
  @tracked examinerDataVerified = true;
  readonly isClaimsOnly = false;
  readonly isFetchingOfficeAction = false;
  readonly hasClaimsUrl = true;
  readonly hasOriginalOfficeAction = true;
  readonly actionManager: BasicActionsManager;
  readonly editorConfig;
  readonly examiners: ExaminerSearch = this;
  private readonly services: ServicesManager;
  private readonly messages: SystemMessages;

  constructor(owner: Owner, services: ServicesManager, messages: SystemMessages) {
    this.services = services;
    this.messages = messages;
    this.actionManager = new BasicActionsManager(owner, {});
    this.editorConfig = services.editorConfig;
  }

  selectTemplate = (template: ResponseTemplate) => void (this.selectedTemplate = template);

  // Claims

  get claimsHtml() {
    return this.services.prosecutionPackage.claimsHtml;
  }
  set claimsHtml(html) {
    this.services.prosecutionPackage.claimsHtml = html;
  }
  get collaborationData() {
    return this.services.collaborationData;
  }
  upload = () => this.fetchClaims();
  fetchClaims = async () => {
    const message = this.messages.loading('Fetching and loading claims...');
    await pause(1000);
    message.dismiss();
    this.claimsHtml = originalClaims;
  };
  showNimbrelModal = () => void this.messages.info('Here a document is chosen in the widget of another program.');

  // Office action

  get caseData() {
    return this.services.caseData;
  }
  get officeAction() {
    return this.services.officeAction;
  }
  get officeActionHtml() {
    return this.services.prosecutionPackage.officeActionHtml;
  }
  set officeActionHtml(html) {
    this.services.prosecutionPackage.officeActionHtml = html;
  }
  get issues() {
    return this.services.prosecutionPackage.issues;
  }
  readonly isReading = false;
  readonly isUnreadable = false;
  readAgain = () => {};
  replaceOfficeAction = () => {};
  keepDates = () => {};
  get sspDate() {
    return '06/14/2024';
  }
  get dropDeadDate() {
    return '09/16/2024';
  }
  openOAExternally = () => void this.messages.info('Here the office action opens in another program.');

  searchForExaminers = () => {
    this.examinerOptions = examinersOf[this.officeAction.artUnit] ?? [];
    this.examinerDataVerified = this.examinerOptions.includes(this.officeAction.examiner);
  };
  chooseExaminer = (name: string) => {
    this.officeAction.examiner = name;
    this.examinerDataVerified = true;
  };

  // Cited art

  private get raised(): ReadonlySet<string> {
    return new Set(this.officeActionHtml.match(/(?<=data-art-id=")[^"]+/g));
  }
  get citedArt() {
    return this.officeAction.citations.filter(({ id }) => this.raised.has(id)).map((citation) => listed(citation));
  }
  get otherArt() {
    return this.officeAction.citations
      .filter(({ id }) => !this.raised.has(id))
      .map((citation) => ({ ...listed(citation), artId: undefined }));
  }
  get unknownArt() {
    return this.officeAction.unknownArt.map((name): ListedArt => ({ id: `unknown:${name}`, label: name, canRemove: true }));
  }
  addCitedArt = async (documentNumber: string) => {
    await pause(600);
    this.officeAction.unknownArt = [...this.officeAction.unknownArt, documentNumber];
  };
  editArt = async (art: ListedArt, documentNumber: string) => {
    await pause(600);
    this.removeArt(art);
    await this.addCitedArt(documentNumber);
  };
  removeArt = ({ id, label }: ListedArt) => {
    const { officeAction } = this;
    if (id.startsWith('unknown:')) officeAction.unknownArt = officeAction.unknownArt.filter((name) => name !== label);
    else officeAction.citations = officeAction.citations.filter((citation) => citation.id !== id);
  };
}
