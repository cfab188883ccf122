/** What was read out of the office action. Each part is shown as soon as it is there; what the document already has is not fetched again. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { BasicActionsManager } from '../../../tolvenic/basic-actions-manager.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { EPBibliographicData } from '../../document-services/prosecution/ep-prosecution-service.ts';
import { classifyEpIssueStatement } from '../../document-services/prosecution/ep-statement.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { EpIssueCategory } from '../../editor/issue-categories.ts';
import type { MediaFile } from '../../editor/media-file.ts';
import { findPubNums } from '../../prosecution/office-action/document-numbers.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import type MetricsService from '../../services/metrics.ts';
import { enrichCitedArtData, type NewEPCitation } from '../register/enrich-cited-art.ts';
import { ymdDateToDmyDate } from '../register/register-dates.ts';
import type { EPRegisterFetcher } from '../register/register-fetcher.ts';
import type { EPOfficeActionModel } from '../route-models.ts';
import { CitedArtManager } from './cited-art-manager.ts';

export class OfficeActionModel implements EPOfficeActionModel {
  @service declare private readonly api: ApiService;
  @service('app-config') declare private readonly appConfig: AppConfigService;
  @service declare private readonly metrics: MetricsService;

  readonly actionManager: BasicActionsManager;
  readonly applicationNumber: string;
  readonly notificationDate: string;
  @tracked hasFailed = false;
  @tracked officeActionPdf: MediaFile | null = null;
  @tracked citedArtManager: CitedArtManager | null = null;
  private readonly services: ServicesManager;
  private readonly fetcher: EPRegisterFetcher;

  constructor(owner: Owner, services: ServicesManager, fetcher: EPRegisterFetcher) {
    setOwner(this, owner);
    this.services = services;
    this.fetcher = fetcher;
    this.actionManager = new BasicActionsManager(owner, {});
    this.applicationNumber = fetcher.applicationNumber;
    this.notificationDate = ymdDateToDmyDate(fetcher.officeActionDate);
    this.load();
  }

  readonly load = (): void => {
    const { fetcher, services } = this;
    this.hasFailed = false;
    const needed = [
      fetcher.fetchOfficeActionHtml(),
      fetcher.fetchBibliographicData(),
      fetcher.fetchCitedArtData().then(() => void (this.citedArtManager = new CitedArtManager(services))),
    ];
    for (const load of [...needed, this.findPdf()]) load.catch(captureException);
    Promise.all(needed).catch(() => void (this.hasFailed = true));
  };

  private async findPdf(): Promise<void> {
    const { officeAction } = this.services.epProsecution.epRegisterDocuments ?? (await this.fetcher.fetchSearchablePdfs());
    this.officeActionPdf = this.services.media.getMediaFile(officeAction.hash);
    if (!this.officeActionPdf) throw new Error('Office action PDF not found after fetching');
  }

  get bibliographicData(): EPBibliographicData | null {
    return this.services.epProsecution.bibliographicData ?? null;
  }
  get officeActionHtml(): string | null {
    return this.services.epProsecution.officeActionHtml ?? null;
  }
  set officeActionHtml(html: string | null) {
    this.services.epProsecution.officeActionHtml = html ?? undefined;
  }

  readonly getIssueCategory = (statement: string): EpIssueCategory => classifyEpIssueStatement(statement)?.classification ?? 'unknown';

  readonly openOAExternally = (): void => {
    const bytes = this.officeActionPdf!.arrayBuffer;
    shellBridge.invokeIpcCommand('openFileExternally', new Uint8Array(bytes), 'oa', '.pdf').catch(captureException);
  };

  // Cited documents

  readonly addCitedArt = async (inputValue: string): Promise<void> => {
    const [docNumber, citation] = await this.lookUp(inputValue);
    await this.services.inTurn(() => this.citedArtManager!.addCitation(citation));
    this.metrics.trackEvent({ event: 'EPPros.addCitedArt', inputValue, docNumber });
  };
  readonly editCitedArt = async (index: number, inputValue: string): Promise<void> => {
    const [docNumber, citation] = await this.lookUp(inputValue);
    const oldFullReference = this.referenceAt(index);
    await this.services.inTurn(() => this.citedArtManager!.replaceCitation(index, citation));
    this.metrics.trackEvent({ event: 'EPPros.editCitedArt', inputValue, docNumber, oldFullReference });
  };
  readonly removeLastCitedArt = (): void => {
    const oldFullReference = this.referenceAt(-1);
    this.citedArtManager!.removeLastCitation();
    this.metrics.trackEvent({ event: 'EPPros.deleteCitedArt', oldFullReference });
  };

  private async lookUp(fullReference: string): Promise<[docNumber: string | undefined, citation: NewEPCitation]> {
    const [docNumber] = findPubNums(fullReference);
    if (!docNumber) return [undefined, { fullReference }];
    const { api, appConfig } = this;
    const lookupUrl = appConfig.urls.citationInspector ?? '';
    return [docNumber, await enrichCitedArtData(fullReference, docNumber, api.fetch as typeof fetch, lookupUrl)];
  }
  private referenceAt(index: number): string | null {
    const citation = this.citedArtManager!.citations.at(index);
    return citation && 'fullReference' in citation ? citation.fullReference : null;
  }
}
