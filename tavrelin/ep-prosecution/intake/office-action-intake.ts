/** The office action with which a response begins, read out of the user's PDF. The document gets it when the user has confirmed it. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { modifier } from 'ember-modifier';
import { PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type MetricsService from '../../services/metrics.ts';
import type { ProsecutionEvent } from '../register/prosecution-events.ts';
import { createEpRegisterManager } from '../register/register-client.ts';
import { dmyDateToYmdDate } from '../register/register-dates.ts';
import { registerDocumentTypes } from '../register/register-documents.ts';
import type { ProsecutionEventSelection } from '../route-models.ts';
import type { EPIntake } from './intake-page.gts';

const NO_NUMBER = 'Unable to find an application number in the PDF. Please ensure you have uploaded a valid Office action PDF.';
const procedure = 'Search / Examination';

class EventSelection implements ProsecutionEventSelection {
  readonly inputMethod = 'pdf';
  readonly all: readonly ProsecutionEvent[];
  @tracked selected: ProsecutionEvent;

  constructor(event: ProsecutionEvent) {
    this.all = [event];
    this.selected = event;
  }
}

export class OfficeActionIntake implements EPIntake {
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;
  @service('system-message') declare private readonly messages: SystemMessages;

  @tracked isLoading = false;
  @tracked prosecutionEvents: ProsecutionEventSelection | null = null;
  private readonly services: ServicesManager;
  private readonly register;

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

  readonly onOfficeActionPDFUpload = async (file: File): Promise<void> => {
    this.isLoading = true;
    try {
      const event = await this.read(new Uint8Array(await file.arrayBuffer()));
      if (event) this.prosecutionEvents = new EventSelection(event);
      else this.messages.error(NO_NUMBER);
    } catch (error) {
      captureException(error);
      this.messages.error('The office action could not be read. Please try again.');
    } finally {
      this.isLoading = false;
    }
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
    const { applicationNo: applicationNumber, date, pageCount } = await register.getRejectionExtractor(await register.insertDoc(unread));
    if (!applicationNumber) return undefined;
    const docType = applicationNumber.startsWith('PCT/') ? registerDocumentTypes.pctReport : registerDocumentTypes.unknown;
    const read = { pdfBuffer, procedure, docType, date: dmyDateToYmdDate(date), pageCount, applicationNumber };
    return { applicationNumber, officeAction: await register.insertDoc(read), otherDocuments: [] };
  }

  readonly onCancel = (): void => void (this.prosecutionEvents = null);

  readonly transitionToPackageBuilder = async (): Promise<void> => {
    if (!this.prosecutionEvents) return;
    const { all, selected, inputMethod } = this.prosecutionEvents;
    const { applicationNumber, officeAction } = selected;
    const { date, docType } = officeAction;
    const { epProsecution, media } = this.services;
    try {
      const pdf = await this.register.getPdf(officeAction);
      const file = new File([pdf as BlobPart], `${applicationNumber} ${date} ${docType}.pdf`, { type: PDF_MIME_TYPE });
      await this.services.inTurn(async () => {
        const hash = await media.createMediaFile(file);
        epProsecution.prosecutionEvent = { applicationNumber, date };
        epProsecution.uploadedOA = officeAction;
        epProsecution.epRegisterDocuments = { officeAction: { docType, hash }, otherDocuments: [] };
      });
    } catch (error) {
      captureException(error);
      return void this.messages.error('The office action could not be put into the document. Please try again.');
    }
    this.router.transitionTo('ep-prosecution.package-builder.claims');
    this.metrics.trackEvent({
      event: 'EPPros.startPackageBuilder',
      inputMethod,
      prosecutionEventIndex: all.indexOf(selected),
      applicationNumber,
      officeActionDate: date,
    });
  };
}
