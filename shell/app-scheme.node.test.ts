/*
 * Hands requests straight to an `AppScheme` and compares status, content type and body, joined to
 * one line by `ask`. The folder and the scheme are made once and shared by all tests: an
 * application with a page and a script, and beside it a file that requests must not get at. The
 * last test adds a request handler to the shared scheme, where it stays for any test placed after
 * it.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import type { AppRequest } from '../runtime/page-services.ts';
import { AppScheme } from './app-scheme.ts';
import { resourcesFolder } from './program-info.ts';

const folder = mkdtempSync(join(tmpdir(), 'kelvo-'));
const application = join(folder, 'application');
mkdirSync(join(application, 'assets'), { recursive: true });
// Lies one level above the application, just where the addresses with `..%2F` in the table point.
writeFileSync(join(folder, 'secret.txt'), 'secret');
writeFileSync(join(application, 'index.html'), 'the application');
writeFileSync(join(application, 'assets', 'a.js'), 'a script');
const scheme = new AppScheme({ applicationFolder: application, resourcesFolder, designFolder: folder });

async function ask(url: string): Promise<string> {
  const request: AppRequest = { url, method: 'GET', headers: {}, body: Buffer.alloc(0), window: undefined };
  const { status = 200, headers = {}, body } = await scheme.answer(request);
  // Cuts the charset off the type, and leaves out a missing type or an empty body. An expected
  // `404 Not found` therefore also says that the answer had no content type.
  return [status, headers['Content-Type']?.split(';')[0], Buffer.from(body ?? '').toString()].filter(Boolean).join(' ');
}

// The slashes after `..` are encoded because URL parsing would resolve a plain `../` before the
// scheme saw it. `%zz` is no valid escape and cannot be decoded. The script is expected both with
// and without `webapp` in its path.
test.each([
  ['app://renderer/webapp/landing?x=1', '200 text/html the application'],
  ['app://renderer/webapp/assets/a.js', '200 text/javascript a script'],
  ['app://renderer/assets/a.js', '200 text/javascript a script'],
  ['app://renderer/empty', '200 text/html <html></html>'],
  ['app://renderer/', '400 text/html bad'],
  ['app://renderer/..%2Fsecret.txt', '400 text/html bad'],
  ['app://renderer/webapp/assets/..%2F..%2Fsecret.txt', '400 text/html bad'],
  ['app://renderer/%zz', '400 text/html bad'],
  ['app://renderer/missing.png', '404 text/html Not found'],
  ['app://mediafile/?path=/x.kv', '400 text/html Missing hash'],
  ['app://mediafile/?hash=1', '400 text/html Missing path'],
  ['app://mediafile/?path=/no/such.kv&hash=1', '404 Not found'],
  ['app://elsewhere/', '400 Host not found'],
])('%s', async (url, answer) => {
  // the application's page carries the deployment's settings
  expect((await ask(url)).replace(/<meta[^>]*>/, '').trim()).toBe(answer);
});

test('a picture comes out of a saved document with its own type', async () => {
  // Media lie in a folder named by their hash: `index.json` tells the type, `original` holds the
  // bytes.
  const document = new ZipArchive().file('media/abc/index.json', '{"contentType":"image/png"}').file('media/abc/original', 'picture');
  // The umlaut and the space have to survive the encoding in the query.
  const path = join(folder, 'ä b.kv');
  writeFileSync(path, await document.generateAsync());
  expect(await ask(`app://mediafile/?${new URLSearchParams({ path, hash: 'abc' })}`)).toBe('200 image/png picture');
  expect(await ask(`app://mediafile/?${new URLSearchParams({ path, hash: 'other' })}`)).toBe('404 Not found');
});

test('the widget page names its service, and other hosts are offered to whoever asked', async () => {
  expect(await ask('app://nimbrel/widget.html')).not.toContain('{{BASE_URL}}');
  // A handler that returns `undefined` declines the request, so the unknown host still gets its
  // 400.
  scheme.onRequest(({ url }) => (url.includes('navigator') ? Promise.resolve({ body: 'navigator' }) : undefined));
  expect([await ask('app://rejection-navigator/'), await ask('app://elsewhere/')]).toEqual(['200 navigator', '400 Host not found']);
});
