/** Hands work to a service that takes its time, and waits for the address of the result. */
import { JOB_POLL_INTERVAL_MS, type ServerJob, type ServerJobState } from '../../../lib/service-interfaces/server-job.ts';
import { ANSWER_MS } from './patient-fetch.ts';
import { pollingFetch } from './polling-fetch.ts';

/** Fails with the service's first answer when that is none, and when the work takes longer than `maxMs`. */
export async function runServerJob(
  fetch: typeof globalThis.fetch,
  address: string,
  fields: Readonly<Record<string, string | Blob>>,
  maxMs: number,
): Promise<string> {
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.append(name, value);
  const answer = await fetch(address, { method: 'POST', body });
  if (!answer.ok) throw new Error(`The service answered ${answer.status}`);
  const { path, result } = (await answer.json()) as ServerJob;
  if (result) return result;
  const isDone = async (response: Response) => {
    const { state } = (await response.json()) as ServerJobState;
    if (state === 'FAILURE') throw new Error('The service could not do the work');
    return state === 'SUCCESS';
  };
  const ask = () => fetch(path, { signal: AbortSignal.timeout(ANSWER_MS) });
  const state = await pollingFetch(ask, isDone, { pollInterval: JOB_POLL_INTERVAL_MS, maxMs });
  return ((await state.json()) as Required<ServerJobState>).result;
}

/** Both may be paths on the organisation's server. */
export const resultAddress = (result: string, query: Readonly<Record<string, string>>): string =>
  `${result}${result.includes('?') ? '&' : '?'}${new URLSearchParams(query)}`;
