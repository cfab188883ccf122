/** How soon the program and each further window show their page, beside the same browser with an empty one; and how long a page waits for the shell. */
import { spawn, type StdioOptions } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { Pipe } from '../runtime/pipe.ts';
import { startProgram, type Program } from '../tests/program/program.ts';
import { startDisplay } from '../tools/display.mjs';
import { findBrowser } from '../tools/machine.mjs';
import type { BenchRow } from './row.ts';

/**
 * Rounds that count; one more runs before them as a warm-up.
 */
const ROUNDS = 5;
/** For a program to end. */
const PATIENCE_MS = 20_000;
const EMPTY_PAGE = 'data:text/html,<p>.';
/**
 * Milliseconds since 1970 with fractions, so that times taken here can be subtracted from those
 * that `paintTime` takes in another process.
 */
const now = () => performance.timeOrigin + performance.now();
/**
 * Sorts the given array in place and takes the middle one, index 2 of 5.
 */
const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1]!;

/** When the page was first painted, in milliseconds since 1970. */
function paintTime(): Promise<number> {
  // `paintOf` sends this function to the browser as source text, so it may use only what a page
  // has itself and nothing from this module.
  return new Promise((painted) => {
    const look = () => {
      // The list is empty until the page has painted, so it is asked again every 5 ms. The entry
      // holds the time of the paint itself, so asking late does not distort the result.
      const [first] = performance.getEntriesByType('paint');
      if (first) painted(performance.timeOrigin + first.startTime);
      else setTimeout(look, 5);
    };
    look();
  });
}

export async function run(): Promise<BenchRow[]> {
  const display = await startDisplay(process.env);
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  const times = {
    start: [] as number[],
    window: [] as number[],
    call: [] as number[],
    emptyStart: [] as number[],
    emptyWindow: [] as number[],
  };
  try {
    // side by side, since the machine may be busy with other things; the first round fills the caches
    for (let round = 0, failures = 0; round <= ROUNDS; round++) {
      const empty = await openEmptyPages(join(folder, 'empty'));
      const ours = await openProgram(join(folder, 'ours')).catch((error) => {
        // The program may fail five times over all rounds; the sixth failure ends the benchmark.
        // Until then `ours` is undefined and the round is repeated.
        if (++failures > ROUNDS) throw error;
      });
      if (!ours) round--; // the splash was gone before it could be asked
      // Both sides are recorded together or not at all, so a repeated round also drops its figures
      // for the empty page. The test is `<= 0` because a failure in round 0 takes the counter to
      // -1.
      if (!ours || round <= 0) continue;
      times.emptyStart.push(empty.start);
      times.emptyWindow.push(empty.window);
      times.start.push(ours.start);
      times.window.push(ours.window);
      times.call.push(ours.call);
    }
  } finally {
    // Runs after an error as well. The browsers may still hold files in their profiles for a
    // moment, hence the retries in removing the folder.
    display.process?.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }
  const rival = (value: number[]) => ({ name: 'an empty page', value: middle(value) });
  return [
    { work: 'start to first painted page', ours: middle(times.start), rival: rival(times.emptyStart), limit: 1.5 },
    { work: 'new window', ours: middle(times.window), rival: rival(times.emptyWindow), limit: 1.5 },
    { work: 'command from page to shell and back', ours: middle(times.call), limit: 1 },
  ];
}

async function openProgram(userData: string): Promise<{ start: number; window: number; call: number }> {
  const program = await startProgram({ userData, env: { KELVO_HEADLESS: process.env.KELVO_HEADLESS ?? '0' } });
  try {
    const start = (await firstPaint(program, '/splash')) - program.startedAt;
    const landing = await program.page('/landing');
    // The loop and its clock run inside the page, so the cost of steering the page from here is
    // not in the figure. Index 100 of the 200 sorted spans is the median.
    const call = await landing.evaluate(async () => {
      const spans: number[] = [];
      for (let i = 0; i < 200; i++) {
        const begin = performance.now();
        await (globalThis as any).ShellBridge.invokeIpcCommand('getPath');
        spans.push(performance.now() - begin);
      }
      return spans.sort((a, b) => a - b)[100]!;
    });
    const asked = now();
    // `void` keeps `evaluate` from waiting for the command's answer. The new window's paint time
    // is read afterwards from its own page.
    await landing.evaluate(() => void (globalThis as any).ShellBridge.invokeIpcCommand('openNewFileWindow'));
    return { start, window: (await firstPaint(program, '/new-file')) - asked, call };
  } finally {
    // a killed program would not keep its compiled scripts for the next start
    const isOver = await Promise.race([program.quit(), pause(PATIENCE_MS, undefined, { ref: false })]);
    if (isOver === undefined) await program.kill();
  }
}

async function firstPaint(program: Program, path: string): Promise<number> {
  return (await program.page(path)).evaluate(paintTime);
}

async function openEmptyPages(profile: string): Promise<{ start: number; window: number }> {
  const isHeadless = process.env.KELVO_HEADLESS === '1';
  // Chromium refuses to start as root with its sandbox on. Windows has no `getuid`, so the
  // optional call gives undefined there and adds no flag.
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const flags = [`--user-data-dir=${profile}`, '--no-first-run', '--test-type', ...sandbox, `--app=${EMPTY_PAGE}`];
  const start = (more: string[], stdio: StdioOptions) =>
    spawn(findBrowser()!, [...flags, ...(isHeadless ? ['--headless=new'] : []), ...more], { stdio });
  const started = now();
  // With a debugging pipe the browser reads commands from descriptor 3 and writes answers to
  // descriptor 4, which is why two more pipes follow the three standard streams.
  const browser = start(['--remote-debugging-pipe=cbor'], ['ignore', 'ignore', 'ignore', 'pipe', 'pipe']);
  const cdp = new Pipe(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  const next = () =>
    new Promise<string>((found) => {
      // Other targets, such as workers, are attached too; the listener passes over them and
      // removes itself at the first page.
      const stop = cdp.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
        if (targetInfo.type === 'page') found((stop(), sessionId));
      });
    });
  // Listens before auto-attach is switched on, since the event for the page already open could
  // otherwise pass unheard. The second window is awaited in the same order.
  const first = next();
  await cdp.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
  const firstPainted = (await paintOf(cdp, await first)) - started;
  const asked = now();
  const second = next();
  // A headless browser is asked over the pipe. Otherwise a second process starts with the same
  // profile and hands its page over to the running browser, as a user's second start would.
  if (isHeadless) cdp.call('Target.createTarget', { url: EMPTY_PAGE, newWindow: true }, undefined, () => {});
  else start([], 'ignore');
  const window = (await paintOf(cdp, await second)) - asked;
  // The exit listener is in place before the browser is told to close. Waiting for the exit
  // matters because the next round starts on the same profile folder.
  const ended = new Promise((done) => browser.on('exit', done));
  cdp.call('Browser.close', {}, undefined, () => {});
  await ended;
  return { start: firstPainted, window };
}

async function paintOf(cdp: Pipe, session: string): Promise<number> {
  for (;;) {
    try {
      const expression = `(${paintTime})()`;
      // `awaitPromise` holds the answer back until the page has painted, and `returnByValue`
      // delivers the bare number. If the document is replaced meanwhile, the call fails and the
      // loop asks the next document.
      return (await cdp.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true }, session)).result.value;
    } catch {
      // the window's first, blank document went away
    }
  }
}
