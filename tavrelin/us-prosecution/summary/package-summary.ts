/** What the summary page tells of a generated package. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import dayjs from 'dayjs';
import type { ExaminationStatistics } from '../../../lib/service-interfaces/examination-statistics.ts';
import type { PortalDocument } from '../../../lib/service-interfaces/office-actions.ts';
import { ANSWER_MS, FILE_MS, patientFetch } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import { issueCategoryLabel } from '../../document-services/prosecution/issue-category.ts';
import { readUsDate } from '../../prosecution/office-action/response-dates.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import type MetricsService from '../../services/metrics.ts';
import { downloadOf } from '../package/office-action-search.ts';
import type { Package } from '../package/package.ts';
import type { PackageSummary, ShownStatistics } from './summary-page.gts';

export class SummaryOfPackage implements PackageSummary {
  @service declare private readonly api: ApiService;
  @service('app-config') declare private readonly appConfig: AppConfigService;
  @service declare private readonly metrics: MetricsService;
  @service('system-message') declare private readonly messages: SystemMessages;

  @tracked fileWrapperRecords: readonly PortalDocument[] = [];
  @tracked isLoadingFileWrapper = true;
  @tracked selectedNav = 'examination';
  private readonly package: Package;

  constructor(owner: Owner, responsePackage: Package) {
    setOwner(this, owner);
    this.package = responsePackage;
    void this.loadFileWrapper();
  }

  private get fetch() {
    return patientFetch(this.api.fetch as typeof globalThis.fetch, ANSWER_MS);
  }
  private get found() {
    return this.package.data.generated?.examinationStatistics ?? { examiner: null, artUnit: null, classification: null };
  }
  get statistics(): readonly ShownStatistics[] {
    const { examiner, artUnit, classification } = this.package.officeAction;
    const { found } = this;
    const columns = [
      { title: 'Examiner', name: examiner, statistics: found.examiner },
      { title: 'Art unit', name: artUnit, statistics: found.artUnit },
      { title: 'Classification', name: classification, statistics: found.classification },
    ];
    return columns.map((column) => ({ ...column, expected: this.expectedMonth(column.statistics) }));
  }
  /** "Mar 2026" */
  private expectedMonth(statistics: ExaminationStatistics | null): string | undefined {
    const months = Number(statistics?.filingToDisposition);
    const filed = readUsDate(this.package.officeAction.filingDate);
    return filed && months ? filed.add(Math.round(months), 'month').format('MMM YYYY') : undefined;
  }

  get notFoundTextArray(): readonly string[] {
    const { examiner, artUnit, classification } = this.found;
    return [
      ...(artUnit ? [] : ['*Note: Unknown Art Unit. No matching examiner data found.']),
      ...(classification ? [] : ['*Note: Could not determine classification.']),
      ...(artUnit && !examiner ? ['*Note: this examiner has disposed too few cases in this art unit for useful statistics.'] : []),
    ];
  }

  get artCitations(): PackageSummary['artCitations'] {
    return (this.package.data.generated?.artCitations ?? []).map(({ issueCategories = [], prettyDocId = '', firstInventor = '' }) => ({
      categories: issueCategories.map(issueCategoryLabel).join(', '),
      prettyDocId,
      firstInventor,
    }));
  }

  private async loadFileWrapper(): Promise<void> {
    const { openDataPortalService } = this.appConfig.urls;
    try {
      const answer = openDataPortalService
        ? await this.fetch(`${openDataPortalService}/${this.package.flatApplicationNumber}/documents`)
        : undefined;
      const records = answer?.ok ? (((await answer.json()) ?? []) as readonly PortalDocument[]) : [];
      this.fileWrapperRecords = records
        .filter((record) => downloadOf(record, 'pdf'))
        .map((record) => ({ ...record, officialDate: dayjs(record.officialDate).format('MM/DD/YY') }));
    } catch (error) {
      captureException(error);
      this.messages.error('Unable to fetch File Wrapper documents. Please try again later.');
    } finally {
      this.isLoadingFileWrapper = false;
    }
  }

  readonly onNavSelect = (id: string): void => {
    this.selectedNav = id;
    document.getElementById(id)?.scrollIntoView({ block: 'start' });
  };

  readonly fetchFileWrapperDoc = async (record: PortalDocument): Promise<void> => {
    this.metrics.trackEvent({ event: 'Pros.fileWrapperDoc', file: record.documentCodeDescriptionText });
    const { downloadUrl, 'content-type': type } = downloadOf(record, 'pdf')!;
    const message = this.messages.loading();
    try {
      const answer = await this.fetch(downloadUrl, { headers: { Accept: type }, signal: AbortSignal.timeout(FILE_MS) });
      if (!answer.ok) return void this.messages.error('The document could not be fetched. Please try again later.');
      await shellBridge.invokeIpcCommand('openFileExternally', new Uint8Array(await answer.arrayBuffer()), 'file_wrapper', '.pdf');
    } catch (error) {
      captureException(error);
      this.messages.error('The document could not be opened.');
    } finally {
      message.dismiss();
    }
  };
}
