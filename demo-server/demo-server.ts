/** One local server that plays the organisation's server and every outside service. It is reached from this machine only. */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { arrayBuffer } from 'node:stream/consumers';
import { toResponse, type Answer, type DemoRequest } from './answer.ts';
import { crashReports } from './services/crash-reports.ts';
import { dataStore } from './services/data-store.ts';
import { documentWidget } from './services/document-widget.ts';
import { europeanRegister } from './services/european-register.ts';
import { foundationIp } from './services/foundation-ip.ts';
import { modelGateway } from './services/model-gateway.ts';
import { organisationServer } from './services/organisation-server.ts';
import { patentOffice } from './services/patent-office.ts';
import { predictions } from './services/predictions.ts';
import { publications } from './services/publications.ts';
import { textRecognition } from './services/text-recognition.ts';
import { updateService } from './services/update-service.ts';
import { settingsFor, type DemoSettings } from './settings.ts';

export interface DemoServerOptions {
  /** A free one when absent. */
  readonly port?: number;
  /** Everybody counts as the demo user without signing in. */
  readonly signedIn?: boolean;
}

export interface DemoServer {
  /** Without a slash at its end; the configuration key `backendUrl`. */
  readonly address: string;
  /** What a deployment's file holds, with every service at this server. */
  readonly settings: DemoSettings;
  /** In the order of arrival. Tests may empty it. */
  readonly requests: DemoRequest[];
  /** Replaces an answer: `answer('GET /app_config.json', { app: {} })`. The newest that fits is taken. */
  answer(route: string, answer: Answer): void;
  close(): Promise<void>;
}

export async function startDemoServer({ port = 0, signedIn = false }: DemoServerOptions = {}): Promise<DemoServer> {
  const requests: DemoRequest[] = [];
  const table: [method: string, path: URLPattern, answer: Answer][] = [];
  const answer = (route: string, value: Answer) => {
    const [method, pathname] = route.split(' ') as [string, string];
    table.unshift([method, new URLPattern({ pathname }), value]);
  };
  const server = createServer((message, response) => {
    respond(message, response).catch((error) => {
      if (response.headersSent) return void response.destroy(); // the answer breaks off, or the caller gave up
      console.error(error);
      response.writeHead(500).end(String(error));
    });
  });

  async function respond(message: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(message.url!, `http://${message.headers.host}`);
    response.setHeader('Access-Control-Allow-Origin', '*');
    response.setHeader('Access-Control-Expose-Headers', '*');
    if (message.method === 'OPTIONS') {
      response.setHeader('Access-Control-Allow-Methods', '*');
      response.setHeader('Access-Control-Allow-Headers', message.headers['access-control-request-headers'] ?? '*');
      response.writeHead(204).end();
      return;
    }
    const found = table
      .filter(([method]) => method === message.method)
      .map(([, path, value]) => [path.exec({ pathname: url.pathname }), value] as const)
      .find(([match]) => match);
    const request: DemoRequest = {
      route: `${message.method} ${url.pathname}`,
      url,
      headers: new Headers(message.headers as Record<string, string>),
      body: new Uint8Array(await arrayBuffer(message)),
      params: found?.[0]?.pathname.groups ?? {},
    };
    requests.push(request);
    const { status, headers, body } = found ? await toResponse(found[1], request) : new Response('Not here', { status: 404 });
    response.writeHead(status, Object.fromEntries(headers));
    for await (const part of body ?? []) {
      if (response.destroyed) return;
      response.write(part);
    }
    response.end();
  }

  await new Promise<void>((listening, fail) => server.once('error', fail).listen(port, '127.0.0.1', listening));
  // a name, so that the organisations can stand in front of it
  const address = `http://localhost:${(server.address() as AddressInfo).port}`;
  const settings = settingsFor(address);
  const services = [
    crashReports,
    dataStore,
    documentWidget,
    europeanRegister,
    foundationIp,
    modelGateway,
    patentOffice,
    predictions,
    publications,
    textRecognition,
    updateService,
    organisationServer({ settings, signedIn }),
  ];
  for (const service of services) for (const [route, value] of Object.entries(service.answers)) answer(route, value);

  return {
    address,
    settings,
    requests,
    answer,
    close: () =>
      new Promise((closed) => {
        server.close(() => closed());
        server.closeAllConnections();
      }),
  };
}
