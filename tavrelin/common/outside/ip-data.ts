/** Requests to the IP-data service with European publications, and what the page reads of its answers. */
import { environment } from '../environment.ts';

/** For the plain fetch: the service has a key of its own and must not see the user's access token. */
export function ipDataRequest(path: string, accept = 'application/json', body?: string): Request {
  const { baseUrl, apiKey } = environment.deployment.ipData;
  return new Request(new URL(path, baseUrl), {
    method: body === undefined ? 'GET' : 'POST',
    headers: { Accept: accept, 'Content-Type': 'application/json', 'X-ApiKey': apiKey },
    ...(body !== undefined && { body }),
  });
}

/** Description and claims are XML texts. */
export interface PatentText {
  readonly title: string;
  readonly description: readonly string[];
  readonly claims: readonly string[];
}

/** The English text of one publication: as published, else that of its patent family. Missing pieces are empty. */
export function normalizePatentText(record: unknown): PatentText {
  const english = (entry: string) => {
    const texts = memberOf(record, entry);
    return memberOf(memberOf(texts, 'orig'), 'en') ?? memberOf(memberOf(texts, 'docdb'), 'en');
  };
  const list = (value: unknown) => (Array.isArray(value) ? value : [value]).filter((text) => typeof text === 'string');
  return { title: list(english('TITLES'))[0] ?? '', description: list(english('DESCRIPTIONS')), claims: list(english('CLAIMS')) };
}

const memberOf = (value: unknown, name: string): unknown =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>)[name] : undefined;
