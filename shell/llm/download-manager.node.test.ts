import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { DownloadManager } from './download-manager.ts';

const folder = mkdtempSync(join(tmpdir(), 'downloads-'));
const model = Buffer.from(Array.from({ length: 5000 }, (_, index) => index % 251));
let server: Server;
let remoteUrl: string;
let requests: string[];
let lastModified: string;
/** Answers a GET; `start` is where the asked range begins. */
let answer: (response: ServerResponse, start: number) => void;
let count = 0;
const target = () => join(folder, `${++count}`, 'model.gguf');

beforeAll(async () => {
  server = createServer((request, response) => {
    const start = Number(/bytes=(\d+)-/.exec(request.headers.range ?? '')?.[1] ?? 0);
    requests.push(`${request.method} ${start}`);
    if (request.method === 'HEAD') response.writeHead(200, { 'Content-Length': model.length, 'Last-Modified': lastModified }).end();
    else answer(response, start);
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  remoteUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/model.gguf`;
});
beforeEach(() => {
  requests = [];
  lastModified = 'Thu, 01 Jan 2026 00:00:00 GMT';
  answer = (response, start) => {
    const range = start ? { 'Content-Range': `bytes ${start}-4999/5000` } : {};
    response.writeHead(start ? 206 : 200, range).end(model.subarray(start));
  };
});
afterAll(() => {
  server.closeAllConnections();
  server.close();
  rmSync(folder, { recursive: true });
});
/** Sends the first 1000 bytes and then nothing more. */
const hang = (response: ServerResponse) => void response.writeHead(200).write(model.subarray(0, 1000));
const received = (manager: DownloadManager) =>
  new Promise<number>((arrived) => manager.once('download-progress', ({ receivedBytes }) => arrived(receivedBytes)));

async function breakOff() {
  const localPath = target();
  const manager = new DownloadManager();
  answer = hang;
  void manager.ensureLocalFile({ localPath, remoteUrl });
  await received(manager);
  manager.reset();
  return { localPath, manager };
}

test('a broken-off download goes on where it stopped; a complete file is never asked for again', async () => {
  const manager = new DownloadManager();
  const localPath = target();
  answer = hang;
  const first = manager.ensureLocalFile({ localPath, remoteUrl });
  await received(manager);
  manager.reset();
  expect([await first, existsSync(localPath), readFileSync(`${localPath}.part`).length]).toEqual(['', false, 1000]);

  answer = (response, start) => {
    response.writeHead(206, { 'Content-Range': `bytes ${start}-4999/5000` }).end(model.subarray(start));
  };
  const progress = received(manager);
  const both = [manager.ensureLocalFile({ localPath, remoteUrl }), manager.ensureLocalFile({ localPath, remoteUrl })];
  expect(await Promise.all(both)).toEqual([localPath, localPath]);
  expect([(await progress) > 1000, readFileSync(localPath).equals(model)]).toEqual([true, true]);
  await manager.ensureLocalFile({ localPath, remoteUrl });
  expect(requests).toEqual(['HEAD 0', 'GET 0', 'HEAD 0', 'GET 1000']);
});

test('a server that sends the whole file again does not spoil what is there', async () => {
  const { localPath, manager } = await breakOff();
  answer = (response) => void response.writeHead(200).end(model);
  await manager.ensureLocalFile({ localPath, remoteUrl });
  expect(readFileSync(localPath).equals(model)).toBe(true);
});

test('what was received of an earlier version is not gone on with', async () => {
  const { localPath, manager } = await breakOff();
  lastModified = new Date(Date.now() + 60_000).toUTCString();
  answer = (response) => void response.writeHead(200).end(model);
  await manager.ensureLocalFile({ localPath, remoteUrl });
  expect([requests.at(-1), readFileSync(localPath).equals(model)]).toEqual(['GET 0', true]);
});

test('another file on the same manager takes the place of the first', async () => {
  const manager = new DownloadManager();
  answer = hang;
  const first = manager.ensureLocalFile({ localPath: target(), remoteUrl });
  await received(manager);
  answer = (response) => void response.writeHead(200).end(model);
  const localPath = target();
  expect([await manager.ensureLocalFile({ localPath, remoteUrl }), await first]).toEqual([localPath, '']);
});

test.each<[string, (response: ServerResponse) => void, string]>([
  ['an error', (response) => void response.writeHead(403).end(), 'request failed with 403'],
  [
    "a firewall's page",
    (response) => void response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end('<p>Blocked'),
    'Downloaded content appears to be an error page: text/html, <p>Blocked',
  ],
  [
    'less than it announced',
    (response) => response.writeHead(200).write(model.subarray(0, 1000), () => response.destroy()),
    'The connection broke off.',
  ],
  ['too much', (response) => void response.writeHead(200).end(Buffer.concat([model, model])), 'partFileSize > remoteFileSize'],
])('the server answers with %s', async (_, given, message) => {
  answer = given;
  const localPath = target();
  await expect(new DownloadManager().ensureLocalFile({ localPath, remoteUrl })).rejects.toThrow(message);
  expect(existsSync(localPath)).toBe(false);
});

test('an unreachable server is named in words that help', async () => {
  const closed = createServer();
  await new Promise<void>((ready) => closed.listen(0, '127.0.0.1', ready));
  const { port } = closed.address() as AddressInfo;
  await new Promise((done) => closed.close(done));
  const request = { localPath: target(), remoteUrl: `http://127.0.0.1:${port}/model.gguf` };
  await expect(new DownloadManager().ensureLocalFile(request)).rejects.toThrow('Connection refused.');
});
