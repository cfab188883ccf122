/** The way through the package builder. What the register and the letter say is fetched in the background meanwhile. */
import { getOwner, setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { dropTask } from 'ember-concurrency';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { findClaims } from '../../document-services/claims/import-claims.ts';
import type { EPStoredEvent } from '../../document-services/prosecution/ep-prosecution-service.ts';
import type { WindowSyncingManager } from '../../document-services/session/window-syncing-manager.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import type MetricsService from '../../services/metrics.ts';
import { generateEpPackage } from '../generate-package.ts';
import { createEpRegisterManager } from '../register/register-client.ts';
import { EPRegisterFetcher } from '../register/register-fetcher.ts';
import type { EPClaimsModel } from '../route-models.ts';
import { epBuilderSteps } from './builder-steps.ts';
import { loadClaimsFromDocx } from './claims-import.ts';

const route = 'ep-prosecution.package-builder';
type StepId = 'claims' | 'office-action';

const NO_CLAIMS =
  'Unable to parse the entered text as claims. Please ensure claims follow standard formatting (e.g., "Claim 1." or "1." followed by claim text on the same line) and try again.';

const NO_REGISTER_CLAIMS = 'The register has no claims from before this office action. Please paste them, or load a Word file.';

const advice: Readonly<Record<StepId, string>> = {
  claims: 'You can go on without claims and add them to the response later.',
  'office-action': 'Check that every objection and every cited document was found. The response gets a section for each objection.',
};

export class EPSteps {
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly router: RouterService;
  @service('system-message') declare private readonly messages: SystemMessages;

  readonly steps = epBuilderSteps;
  readonly session: WindowSyncingManager;
  readonly fetcher: EPRegisterFetcher;
  readonly claims: EPClaimsModel;
  @tracked private isGenerating = false;

  constructor(owner: Owner, session: WindowSyncingManager, event: EPStoredEvent) {
    setOwner(this, owner);
    this.session = session;
    this.fetcher = new EPRegisterFetcher({
      epRegisterManager: createEpRegisterManager(owner),
      services: session.services,
      applicationNumber: event.applicationNumber,
      officeActionDate: event.date,
      fetch: (owner.lookup('service:api') as ApiService).fetch as typeof fetch,
      urls: (owner.lookup('service:app-config') as AppConfigService).urls,
    });
    this.claims = claimsOf(this);
  }

  get shownId(): StepId {
    return (this.router.currentRouteName ?? '').slice(route.length + 1) as StepId;
  }
  get advice(): string {
    return advice[this.shownId];
  }
  private get isLast(): boolean {
    return this.shownId === 'office-action';
  }
  get nextUIName(): string {
    return this.isLast ? 'Generate Package' : 'Next';
  }
  get isNextBusy(): boolean {
    return this.isGenerating || (this.isLast && this.fetcher.isFetching);
  }

  readonly canShow = (id: string): boolean => id in advice && !this.isGenerating;
  readonly show = (id: string): void => void this.router.transitionTo(`${route}.${id}`);
  readonly next = async (): Promise<void> => {
    if (this.isLast) await this.finalizePackage();
    else if (this.hasReadableClaims) this.show('office-action');
    else this.messages.error(NO_CLAIMS);
  };

  readonly registerClaimsTask = dropTask(async (): Promise<void> => {
    try {
      await this.fetcher.fetchClaimsTask.perform();
      if (isEmptyHtml(this.claims.claimsHtml)) this.messages.error(NO_REGISTER_CLAIMS);
    } catch (error) {
      captureException(error);
      this.messages.error('The register did not give out the claims. Please try again, or paste them.');
    }
  });

  private get hasReadableClaims(): boolean {
    const { claimsHtml = '' } = this.session.services.epProsecution;
    return isEmptyHtml(claimsHtml) || findClaims(claimsHtml).claims.length > 0;
  }

  private async finalizePackage(): Promise<void> {
    const message = this.messages.loading('Generating Package...');
    this.isGenerating = true;
    try {
      await this.fetcher.fetchAll();
      await generateEpPackage(getOwner(this)!, this.session.services);
      await this.session.writeData.perform().catch(captureException);
      await this.router.transitionTo('ep-prosecution.response-builder.files');
      this.metrics.trackEvent({ event: 'EPPros.generatePackage' });
    } catch (error) {
      captureException(error);
      this.messages.error('The package could not be generated. Please try again.');
    } finally {
      this.isGenerating = false;
      message.dismiss();
    }
  }
}

/** The text of the claims stands in the document. */
function claimsOf(steps: EPSteps): EPClaimsModel {
  const { services } = steps.session;
  return {
    get claimsHtml() {
      return services.epProsecution.claimsHtml ?? '';
    },
    set claimsHtml(html) {
      services.epProsecution.claimsHtml = html;
    },
    claimsEditorConfig: services.editorConfig,
    get isEventFromRegister() {
      return !services.epProsecution.uploadedOA;
    },
    loadClaimsFromEpRegister: steps.registerClaimsTask,
    loadClaimsFromDocx: (file) => loadClaimsFromDocx(getOwner(steps)!, file, services),
  };
}
