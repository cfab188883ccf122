/**
 * What pages may do with the world outside: no windows of their own, no way to another site,
 * and answers of a few services get the headers without which the browser would hide them from our pages.
 */
import type { NetworkRules, OutsideResponse } from '../runtime/page-services.ts';
import { getConfig } from './configuration.ts';
import { deployment } from './deployment.ts';
import { createLogger } from './logger.ts';
import { getWebappLoadOrigin } from './webapp-location.ts';

const log = createLogger('static-setup');

interface ReadableService {
  readonly protocol: 'https:' | 'http:';
  /** With its port, when that is not the usual one. Hosts below it count too. */
  readonly domain: string;
  readonly headers: Readonly<Record<string, string>>;
  /** The browser asks first and must hear yes, whatever the service says. No later entry counts. */
  readonly allowsAll?: boolean;
}
const anyHeader = { 'Access-Control-Allow-Headers': '*' };
const readable = { ...anyHeader, 'Access-Control-Allow-Origin': getWebappLoadOrigin() };

export function networkRules(): NetworkRules {
  const services = readableServices().filter(({ domain }) => domain);
  const isLogged = getConfig('logHttpResponses');
  return {
    responses: isLogged
      ? ['http://*', 'https://*']
      : services.flatMap(({ protocol, domain }) => [`${protocol}//${domain}/*`, `${protocol}//*.${domain}/*`]),
    changeResponse(response) {
      if (isLogged) logResponse('raw HTTP headers', response);
      const changed = change(response, services);
      if (isLogged) logResponse('processed HTTP headers', changed);
      return changed;
    },
    mayNavigate: isWidgetPage,
    mayOpenWindow: (referrer, address) => isWidgetPage(referrer) && isWidgetPage(address),
  };
}

function readableServices(): ReadableService[] {
  const { backend, foundationIp, readableDomains } = deployment();
  const backendUrl = getConfig('backendUrl');
  const own = backendUrl && URL.canParse(backendUrl) ? new URL(backendUrl) : undefined;
  const protocol = 'https:';
  return [
    {
      protocol,
      domain: readableDomains.aiGateway,
      headers: { ...readable, 'Access-Control-Allow-Methods': 'POST, GET, PUT, DELETE' },
      allowsAll: true,
    },
    { protocol: 'http:', domain: 'localhost:8000', headers: readable },
    { protocol: own?.protocol === 'http:' ? 'http:' : protocol, domain: own?.host ?? '', headers: readable },
    { protocol: `${backend.protocol}:`, domain: backend.domain, headers: readable },
    { protocol, domain: readableDomains.patentImages, headers: readable },
    ...[foundationIp.production.host, foundationIp.staging.host].map((domain): ReadableService => {
      return { protocol, domain, headers: { ...readable, 'Access-Control-Allow-Methods': 'OPTIONS, GET' }, allowsAll: true };
    }),
    { protocol, domain: readableDomains.patentDelivery, headers: anyHeader },
  ];
}

function change(response: OutsideResponse, services: readonly ReadableService[]): OutsideResponse {
  const { protocol, host } = new URL(response.url);
  let headers = response.headers;
  for (const service of services) {
    if (protocol !== service.protocol || !isWithin(host, service.domain)) continue;
    const names = Object.keys(service.headers).map((name) => name.toLowerCase());
    headers = [
      ...headers.filter(({ name }) => !names.includes(name.toLowerCase())),
      ...Object.entries(service.headers).map(([name, value]) => ({ name, value })),
    ];
    if (!service.allowsAll) continue;
    return { ...response, headers, ...(response.method === 'OPTIONS' && { status: 200, statusText: 'OK' }) };
  }
  return { ...response, headers };
}

/** "evil-example.com" is not within "example.com". */
function isWithin(host: string, domain: string): boolean {
  return domain !== '' && (host === domain || host.endsWith(`.${domain}`));
}

function isWidgetPage(address: string): boolean {
  return URL.canParse(address) && isWithin(new URL(address).hostname, deployment().documentWidget.domain);
}

/** Queries and cookies may hold tokens. */
function logResponse(title: string, { url, method, status, statusText, headers }: OutsideResponse): void {
  const values = Map.groupBy(headers, ({ name }) => name);
  const shown = [...values].map(([name, all]) => {
    return `${name}: ${/cookie|auth|token/i.test(name) ? '(hidden)' : all.map(({ value }) => value).join(', ')}`;
  });
  log.info(title, url.replace(/\?.*/s, '?…'), method, `${status} ${statusText}`, shown.join('; '));
}
