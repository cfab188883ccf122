import { expect, test, vi } from 'vitest';
import register from '../fixtures/register.json';
import { getProsecutionEvents } from './prosecution-events.ts';
import { EPRegisterFetchConfig } from './register-client.ts';
import { EPRegisterManager } from './register-manager.ts';

const SERVICE = 'https://register.test/ep';
const answers = register as unknown as Readonly<Record<string, unknown>>;

/** Each request gets the next answer of a list, and the last one again and again. */
function openRegister() {
  const counts = new Map<string, number>();
  const fetch = vi.fn(async (input: unknown) => {
    const key = `GET ${String(input).replace(SERVICE, '')}`;
    const count = counts.get(key) ?? 0;
    counts.set(key, count + 1);
    const known = answers[key];
    const answer = Array.isArray(known) ? known[Math.min(count, known.length - 1)] : (known ?? { httpStatus: 500 });
    if (typeof answer === 'string') return new Response(answer);
    const { httpStatus = 200 } = answer as { readonly httpStatus?: number };
    return new Response(JSON.stringify(answer).replaceAll('{service}', SERVICE), {
      status: httpStatus,
      statusText: `status ${httpStatus}`,
    });
  });
  const client = new EPRegisterFetchConfig(fetch as unknown as typeof globalThis.fetch, { epRegisterService: `${SERVICE}/` });
  return { client, fetch, manager: new EPRegisterManager(client) };
}

test('each office action comes with its claims, description and letters; a slow list is asked for once', async () => {
  vi.useFakeTimers();
  const { manager, fetch } = openRegister();
  const both = Promise.all(['EP 21 999 102.3', '21999102'].map((number) => getProsecutionEvents(manager, number)));
  await vi.runAllTimersAsync();
  const [events, again] = await both;
  expect(again).toEqual(events);
  expect(fetch).toHaveBeenCalledTimes(4);
  const name = ({ date, docType }: { date: string; docType: string }) => `${date} ${docType}`;
  expect(
    (events as Exclude<typeof events, string | undefined>).map(
      ({ officeAction, mostRecentClaims, originalDescription, otherDocuments }) => ({
        officeAction: name(officeAction),
        mostRecentClaims: name(mostRecentClaims!),
        originalDescription: name(originalDescription!),
        otherDocuments: otherDocuments.map(({ docType }) => docType),
      }),
    ),
  ).toEqual(register.expectedEvents.EP21999102);
  vi.useRealTimers();
});

test('a register that fails, knows nothing or is late says so', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { client, manager } = openRegister();
  await expect(client.docList('EP20999103')).rejects.toThrow('Failed to fetch documents for EP20999103: Document list could not be read');
  await expect(client.docList('EP19999106')).rejects.toThrow('gateway_timeout');
  await expect(client.docList('EP1')).rejects.toThrow('Failed to fetch documents for EP1: status 500');
  await expect(client.biblioTableMd('EP1')).rejects.toThrow('Failed to fetch bibliographic data for EP1: status 500');
  await expect(client.pdf(`${SERVICE}/x.pdf`)).rejects.toThrow('500 status 500');
  expect(await getProsecutionEvents(manager, 'EP99999999')).toEqual([]);
  expect(await getProsecutionEvents(manager, 'PCT/EP2019/012345')).toBe('invalid_app_num');
  const page = async () => new Response('<p>Session ended</p>', { headers: { 'content-type': 'text/html' } });
  await expect(new EPRegisterFetchConfig(page, {}).pdf('https://x.test')).rejects.toThrow('<p>Session ended</p>');
});

test('a register that says nothing is not waited for without end', async () => {
  const patience = AbortSignal.timeout.bind(AbortSignal);
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => patience(1));
  const silent: typeof fetch = (_, options) =>
    new Promise((__, fail) => options!.signal!.addEventListener('abort', () => fail(options!.signal!.reason as Error)));
  await expect(new EPRegisterFetchConfig(silent, { epRegisterService: SERVICE }).docList('EP21999102')).rejects.toThrow('timeout');
});
