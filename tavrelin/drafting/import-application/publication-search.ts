/** Finds a published application by its number, at the organisation's server or, for European ones, at the IP-data service. */
import { ipDataNumberQuery, ipDataPaths } from '../../../lib/service-interfaces/ip-data.ts';
import type { IpDataDocumentAnswer, IpDataSearchAnswer, IpDataSearchRequest } from '../../../lib/service-interfaces/ip-data.ts';
import type { PublicationLookup, PublicationLookupRequest } from '../../../lib/service-interfaces/publications.ts';
import { ipDataRequest, normalizePatentText, type PatentText } from '../../common/outside/ip-data.ts';
import { plainFetch } from '../../common/outside/plain-fetch.ts';
import { captureException } from '../../common/report.ts';

/** Without a number, nothing was found. */
export interface FoundPublication {
  readonly title: string;
  /** For a European publication, its id at the IP-data service. */
  readonly publicationNumber?: string;
  /** European ones only. */
  readonly publicationData?: PatentText;
}

const NOT_FOUND: FoundPublication = { title: '' };

/** What each number belongs to, in their order. */
export async function lookUpPublications(
  fetch: typeof globalThis.fetch,
  service: string,
  numbers: readonly string[],
): Promise<readonly FoundPublication[]> {
  const response = await fetch(service, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ numbers } satisfies PublicationLookupRequest),
  });
  if (!response.ok) throw new Error(`Failed api request to google parse service: ${response.status}`);
  return ((await response.json()) as PublicationLookup[]).map(({ number, title, patent }) => {
    const found = patent ?? { title, publication_number: number };
    return found.publication_number ? { title: found.title ?? '', publicationNumber: found.publication_number } : NOT_FOUND;
  });
}

export async function findUsPublication(fetch: typeof globalThis.fetch, service: string, number: string): Promise<FoundPublication> {
  const [found] = await lookUpPublications(fetch, service, [number]);
  if (!found) throw new Error('The lookup of publications gave no answer for the number');
  return found;
}

/** Undefined after a failure, which has been reported. */
export async function findEpPublication(number: string): Promise<FoundPublication | undefined> {
  const query = { query: ipDataNumberQuery(number), collections: 'epapps,epgrants', offset: '0', size: '1' } as const;
  const body = JSON.stringify({ params: [query] } satisfies IpDataSearchRequest);
  const search = await plainFetch(ipDataRequest(ipDataPaths.search, undefined, body));
  if (!search.ok) return failed('Error fetching publication GUID from IP data API lookup', { number, status: search.status });
  const id = ((await search.json()) as IpDataSearchAnswer).body?.[0]?.id;
  if (!id) return NOT_FOUND;

  const response = await plainFetch(ipDataRequest(ipDataPaths.document(id)));
  if (!response.ok) return failed('Error fetching publication JSON data from IP data API', { status: response.status });
  const publicationData = normalizePatentText(((await response.json()) as IpDataDocumentAnswer).results[id]);
  const { title, description, claims } = publicationData;
  return title && description.length && claims.length ? { title, publicationNumber: id, publicationData } : NOT_FOUND;
}

function failed(message: string, details: Record<string, unknown>): undefined {
  captureException(message, details);
}
