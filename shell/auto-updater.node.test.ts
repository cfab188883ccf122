/*
 * Runs the real updater against a local HTTP server and an installer that only records its calls.
 * `beforeEach` lays out the answers of a successful macOS update, and each test changes the
 * answer, the options or the installer method it is about. `run` builds an updater and returns it
 * together with the lists that the receiver and the installer fill. The tests compare these lists,
 * so the order of statuses and installer calls is checked as well.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { AppConfigData } from '../lib/service-interfaces/app-config.ts';
import type { AutoUpdater } from './auto-updater.ts';

const folder = mkdtempSync(join(tmpdir(), 'updates-'));
/**
 * The public half goes into the deployment file and the private half signs the package, so the
 * real signature check runs.
 */
const keys = generateKeyPairSync('ed25519');
const newProgram = Buffer.alloc(300_000, 'new program ');
/**
 * Ed25519 does its own hashing, so the algorithm argument must be null.
 */
const signature = sign(null, newProgram, keys.privateKey).toString('base64');

/** By path; a missing one hangs. */
let answers: Record<string, { status?: number; body?: string | Buffer; headers?: Record<string, string> } | undefined>;
let requests: string[];
let server: Server;
let address: string;
/**
 * Imported anew in each run: the deployment settings are kept in a module variable after the first
 * read, and only a fresh module sees the stubbed environment.
 */
const modules = () => Promise.all([import('./auto-updater.ts'), import('./app-config.ts')]);

beforeAll(async () => {
  server = createServer((request, response) => {
    requests.push(request.url!);
    // The key is the path without its query, while `requests` keeps the full address, so that the
    // channel can be checked too.
    const answer = answers[request.url!.replace(/\?.*/, '')];
    // Promises 100 bytes, sends 10 and never ends, so the client stays in the middle of a
    // download.
    if (!answer) return response.writeHead(200, { 'Content-Length': 100 }).write('first part');
    response.writeHead(answer.status ?? 200, answer.headers).end(answer.body);
  });
  // Port 0 lets the system choose a free port, which is why `address` is known only afterwards.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const settings = { updatePublicKey: keys.publicKey.export({ type: 'spki', format: 'pem' }) };
  writeFileSync(join(folder, 'deployment.json'), JSON.stringify(settings));
});
beforeEach(() => {
  vi.stubEnv('KELVO_DEPLOYMENT', join(folder, 'deployment.json'));
  vi.stubEnv('KELVO_UPDATE_URL', address);
  // Has to come before the imports in `run`, or settings read under an earlier environment would
  // stay in use.
  vi.resetModules();
  requests = [];
  answers = {
    '/darwin/3.1.0-r.4': { body: JSON.stringify({ name: '3.2.0-r.1', url: `${address}/files/new.zip`, signature }) },
    '/files/new.zip': { body: newProgram, headers: { 'Content-Length': String(newProgram.length) } },
  };
});
afterAll(() => {
  vi.resetModules();
  // Unfinished responses would otherwise keep their connections, and with them the server, open.
  server.closeAllConnections();
  server.close();
  rmSync(folder, { recursive: true });
});

/**
 * The channel holds spaces and an ampersand to show that it is encoded: "beta & co" becomes
 * "beta+%26+co" in the query.
 */
const user: AppConfigData = {
  current_user: 1,
  sideload: [['organization', { id: 1, name: 'A', domain: 'a', custom_update_channel: 'beta & co' }]],
};

async function run({ version = '3.1.0-r.4', platform = 'darwin' as NodeJS.Platform, config = user as AppConfigData | undefined } = {}) {
  const [{ AutoUpdater }, { AppConfig }] = await modules();
  const appConfig = new AppConfig();
  appConfig.data = config;
  const installed: string[] = [];
  const installer = {
    prepare: async () => {},
    // Follows the feed as an installer would: the feed is a file whose `url` leads to the package
    // on disk. "taken" means that the bytes there equal those that were served.
    take: async (feed: string) => {
      const { url } = JSON.parse(readFileSync(fileURLToPath(feed), 'utf8'));
      installed.push(readFileSync(fileURLToPath(url)).equals(newProgram) ? 'taken' : 'damaged');
    },
    giveUp: () => void installed.push('given up'),
    quitAndInstall: async (name: string) => void installed.push(name),
  };
  const updater: AutoUpdater = new AutoUpdater({ appConfig, installer, version, platform });
  const statuses: string[] = [];
  const progress: number[][] = [];
  const receiver = {
    send: (channel: string, ...args: unknown[]) =>
      void (channel.endsWith('status') ? statuses.push(String(args[0])) : progress.push(args as number[])),
  };
  return { updater, installer, installed, statuses, progress, check: () => updater.checkForUpdates(receiver) };
}

test('a newer build is downloaded, checked and installed', async () => {
  const { check, statuses, progress, installed, updater } = await run();
  expect(await updater.getAvailableUpdateVersion()).toBe('3.2.0-r.1');
  await check();
  expect(statuses).toEqual(['checking', 'available', 'downloaded']);
  expect(installed).toEqual(['taken', '3.2.0-r.1']);
  expect(progress.at(-1)).toEqual([newProgram.length, newProgram.length]);
  // The first request came from `getAvailableUpdateVersion`, so it is cut off; what remains
  // belongs to the check itself.
  expect(requests.slice(1)).toEqual(['/darwin/3.1.0-r.4?channel=beta+%26+co', '/files/new.zip']);
});

/**
 * The given values are spread last and so replace single fields of an otherwise valid description.
 */
const description = (values: object) => ({ body: JSON.stringify({ name: '4', url: `${address}/files/new.zip`, signature, ...values }) });
// The answers are functions because `address` is still unset while the table is built. "available"
// in an expected list means that the description was accepted and the failure came later, before
// the installer was called.
test.each<[string, () => object, string[]]>([
  ['there is none', () => ({ status: 204 }), ['checking', 'notAvailable']],
  ['the service fails', () => ({ status: 500 }), ['checking', 'error']],
  ['the answer is no description', () => ({ body: '<html>' }), ['checking', 'error']],
  ['somebody else signed it', () => description({ signature: 'AAAA' }), ['checking', 'available', 'error']],
  ['it comes over an open line', () => description({ url: 'http://example.com/new.zip' }), ['checking', 'available', 'error']],
  ['its name leads elsewhere', () => description({ url: `${address}/files/..%5C..%5Cnew.zip` }), ['checking', 'available', 'error']],
])('nothing is installed when %s', async (_, answer, expected) => {
  answers['/darwin/3.1.0-r.4'] = answer();
  const { check, statuses, installed } = await run();
  await check();
  expect([statuses, installed]).toEqual([expected, []]);
});

test('the installer refuses the build', async () => {
  const { check, statuses, installer, installed } = await run();
  // Replacing the method after construction works because the updater looks it up on this same
  // object when it calls it.
  installer.take = () => Promise.reject(new Error('no space'));
  await check();
  // "error" appears once, and no version name is recorded, so `quitAndInstall` was not reached.
  expect([statuses, installed]).toEqual([['checking', 'available', 'error'], ['given up']]);
});

test('the user stops the download', async () => {
  answers['/files/new.zip'] = undefined;
  const { check, statuses, progress, updater } = await run();
  const ended = check();
  // Waits until the first 10 of the 100 bytes are reported, so that the abort hits a running
  // download and not the request for the description.
  await expect.poll(() => progress.length).toBeGreaterThan(0);
  updater.abort();
  await ended;
  expect(statuses).toEqual(['checking', 'available', 'aborted']);
});

test.each([
  ['nobody is signed in', { config: {} }],
  ['the build is no release', { version: '3.1.0' }],
  ['the system is Linux', { platform: 'linux' as const }],
])('nothing is asked when %s, unless updates are forced', async (_, options) => {
  const { check, statuses, updater } = await run(options);
  await check();
  // Neither method may reach the server, hence the empty list of requests.
  expect([await updater.getAvailableUpdateVersion(), statuses, requests]).toEqual([null, [], []]);
  // Both switches are set at once to show that forcing wins over disabling.
  vi.stubEnv('KELVO_FORCE_AUTO_UPDATE', '1');
  vi.stubEnv('KELVO_DISABLE_AUTO_UPDATE', '1');
  // One path for each row of the table, as version and platform are part of the address; 204
  // answers that there is no update.
  answers = Object.fromEntries(['/darwin/3.1.0-r.4', '/darwin/3.1.0', '/linux/3.1.0-r.4'].map((path) => [path, { status: 204 }]));
  await check();
  expect(statuses).toEqual(['checking', 'notAvailable']);
});

test('on Windows the installer gets the folder, with a list that names the checked package only', async () => {
  // Only the middle line fits: the first names another package, and the third gives a whole
  // address that merely ends in the right name.
  const releases = ['AB evil.nupkg 9', 'CD new.zip 300000', 'EF https://example.com/new.zip 3'];
  answers['/win32/3.1.0-r.4'] = answers['/darwin/3.1.0-r.4'];
  answers['/win32/3.1.0-r.4/RELEASES'] = { body: releases.join('\r\n') };
  const { check, installer, statuses } = await run({ platform: 'win32' });
  let feed = '';
  // Keeps the folder instead of reading a feed, since on Windows `take` gets a plain path and not
  // a file address.
  installer.take = async (given) => void (feed = given);
  await check();
  expect(statuses).toEqual(['checking', 'available', 'downloaded']);
  expect(readFileSync(join(feed, 'RELEASES'), 'utf8')).toBe(releases[1]);
  expect(existsSync(join(feed, 'new.zip'))).toBe(true);
});
