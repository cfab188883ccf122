/** Every request that the shell answers, changes or refuses. The browser holds them until then, so no server and no port is needed. */
import type { Protocol } from 'devtools-protocol';
import type { Frames } from './frames.ts';
import { DOMAIN, originOf, toAppAddress, toPageAddresses } from './origins.ts';
import type { AppResponse, NetworkRules } from './page-services.ts';
import type { Pipe } from './pipe.ts';

const WINDOW = `${originOf('window')}/`;
const ONLY_IN_OUR_FRAMES = { name: 'Content-Security-Policy', value: `frame-ancestors ${originOf('*')}` };

type Paused = Protocol.Fetch.RequestPausedEvent;
export interface HeldRequest {
  /** app://HOST/PATH?QUERY */
  readonly url: string;
  readonly method: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Buffer;
  readonly frame: string;
  /** Not a script, a picture or the like. */
  readonly isDocument: boolean;
}
interface Options {
  readonly answer: (request: HeldRequest) => Promise<AppResponse>;
  /** A frame's navigation that the shell itself began. */
  readonly isExpected: (frame: string, address: string) => boolean;
  readonly rules: NetworkRules | undefined;
}

export function answerRequests(cdp: Pipe, frames: Frames, { answer, isExpected, rules }: Options): void {
  const refuse = (requestId: string) => cdp.call('Fetch.failRequest', { requestId, errorReason: 'Aborted' }, undefined, () => {});

  const showNothing = (requestId: string) => {
    const responseHeaders = [{ name: 'Content-Type', value: 'text/html' }];
    const body = Buffer.from('<html></html>');
    cdp.call('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders, body }, undefined, () => {});
  };

  /**
   * The browser names the origin of every page of another site, also when it wants a picture that it could draw but not read.
   * Frames without an origin are the application's own, and get its scripts.
   */
  const isForeign = (origin: string | undefined, url: string) =>
    !!origin && !toAppAddress(origin) && !(origin === 'null' && url.startsWith('app://renderer/'));

  const fulfil = async (url: string, { request, requestId, frameId, resourceType }: Paused) => {
    const parts = (request.postDataEntries ?? []).map((entry) => entry.bytes as unknown as Buffer);
    const { method, headers } = request;
    if (isForeign(headers.Origin, url)) return refuse(requestId);
    const response = await answer({
      url,
      method,
      headers,
      body: Buffer.concat(parts),
      frame: frameId,
      isDocument: resourceType === 'Document',
    }).catch((error: unknown): AppResponse => ({ status: 500, body: String(error) }));
    const responseHeaders = Object.entries(response.headers ?? {}).map(([name, value]) => ({ name, value: toPageAddresses(value) }));
    responseHeaders.push(ONLY_IN_OUR_FRAMES);
    const body = typeof response.body === 'object' ? response.body : Buffer.from(response.body ?? '');
    cdp.call('Fetch.fulfillRequest', { requestId, responseCode: response.status ?? 200, responseHeaders, body }, undefined, () => {});
  };

  /** A first document is let in: the policy of the page around it has allowed it. The window's own page can only be loaded again. */
  const mayNavigate = (frame: string, to: string) => {
    const shown = frames.address(frame);
    if (shown?.startsWith(WINDOW)) return shown === to;
    return !shown || shown.startsWith('about:blank') || shown === to || isExpected(frame, to) || !!rules?.mayNavigate(to);
  };

  const changeResponse = ({ request, requestId, responseStatusCode, responseStatusText, responseHeaders = [] }: Paused) => {
    const response = {
      url: request.url,
      method: request.method,
      status: responseStatusCode!,
      statusText: responseStatusText ?? '',
      headers: responseHeaders,
    };
    const { status, statusText, headers } = rules!.changeResponse(response);
    const changed = headers.map(({ name, value }) => ({ name, value: toPageAddresses(value) }));
    const phrase = statusText ? { responsePhrase: statusText } : {};
    cdp.call('Fetch.continueResponse', { requestId, responseCode: status, ...phrase, responseHeaders: changed }, undefined, () => {});
  };

  cdp.on('Fetch.requestPaused', (paused) => {
    const { request, requestId, resourceType, frameId, responseStatusCode, responseErrorReason } = paused;
    if (responseStatusCode !== undefined && !responseErrorReason) return changeResponse(paused);
    if (!responseErrorReason) {
      if (resourceType === 'Document' && !mayNavigate(frameId, request.url)) return refuse(requestId);
      // files are no pages; the address only names a store of values
      if (resourceType === 'Document' && request.url.startsWith('file:')) return showNothing(requestId);
      const url = toAppAddress(request.url);
      if (url) return void fulfil(url, paused);
    }
    cdp.call('Fetch.continueRequest', { requestId }, undefined, () => {});
  });
  const patterns = [
    { urlPattern: `https://*.${DOMAIN}/*` },
    { urlPattern: '*', resourceType: 'Document' },
    ...(rules?.responses ?? []).map((urlPattern) => ({ urlPattern, requestStage: 'Response' })),
  ];
  cdp.call('Fetch.enable', { patterns }, undefined, () => {}); // no session: the whole browser
}
