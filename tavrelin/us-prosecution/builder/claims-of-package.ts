/** What the step with the claims works on. */
import { getOwner, setOwner } from '@ember/owner';
import { service } from '@ember/service';
import type { EditorConfig } from 'ckeditor5';
import { BasicActionsManager } from '../../../tolvenic/basic-actions-manager.ts';
import type { Vorlane } from '../../../tolvenic/page-services.ts';
import { PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { textActions } from '../../editor/actions/text-actions.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { NimbrelModal } from '../../prosecution/nimbrel-modal.gts';
import type MetricsService from '../../services/metrics.ts';
import { PackageBuilderError } from '../package/package-builder-error.ts';
import type { PackageBuilder } from '../package/package-builder.ts';
import type { ClaimsIntake } from './claims-step.gts';

class ClaimsActions extends BasicActionsManager {
  override readonly actions = this.createActions(textActions);
}

export class ClaimsOfPackage implements ClaimsIntake {
  @service declare private readonly metrics: MetricsService;
  @service('system-message') declare private readonly messages: SystemMessages;
  @service declare private readonly vorlane: Vorlane;
  readonly editorConfig: EditorConfig;
  readonly actionsManager: ClaimsActions;
  private readonly builder: PackageBuilder;

  constructor(builder: PackageBuilder) {
    const owner = getOwner(builder)!;
    setOwner(this, owner);
    this.builder = builder;
    this.actionsManager = new ClaimsActions(owner, {});
    this.editorConfig = builder.package.services.editorConfig;
  }

  private get packageService() {
    return this.builder.package.packageService;
  }
  get claimsHtml(): string {
    return this.packageService.claimsHtml;
  }
  set claimsHtml(html: string) {
    this.packageService.claimsHtml = html;
  }
  get collaborationData() {
    return this.builder.package.services.collaborationData;
  }
  get isClaimsOnly(): boolean {
    return this.builder.package.isClaimsOnly;
  }
  get isFetchingOfficeAction(): boolean {
    return this.builder.isFetchingOfficeAction;
  }
  get hasClaimsUrl(): boolean {
    return this.packageService.claimsDocUrls.length > 0;
  }

  readonly setupClaimsEditor = (editor: RichTextEditor): void => {
    editor.editing.view.document.on('clipboardInput', () => this.metrics.trackEvent({ event: 'Pros.pasteClaims' }));
  };

  /** With the file that they came in, and those that it has already brought into the response. */
  readonly removeClaims = (): void => {
    const { services, sourceFiles } = this.builder.package;
    this.claimsHtml = '';
    Object.assign(sourceFiles, { claimsPdf: null, claimsDocx: null });
    services.claims.deleteClaims([...services.claims.claims]);
  };

  readonly upload = (file: File): Promise<void> => this.take(file, 'upload');
  readonly showNimbrelModal = (): void => void this.vorlane.render(NimbrelModal, { onBlob: (file: File) => this.take(file, 'Nimbrel') });

  private take(file: File, source: 'upload' | 'Nimbrel'): Promise<void> {
    const isPdf = file.type === PDF_MIME_TYPE;
    this.metrics.trackEvent({ event: 'Pros.addClaims', format: isPdf ? 'PDF' : 'DOCX', source });
    const { claims } = this.builder;
    return this.loading('Loading claims...', () => (isPdf ? claims.loadFromPdf(file) : claims.loadFromDocx(file)));
  }

  readonly fetchClaims = async (): Promise<void> => {
    if (!this.hasClaimsUrl) return void this.messages.error('No claims document url found.');
    this.metrics.trackEvent({ event: 'Pros.fetchClaims' });
    await this.loading('Fetching and loading claims...', () => this.builder.claims.fetchAndLoad());
  };

  private async loading(text: string, work: () => Promise<void>): Promise<void> {
    const message = this.messages.loading(text);
    try {
      await work();
    } catch (error) {
      if (!(error instanceof PackageBuilderError) || error.report) captureException(error);
      this.messages.error(error instanceof PackageBuilderError ? error.displayMessage : (error as Error).message);
    } finally {
      message.dismiss();
    }
  }
}
