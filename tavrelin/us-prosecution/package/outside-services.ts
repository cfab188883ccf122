/** What the package asks of services outside: by the request of the page, at the addresses of the organisation. */
import type { ServiceKey, ServiceUrls } from '../../../lib/service-interfaces/service-urls.ts';
import { ANSWER_MS, FILE_MS } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';

export interface OutsideServices {
  readonly fetch: typeof globalThis.fetch;
  readonly urls: ServiceUrls;
}

/** Null where the organisation has no such service, and for an answer that is none. Fails for a service that cannot be reached. */
export async function askService<Value>(
  { fetch, urls }: OutsideServices,
  key: ServiceKey,
  query: Readonly<Record<string, string>>,
): Promise<Value | null> {
  const address = urls[key];
  if (!address) return null;
  const answer = await fetch(`${address}?${new URLSearchParams(query)}`, { signal: AbortSignal.timeout(ANSWER_MS) });
  return answer.ok ? ((await answer.json()) as Value) : null;
}

/** For what the package can do without: its failure is reported and stops nothing. */
export const orNull = <Value>(question: Promise<Value>, extras?: Readonly<Record<string, unknown>>): Promise<Value | null> =>
  question.catch((error: unknown) => (captureException(error, extras), null));

/** A text goes out as HTML. Null without such a service or an answer. */
export async function postTo({ fetch, urls }: OutsideServices, key: ServiceKey, content: object | string): Promise<Response | null> {
  const address = urls[key];
  if (!address) return null;
  const [type, body] = typeof content === 'string' ? ['text/html', content] : ['application/json', JSON.stringify(content)];
  const answer = await orNull(
    fetch(address, { method: 'POST', headers: { 'Content-Type': type }, body, signal: AbortSignal.timeout(FILE_MS) }),
    { address },
  );
  if (answer && !answer.ok) captureException('A service for responses failed', { address, status: answer.status });
  return answer;
}

/** Not one that asks to sign in: it comes with the status of a good answer. */
export const isPage = (text: string): boolean => /<[a-z!]/i.test(text) && !/<input\b[^>]*\btype\s*=\s*["']?password/i.test(text);
