/** The document window with a long patent, beside the same window with an empty document or one of 20 claims. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startProgram, type Program } from '../tests/program/program.ts';
import { emptyPatent, longPatent, makePatent } from './patent.ts';
import type { BenchRow } from './row.ts';
import { enterClaim, keyTimes } from './typing.ts';
import { median, MeasuredWindow, pause } from './window.ts';

const DOCUMENT = '/application/authoring/invention/document';

/** For each new window: notes when its first text is painted. Asked from outside, it would answer when all is drawn. */
function noteReadable(): void {
  // When this script runs the page has no text yet, so every batch of DOM changes asks again until
  // the element exists. Then the observer stops, and `readable` is set once for each window.
  const observer = new MutationObserver(() => {
    if (!document.querySelector('.zq-page .ck-content')) return;
    observer.disconnect();
    // The clock of `performance.now()` starts with the page itself, so the number is already the
    // time since the window's start.
    requestAnimationFrame(() => ((globalThis as any).readable = performance.now()));
  });
  observer.observe(document, { subtree: true, childList: true });
}

/** From the window's start until its text can be read. */
async function open(program: Program, path: string, index: number): Promise<{ window: MeasuredWindow; readable: number }> {
  const landing = await program.page('/landing');
  await landing.evaluate((file) => (globalThis as any).ShellBridge.invokeIpcCommand('openApplicationFile', file), path);
  // `index` counts the document windows opened so far, so files have to be opened one after the
  // other for it to fit.
  const frame = await program.page(DOCUMENT, index);
  await frame.locator('.zq-page .ck-content').first().waitFor();
  const readable = await frame.evaluate(() => (globalThis as any).readable);
  await pause(4000); // for what follows in idle time
  return { window: await MeasuredWindow.of(frame), readable };
}

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  // Each name becomes a file of its own, so a repeated measurement opens a new document instead of
  // one that has a window already.
  const sizes = {
    first: emptyPatent,
    empty: emptyPatent,
    long: longPatent,
    'empty 2': emptyPatent,
    'long 2': longPatent,
    'empty 3': emptyPatent,
    'long 3': longPatent,
    short: { ...emptyPatent, claims: 20 },
  };
  const path = (name: string) => join(folder, `${name}.kv`);
  try {
    // All files are written before the program starts, so that making them takes no time from it
    // while it is measured.
    for (const [name, size] of Object.entries(sizes)) writeFileSync(path(name), await makePatent(size));
    // The program is closed when the `try` block is left, which is before `finally` removes the
    // folder with its documents.
    await using program = await startProgram();
    // An init script reaches only pages that load after it was added, so this comes before the
    // first document is opened.
    await (await program.page('/landing')).page().context().addInitScript(noteReadable);
    let count = 0;
    const openNext = (name: string) => open(program, path(name), count++);
    await openNext('first'); // reads the code from disk
    const [empty, short, patent] = [await openNext('empty'), await openNext('short'), await openNext('long')];
    // Memory is taken before any click or key, so neither window holds more than its opening left
    // there.
    const memory = { ours: await patent.window.memory(), rival: { name: 'of an empty document', value: await empty.window.memory() } };
    const clicks: number[] = [];
    for (const claim of [5, 125, 250, 60]) clicks.push(await enterClaim(patent.window, claim));
    const [ours, shorter] = await keyTimes([
      [patent.window, 125],
      [short.window, 10],
    ]);

    const readable = { empty: [empty.readable], long: [patent.readable] };
    // Empty and long take turns, and with the two windows above each median rests on three
    // openings. The window `first` is not among them.
    for (const again of [2, 3])
      for (const size of ['empty', 'long'] as const) readable[size].push((await openNext(`${size} ${again}`)).readable);
    // The floor keeps a very quick empty window from making the limit too strict: at 400 ms the
    // rival counts as 667, and 1.5 times that allows about a second. At 800 ms it counts as it is
    // and allows 1.2 s.
    const rival = { name: 'an empty document, or 0.67 s', value: Math.max(median(readable.empty), 667) };
    return [
      { work: 'a patent can be read', ours: median(readable.long), rival, limit: 1.5 },
      { work: 'a click until the text takes keys', ours: Math.max(...clicks), limit: 100 },
      { work: 'a key in a patent', ours: ours!, rival: { name: 'with 20 claims', value: shorter! }, limit: 1.3 },
      { work: 'memory of its window', unit: 'MB', ...memory, limit: 2 },
    ];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
