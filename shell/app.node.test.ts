/*
 * Drives the start of the shell from the splash to its last window on a test desktop. Each test
 * begins `start` without awaiting it, plays the splash page's part through `passSplash` and only
 * then awaits the result, because `start` waits for the splash before anything else. The
 * differences lie in what is prepared beforehand: arguments, stored settings, or a splash without
 * a user.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import { testApp, type TestApp } from './testing/test-app.ts';

/** What the splash page does. */
async function passSplash({ window }: TestApp, user?: number): Promise<void> {
  const splash = await window('/webapp/splash');
  // Without `user` the configuration names nobody, which is what brings up the login window.
  await splash.call('setAppConfig', user ? { current_user: user } : {}, 'https://demo.example');
  splash.sendToShell('splash-page-ready');
  splash.sendToShell('splash-page-done');
}
const pages = ({ desktop }: TestApp) => desktop.windows.map(({ page }) => page.replace(/\?.*/, ''));

test('a start without documents opens the landing page; each user is set up once', async () => {
  using own = await testApp();
  own.desktop.locale = 'de-DE'; // for which there is no dictionary
  const started = own.app.start();
  await passSplash(own, 7);
  await started;
  expect(pages(own)).toEqual(['/webapp/landing']);
  expect([own.app.appSettings.get('hasResetEnabledSpellcheckerLanguages'), own.desktop.spelling.languages]).toEqual([true, ['en-US']]);
  own.desktop.windows[0]!.close();
  await expect.poll(() => own.ends).toEqual([{ isRestart: false }]);
});

test('a start with a document opens that alone', async () => {
  using files = await testApp();
  // The document has to exist before the app under test is created, so another test app lends its
  // folder.
  const path = join(files.folder, 'a.kv');
  writeFileSync(path, await new ZipArchive().file('casedata.json', '{}').generateAsync());
  using own = await testApp([path]);
  const started = own.app.start();
  await passSplash(own, 7);
  await started;
  expect(pages(own)).toEqual(['/webapp/application/authoring/invention/document']);
  expect(own.desktop.windows[0]!.title).toBe('a.kv');
});

test('a recovered document is not hidden by the start window', async () => {
  using own = await testApp();
  const tempPath = join(own.folder, 'tmp/a.kv');
  mkdirSync(tempPath, { recursive: true });
  own.app.appSettings.set('openFileViews', [{ tempPath, isDirty: true, type: 'drafting' }]);
  const started = own.app.start();
  await passSplash(own, 7);
  await started;
  // Two windows are open, the recovered one and the landing page; `start` focuses the recovered
  // one last.
  expect([pages(own).length, own.desktop.focusedWindow]).toEqual([2, own.desktop.window('/webapp/application')]);
});

test('who does not sign in ends the start', async () => {
  using own = await testApp();
  const started = own.app.start();
  await passSplash(own);
  (await own.window('/webapp/login')).close();
  await expect(started).rejects.toThrow('Login aborted, quitting');
});

test('a start-up check ends after the splash', async () => {
  using own = await testApp([], { isStartupTest: true });
  const started = own.app.start();
  await passSplash(own);
  await started;
  // Neither a login nor a landing window was opened, since `start` returns right after closing the
  // splash.
  expect(own.desktop.windows).toEqual([]);
});
