/** Who may sign the response, from the organisation's workbook or the user's own, and who does. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { loadDataFile } from '../../common/files/load-data-file.ts';
import { getLocalStorageValue, setLocalStorageValue } from '../../common/local-storage.ts';
import { captureException } from '../../common/report.ts';
import { ANSWER_MS } from '../../common/outside/patient-fetch.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { ProsecutionPackageService } from '../../document-services/prosecution/prosecution-package-service.ts';
import type ApiService from '../../services/api.ts';
import type FileService from '../../services/file.ts';
import type MetricsService from '../../services/metrics.ts';
import type { AttorneyChoice } from '../builder/responding-attorney.gts';
import { respondingAttorneyFile, type ListedAttorney } from '../data-workbook.ts';
import { importAttorneysFromXlsx } from './import-attorneys.ts';
import { saveHelpFile } from './save-help-file.ts';

export class AttorneyList implements AttorneyChoice {
  @service declare private readonly api: ApiService;
  @service('file') declare private readonly fileService: FileService;
  @service declare private readonly metrics: MetricsService;
  @service('system-message') declare private readonly messages: SystemMessages;

  @tracked attorneys: readonly ListedAttorney[] = [];
  /** The chooser of the workbook is open. */
  @tracked isSelectingSource = false;
  private readonly packageService: ProsecutionPackageService;

  constructor(owner: Owner, packageService: ProsecutionPackageService) {
    setOwner(this, owner);
    this.packageService = packageService;
  }

  /** Path or address of the workbook. */
  get source(): string {
    const stored = getLocalStorageValue(respondingAttorneyFile);
    return typeof stored === 'string' && stored ? stored : this.defaultSource;
  }
  get defaultSource(): string {
    return this.api.defaultAttorneyDataPath;
  }
  get hasSource(): boolean {
    return !!this.source;
  }
  get isSourceShared(): boolean {
    return this.source === this.defaultSource;
  }

  /** The one whom the package names, as long as the workbook says the same of him. */
  get chosen(): ListedAttorney | undefined {
    const { signingAttorney } = this.packageService;
    const listed = this.attorneys.find(({ name }) => name === signingAttorney?.name);
    const isSame = ({ id: _, ...record }: ListedAttorney) =>
      Object.entries(record).every(([key, value]) => (signingAttorney as Record<string, unknown>)[key] === value);
    return listed && signingAttorney && isSame(listed) ? listed : undefined;
  }
  readonly choose = (attorney: ListedAttorney | undefined): void => {
    if (attorney) this.metrics.trackEvent({ event: 'Pros.attorneyAdded' });
    this.packageService.attorneyData = attorney ? [attorney] : [];
  };

  readonly onRefreshAttorneyData = async (): Promise<void> => {
    const fault = await this.read(this.source).catch((error: unknown) => (captureException(error), (error as Error).message));
    if (fault) this.messages.error(fault);
  };

  /** Gives what went wrong; the list then stays. */
  private async read(source: string): Promise<string | undefined> {
    const file = await loadDataFile(source, this.api.fetch, { cache: 'no-store', signal: AbortSignal.timeout(ANSWER_MS) });
    if (typeof file === 'string') return file;
    const records = await importAttorneysFromXlsx(new Uint8Array(await file.arrayBuffer()));
    this.attorneys = records.filter(({ name }) => name).map((record) => ({ ...record, id: crypto.randomUUID() }));
    return undefined;
  }

  /** For the chooser of the workbook. */
  readonly readAndSave = async (source: string): Promise<string | undefined> => {
    const fault = await this.read(source);
    if (fault) return fault;
    setLocalStorageValue(respondingAttorneyFile, source);
    this.isSelectingSource = false;
    return undefined;
  };

  readonly saveHelpFile = (): Promise<void> => saveHelpFile(this.fileService, 'empty-attorney-data.xlsx');

  readonly openSource = async (): Promise<void> => {
    try {
      const fault = await shellBridge.desktop.shell.openPath(this.source);
      if (fault) throw new Error(fault);
    } catch (error) {
      captureException(error);
      this.messages.error('Cannot open attorney data source file');
    }
  };
  readonly onBack = (): void => void (this.isSelectingSource = true);
  readonly closeSource = (): void => void (this.isSelectingSource = false);
}
