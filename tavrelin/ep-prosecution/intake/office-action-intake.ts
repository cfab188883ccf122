/** The office action with which a response begins: read out of the user's PDF, or found in the register. The document gets it when the user has confirmed it. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { restartableTask } from 'ember-concurrency';
import { modifier } from 'ember-modifier';
import { PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { StatusMessage, SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type MetricsService from '../../services/metrics.ts';
import { getProsecutionEvents, type ProsecutionEvent } from '../register/prosecution-events.ts';
import { createEpRegisterManager, gatewayTimeoutError } from '../register/register-client.ts';
import { dmyDateToYmdDate } from '../register/register-dates.ts';
import { registerDocumentTypes } from '../register/register-documents.ts';
import type { ProsecutionEventSelection } from '../route-models.ts';
import type { EPIntake } from './intake-page.gts';

const NO_NUMBER = 'Unable to find an application number in the PDF. Please ensure you have uploaded a valid Office action PDF.';
const procedure = 'Search / Examination';

class EventSelection implements ProsecutionEventSelection {
  readonly inputMethod: ProsecutionEventSelection['inputMethod'];
  readonly all: readonly ProsecutionEvent[];
  @tracked selected: ProsecutionEvent;

  constructor(inputMethod: EventSelection['inputMethod'], all: readonly [ProsecutionEvent, ...ProsecutionEvent[]]) {
    this.inputMethod = inputMethod;
    this.all = all;
    this.selected = all[0];
  }
}

export class OfficeActionIntake implements EPIntake {
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;
  @service('system-message') declare private readonly messages: SystemMessages;

  @tracked applicationNumber = '';
  @tracked prosecutionEvents: ProsecutionEventSelection | null = null;
  private readonly services: ServicesManager;
  private readonly register;
  /** What went wrong in the last search. */
  private fault: StatusMessage | undefined;

  constructor(owner: Owner, services: ServicesManager) {
    setOwner(this, owner);
    this.services = services;
    this.register = createEpRegisterManager(owner);
  }

  /** The shell tells the page, once it shows, when its document was made with the page styles of another one. */
  readonly listen = modifier(() => {
    const stop = shellBridge.addIpcEventListener('open-as-style-template', (path) =>
      this.tellOfStyles(shellBridge.system.path.basename(path)),
    );
    shellBridge.sendIpcEvent('file-event', 'on-rendered');
    return stop;
  });
  private tellOfStyles(name: string): void {
    const urlPath = this.router.urlFor('ep-prosecution.tools.settings.document-styles');
    const showStyles = () => void shellBridge.invokeIpcCommand('openWindow', { type: 'tools', urlPath }).catch(captureException);
    this.messages.success({ body: `Template settings from '${name}' applied.`, action: { text: 'View Settings', fn: showStyles } });
  }

  // Finding it

  /** Restartable and cancelled by the user: the register can take minutes. Gives a message where nothing was found. */
  private readonly findTask = restartableTask(async (find: () => Promise<EventSelection | string>) => {
    this.fault?.dismiss();
    const found = await find();
    if (typeof found === 'string') this.fault = this.messages.error(found);
    else this.prosecutionEvents = found;
  });
  get isLoading(): boolean {
    return this.findTask.isRunning;
  }

  readonly onOfficeActionPDFUpload = (file: File): void => {
    const read = async () => {
      try {
        const event = await this.read(new Uint8Array(await file.arrayBuffer()));
        return event ? new EventSelection('pdf', [event]) : NO_NUMBER;
      } catch (error) {
        captureException(error);
        return 'The office action could not be read. Please try again.';
      }
    };
    void this.findTask.perform(read);
  };

  private async read(pdfBuffer: Uint8Array): Promise<ProsecutionEvent | undefined> {
    const { register } = this;
    const unread = {
      pdfBuffer,
      procedure,
      docType: registerDocumentTypes.unknown,
      date: new Date().toISOString(),
      pageCount: 0,
      applicationNumber: crypto.randomUUID(),
    };
    const { applicationNo, date, pageCount } = await register.getRejectionExtractor(await register.insertDoc(unread));
    const applicationNumber = applicationNo.trim();
    if (!applicationNumber) return undefined;
    const docType = applicationNumber.startsWith('PCT/') ? registerDocumentTypes.pctReport : registerDocumentTypes.unknown;
    const read = { pdfBuffer, procedure, docType, date: dmyDateToYmdDate(date), pageCount, applicationNumber };
    return { applicationNumber, officeAction: await register.insertDoc(read), otherDocuments: [] };
  }

  readonly submitApplicationNumber = (): void => {
    const number = this.applicationNumber.trim();
    if (number) void this.findTask.perform(() => this.lookUp(number));
  };

  private async lookUp(number: string): Promise<EventSelection | string> {
    try {
      // asked anew each time: a letter may have come since
      const getDocList = (applicationNumber: string) => this.register.getDocList(applicationNumber, { forceDoclist: true });
      const events = await getProsecutionEvents({ getDocList }, number.toUpperCase());
      if (events === 'invalid_app_num') return 'Invalid EP application number format.';
      const [first, ...others] = events;
      if (first) return new EventSelection('applicationNumber', [first, ...others]);
      return `Unable to find any prosecution events for the application number '${number}' in the EP register.`;
    } catch (error) {
      if (error instanceof Error && error.message === gatewayTimeoutError) {
        this.metrics.trackEvent({ event: 'EPPros.epRegisterTimeout', applicationNumber: number });
        return 'The EP Register response timed out.';
      }
      captureException(error);
      return 'An error occurred.';
    }
  }

  readonly onCancel = (): void => {
    void this.findTask.cancelAll();
    this.prosecutionEvents = null;
  };

  // Taking it over

  readonly transitionToPackageBuilder = async (): Promise<void> => {
    if (!this.prosecutionEvents) return;
    const { all, selected, inputMethod } = this.prosecutionEvents;
    try {
      if (inputMethod === 'pdf') await this.storeUpload(selected);
      else await this.storeEvent(selected, all);
    } catch (error) {
      captureException(error);
      return void this.messages.error('The office action could not be put into the document. Please try again.');
    }
    this.router.transitionTo('ep-prosecution.package-builder.claims');
    this.metrics.trackEvent({
      event: 'EPPros.startPackageBuilder',
      inputMethod,
      prosecutionEventIndex: all.indexOf(selected),
      applicationNumber: selected.applicationNumber,
      officeActionDate: selected.officeAction.date,
    });
  };

  private async storeUpload({ applicationNumber, officeAction }: ProsecutionEvent): Promise<void> {
    const { epProsecution, inTurn, media } = this.services;
    const { date, docType } = officeAction;
    const pdf = await this.register.getPdf(officeAction);
    const file = new File([pdf as BlobPart], `${applicationNumber} ${date} ${docType}.pdf`, { type: PDF_MIME_TYPE });
    await inTurn(async () => {
      const hash = await media.createMediaFile(file);
      epProsecution.prosecutionEvent = { applicationNumber, date };
      epProsecution.uploadedOA = officeAction;
      epProsecution.epRegisterDocuments = { officeAction: { docType, hash }, otherDocuments: [] };
    });
  }

  /** Its documents are fetched by the next steps. */
  private async storeEvent(event: ProsecutionEvent, all: readonly ProsecutionEvent[]): Promise<void> {
    const { applicationNumber, officeAction } = event;
    const { date } = officeAction;
    const place = all.filter((other) => other.officeAction.date === date).indexOf(event);
    await this.services.inTurn(() => {
      this.services.epProsecution.prosecutionEvent = { applicationNumber, date, ...(place && { place }) };
    });
  }
}
