/** Requests to services that may say nothing at all: without a limit the user would wait for ever. */

/** For a question that is answered at once or not at all. */
export const ANSWER_MS = 30_000;
/** For a file, or a page that a service makes while the user waits. */
export const FILE_MS = 90_000;
/** Uploads, and work that the service does before it answers. */
const WORK_MS = 300_000;

/** With a limit, unless the request brings one of its own. */
export const patientFetch =
  (fetch: typeof globalThis.fetch, ms = WORK_MS): typeof globalThis.fetch =>
  (input, options) =>
    fetch(input, { ...options, signal: options?.signal ?? AbortSignal.timeout(ms) });
