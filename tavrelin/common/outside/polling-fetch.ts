/** Repeats a request until its answer is accepted. */
export interface PollingOptions {
  /** Milliseconds between an answer and the next request. */
  readonly pollInterval?: number;
  /** No request starts later than this after the first. */
  readonly maxMs?: number;
}

/** The test gets a copy of the answer, so that the caller can still read the accepted one. */
export async function pollingFetch(
  request: () => Promise<Response>,
  isComplete: (response: Response) => boolean | Promise<boolean>,
  { pollInterval = 1000, maxMs = Infinity }: PollingOptions = {},
): Promise<Response> {
  const start = performance.now();
  do {
    const response = await request();
    if (await isComplete(response.clone())) return response;
    await new Promise((next) => setTimeout(next, pollInterval));
  } while (performance.now() - start <= maxMs);
  throw new Error('polling fetch time-out');
}
