/** In place of the European package builder: what the steps to a response show, over the services of a sample. */
import type Owner from '@ember/owner';
import { tracked } from '@glimmer/tracking';
import { dropTask } from 'ember-concurrency';
import { BasicActionsManager } from '../tolvenic/basic-actions-manager.ts';
import type { ServicesManager } from '../tavrelin/document-services/session/services-manager.ts';
import type { EpIssueCategory } from '../tavrelin/editor/issue-categories.ts';
import type { MediaFile } from '../tavrelin/editor/media-file.ts';
import { CitedArtManager } from '../tavrelin/ep-prosecution/builder/cited-art-manager.ts';
import type { EPIntake } from '../tavrelin/ep-prosecution/intake/intake-page.gts';
import type { ProsecutionEvent } from '../tavrelin/ep-prosecution/register/prosecution-events.ts';
import type { EPClaimsModel, EPOfficeActionModel, ProsecutionEventSelection } from '../tavrelin/ep-prosecution/route-models.ts';
import { claimsHtml, prosecutionEvent } from './sample-ep-response.ts';

const pause = (ms: number) => new Promise((next) => setTimeout(next, ms));

const event: ProsecutionEvent = {
  applicationNumber: prosecutionEvent.applicationNumber,
  officeAction: { date: prosecutionEvent.date, docType: 'unknown', procedure: 'Search / Examination', pageCount: 4, pdfUrl: '' },
  otherDocuments: [],
};

class Selection implements ProsecutionEventSelection {
  readonly all = [event];
  readonly inputMethod = 'pdf';
  @tracked selected = event;
}

export class SampleEpIntake implements EPIntake {
  @tracked applicationNumber = '';
  @tracked isLoading = false;
  @tracked prosecutionEvents: ProsecutionEventSelection | null = null;
  readonly transitionToPackageBuilder: () => void;

  constructor(goOn: () => void) {
    this.transitionToPackageBuilder = goOn;
  }
  onOfficeActionPDFUpload = async () => {
    this.isLoading = true;
    await pause(3000);
    this.isLoading = false;
    this.prosecutionEvents = new Selection();
  };
  submitApplicationNumber = this.onOfficeActionPDFUpload;
  onCancel = () => void (this.prosecutionEvents = null);
}

export class SampleEpBuilder implements EPClaimsModel, EPOfficeActionModel {
  readonly isEventFromRegister = true;
  readonly hasFailed = false;
  readonly load = () => {};
  readonly notificationDate = '14.10.2025';
  readonly applicationNumber = prosecutionEvent.applicationNumber;
  readonly officeActionPdf = {} as MediaFile;
  readonly actionManager: BasicActionsManager;
  readonly claimsEditorConfig;
  readonly citedArtManager: CitedArtManager;
  private readonly services: ServicesManager;

  constructor(owner: Owner, services: ServicesManager) {
    this.services = services;
    this.actionManager = new BasicActionsManager(owner, {});
    this.claimsEditorConfig = services.editorConfig;
    this.citedArtManager = new CitedArtManager(services);
  }

  get claimsHtml() {
    return this.services.epProsecution.claimsHtml ?? '';
  }
  set claimsHtml(html) {
    this.services.epProsecution.claimsHtml = html;
  }
  loadClaimsFromEpRegister = dropTask(async () => {
    await pause(1000);
    this.claimsHtml = claimsHtml;
  });
  loadClaimsFromDocx = async () => void (this.claimsHtml = claimsHtml);

  get officeActionHtml() {
    return this.services.epProsecution.officeActionHtml ?? null;
  }
  set officeActionHtml(html) {
    this.services.epProsecution.officeActionHtml = html ?? undefined;
  }
  get bibliographicData() {
    return this.services.epProsecution.bibliographicData ?? null;
  }

  getIssueCategory = (statement: string): EpIssueCategory => (/\b56\b/.test(statement) ? 'lack-of-inventive-step' : 'unknown');
  addCitedArt = async (fullReference: string) => {
    await pause(600);
    this.citedArtManager.addCitation({ fullReference });
  };
  editCitedArt = async (index: number, fullReference: string) => {
    await pause(600);
    this.citedArtManager.replaceCitation(index, { fullReference });
  };
  removeLastCitedArt = () => this.citedArtManager.removeLastCitation();
  openOAExternally = () => {};
}
