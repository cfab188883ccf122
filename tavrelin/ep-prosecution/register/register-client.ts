/** Asks the server's window on the European register, and its text recognition. */
import type Owner from '@ember/owner';
import type { AnalyzerDefinition, ContentUnderstandingResult } from '../../../lib/service-interfaces/content-understanding.ts';
import {
  EP_DOCUMENTS_TIMEOUT_MS,
  epRegisterPaths,
  type EpDocumentsStarted,
  type EpDocumentsState,
  type EPRegisterDocument,
} from '../../../lib/service-interfaces/ep-register.ts';
import type { ServiceUrls } from '../../../lib/service-interfaces/service-urls.ts';
import { patientFetch } from '../../common/outside/patient-fetch.ts';
import { pollingFetch } from '../../common/outside/polling-fetch.ts';
import {
  getAzureAiClientFromBaseUrl,
  getContentUnderstandingData,
  makeSearchablePdf,
  type AzureAiClient,
} from '../../llm/ai-proxy-client.ts';
import type ApiService from '../../services/api.ts';
import type AppConfigService from '../../services/app-config.ts';
import { withoutQuery } from './register-documents.ts';
import { EPRegisterManager } from './register-manager.ts';
import { MemoryStore, type EPRegisterFetchSide, type SearchablePdf } from './register-store.ts';

/** Message of the failure when the register does not answer in time. */
export const gatewayTimeoutError = 'gateway_timeout';

export class EPRegisterFetchConfig implements EPRegisterFetchSide {
  private readonly fetch: typeof globalThis.fetch;
  private readonly urls: ServiceUrls;
  private readonly logger = console;

  constructor(fetch: typeof globalThis.fetch, urls: ServiceUrls) {
    this.fetch = patientFetch(fetch);
    this.urls = urls;
  }

  async docList(applicationNumber: string): Promise<readonly EPRegisterDocument[]> {
    const start = await this.fetch(this.registerUrl(epRegisterPaths.startDocuments(applicationNumber)));
    if (start.status === 404) return [];
    if (start.status === 504) throw new Error(gatewayTimeoutError);
    const failure = `Failed to fetch documents for ${applicationNumber}`;
    await this.requireSuccess(start, failure);
    const { statusUrl } = (await start.json()) as EpDocumentsStarted;
    const answer = await pollingFetch(
      () => this.fetch(statusUrl),
      async (response) => ((await response.json()) as EpDocumentsState).status !== 'running',
      { maxMs: EP_DOCUMENTS_TIMEOUT_MS },
    );
    const { docs, error } = (await answer.json()) as EpDocumentsState;
    if (docs) return docs;
    if (!error) throw new Error(`Unexpected result fetching documents for ${applicationNumber}`);
    this.logger.error(error);
    throw new Error(`${failure}: ${error}`);
  }

  async biblioTableMd(applicationNumber: string): Promise<string> {
    const answer = await this.fetch(this.registerUrl(epRegisterPaths.biblioTable(applicationNumber)));
    await this.requireSuccess(answer, `Failed to fetch bibliographic data for ${applicationNumber}`);
    return answer.text();
  }

  async pdf(url: string): Promise<Uint8Array> {
    const answer = await this.fetch(url, { headers: { Accept: 'application/pdf' } });
    const address = withoutQuery(url);
    if (!answer.ok) throw new Error(`Failed to fetch document ${address}: ${answer.status} ${answer.statusText}`);
    if (answer.headers.get('content-type')?.includes('text/html'))
      throw new Error(`Error fetching document ${address}: ${await answer.text()}`);
    return new Uint8Array(await answer.arrayBuffer());
  }

  getAzureAiClient(): AzureAiClient {
    return getAzureAiClientFromBaseUrl(this.urls.azureAi ?? '', this.fetch);
  }
  searchablePdf(pdf: Uint8Array): Promise<SearchablePdf> {
    return makeSearchablePdf(this.getAzureAiClient(), pdf);
  }
  contentUnderstandingData(bytes: Uint8Array, mimeType: string, schema: AnalyzerDefinition): Promise<ContentUnderstandingResult> {
    return getContentUnderstandingData(this.getAzureAiClient(), bytes, mimeType, schema);
  }

  /** The address may have a query. */
  private registerUrl(path: string): string {
    return (this.urls.epRegisterService ?? '').replace(/\/?(?=[?#]|$)/, path);
  }

  private async requireSuccess(answer: Response, failure: string): Promise<void> {
    if (answer.ok) return;
    this.logger.error(await answer.text());
    throw new Error(`${failure}: ${answer.statusText}`);
  }
}

const stores = new WeakMap<Owner, MemoryStore>();

/** From a route's owner, or from a fetch side of its own. All managers of a window share what they found. */
export function createEpRegisterManager(source: Owner | EPRegisterFetchSide): EPRegisterManager {
  if ('docList' in source) return new EPRegisterManager(source);
  const store = stores.get(source) ?? new MemoryStore();
  stores.set(source, store);
  const api = source.lookup('service:api') as ApiService;
  const { urls } = source.lookup('service:app-config') as AppConfigService;
  return new EPRegisterManager(new EPRegisterFetchConfig(api.fetch, urls), store);
}
