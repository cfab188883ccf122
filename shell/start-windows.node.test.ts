/*
 * Checks the two windows that come before the main program: the splash picture and the sign-in
 * window. Both managers work against a desktop in memory, where a test plays the page by sending
 * its events to the shell. Those events reach the managers through one hub that desktop and
 * managers share, so it has to be served before a window opens. Time is faked, which lets the
 * splash tests measure seconds without waiting for them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeDesktop } from '../runtime/testing/fake-desktop.ts';
import { AppConfig } from './app-config.ts';
import { AppMenuBuilder } from './app-menu-builder.ts';
import { PageEventHub } from './ipc/page-event-hub.ts';
import { LoginManager } from './login-manager.ts';
import { SplashManager } from './splash-manager.ts';

let desktop: FakeDesktop;
let events: PageEventHub;
beforeEach(() => {
  // The splash reads `performance.now()` and waits with `setTimeout`; both must be faked together,
  // or the measured time and the waiting would drift apart.
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance'] });
  desktop = new FakeDesktop();
  events = new PageEventHub();
  desktop.serve({ commands: {}, onEvent: events.emit, answer: async () => ({}) });
});
afterEach(() => void vi.useRealTimers());

/** Lets everything happen that waits for promises alone. */
const settle = () => vi.advanceTimersByTimeAsync(0);

// Done after 200 ms, the splash still waits 3000 - 200 = 2800 ms. Done after 5000 ms, the rest is
// -2000, so it ends at once.
test.each([
  [200, 3000],
  [5000, 5000],
])('a splash whose page is done after %i ms is on screen for %i ms', async (done, shown) => {
  const splash = new SplashManager(desktop, events);
  let end = 0;
  void splash.open().then(() => (end = performance.now()));
  await settle();
  const start = performance.now();
  desktop.windows[0]!.sendToShell('splash-page-ready');
  await vi.advanceTimersByTimeAsync(done);
  desktop.windows[0]!.sendToShell('splash-page-done');
  await vi.runAllTimersAsync();
  expect(Math.round(end - start)).toBe(shown);
  splash.close();
  expect(desktop.windows).toEqual([]);
});

test('a splash page that cannot go on tells the user, and the start fails', async () => {
  // The promise is kept without awaiting it, because `open` goes on only when the events below
  // arrive.
  const opened = new SplashManager(desktop, events).open();
  await settle();
  desktop.windows[0]!.sendToShell('splash-page-ready');
  await settle();
  desktop.windows[0]!.sendToShell('splash-page-done', 'Unable to contact the service.', 'Error: offline');
  const box = await desktop.nextDialog();
  expect(box.options).toMatchObject({ title: 'Startup error', message: 'Unable to contact the service.' });
  box.press('OK');
  await expect(opened).rejects.toThrow('Error: offline');
});

function login() {
  const appConfig = new AppConfig();
  const appMenuBuilder = new AppMenuBuilder({ version: '1', captureLogFile: () => {} });
  return { appConfig, manager: new LoginManager({ desktop, events, appConfig, appMenuBuilder }) };
}

test('who is signed in already sees no sign-in window', async () => {
  const { appConfig, manager } = login();
  appConfig.data = { current_user: 1 };
  await manager.ensureLogin();
  expect(desktop.windows).toEqual([]);
});

test('the sign-in window closes once a user is signed in, and only then', async () => {
  const { appConfig, manager } = login();
  const ensured = manager.ensureLogin();
  await settle();
  const [window] = desktop.windows;
  // The event alone is not enough: without a `current_user` in the configuration the window has to
  // stay.
  window!.sendToShell('login-complete');
  expect(window!.isOpen).toBe(true);
  appConfig.data = { current_user: 1 };
  window!.sendToShell('login-complete');
  await ensured;
  expect(desktop.windows).toEqual([]);
});

test('closing the sign-in window ends the start', async () => {
  const ensured = login().manager.ensureLogin();
  await settle();
  desktop.windows[0]!.close();
  await expect(ensured).rejects.toThrow('Login aborted');
});
