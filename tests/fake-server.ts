/** Answers the requests of a page test in place of the network, and records them. */
import { vi } from 'vitest';

type Answer = Response | object | ((request: Request) => Response | object | Promise<Response | object>);

/** By address; one that is missing fails as without network. Anything but a `Response` is sent as JSON. */
export function fakeServer(answers: Record<string, Answer>): Request[] {
  const requests: Request[] = [];
  vi.stubGlobal('fetch', async (input: RequestInfo | URL, options?: RequestInit) => {
    const request = new Request(input, options);
    requests.push(request.clone());
    const answer = answers[request.url];
    if (!answer) throw new TypeError('Failed to fetch');
    const value = typeof answer === 'function' ? await orAbort(request.signal, answer(request)) : answer;
    return value instanceof Response ? value.clone() : Response.json(value);
  });
  return requests;
}

function orAbort<T>(signal: AbortSignal, answer: T | Promise<T>): Promise<T> {
  return new Promise((done, fail) => {
    signal.addEventListener('abort', () => fail(signal.reason));
    Promise.resolve(answer).then(done, fail);
  });
}
