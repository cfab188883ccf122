/** The user's boilerplate inserts. The first time, they come from the default workbook. */
import type Owner from '@ember/owner';
import Service, { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import type { BoilerplateInsert } from '../common/files/boilerplate-insert.ts';
import { loadDataFile } from '../common/files/load-data-file.ts';
import { getLocalStorageValue, peekLocalStorageValue, setLocalStorageValue } from '../common/local-storage.ts';
import { captureException } from '../common/report.ts';
import { sanitizeHtml } from '../common/text/sanitize-html.ts';
import type ApiService from './api.ts';
import type SystemMessageService from './system-message.ts';

const INSERTS = 'boilerplateInserts/array';
const DATA_PATH = 'boilerplateInserts/dataPath';

export default class BoilerplateService extends Service {
  @service declare private readonly api: ApiService;
  @service('system-message') declare private readonly systemMessage: SystemMessageService;

  /** The organisation has a workbook of its own. */
  @tracked useOrgDefaults = false;

  constructor(owner?: Owner) {
    super(owner);
    this.setup().catch(captureException);
  }

  get boilerplateInserts(): readonly BoilerplateInsert[] {
    return getLocalStorageValue<readonly BoilerplateInsert[]>(INSERTS) ?? [];
  }
  set boilerplateInserts(inserts: readonly BoilerplateInsert[]) {
    // they come from workbooks, and end up in documents
    setLocalStorageValue(
      INSERTS,
      inserts.map((insert) => ({ ...insert, html: sanitizeHtml(insert.html) })),
    );
  }

  /** Path or address of the workbook. */
  get boilerplateDataPath(): string {
    const stored = getLocalStorageValue(DATA_PATH);
    return typeof stored === 'string' && stored ? stored : this.defaultBoilerplateDataPath;
  }
  set boilerplateDataPath(path: string) {
    setLocalStorageValue(DATA_PATH, path);
  }

  get defaultBoilerplateDataPath(): string {
    return this.useOrgDefaults ? this.api.orgBoilerplateDataPath : this.api.kelvoDefaultBoilerplateDataPath;
  }

  /** Tried again in the next window when the workbook cannot be read. */
  private async setup(): Promise<void> {
    if (peekLocalStorageValue(INSERTS)) return;
    const file = await loadDataFile(this.boilerplateDataPath, this.api.fetch, { cache: 'no-store' });
    if (typeof file === 'string') return void this.systemMessage.error(file);
    const { importListFromXlsx } = await import('../common/files/import-list-from-xlsx.ts');
    this.boilerplateInserts = await importListFromXlsx(file);
    this.useOrgDefaults = await this.api.hasOrgBoilerplateDataPath();
  }
}
