/** The tools window with 1,000 terms and 1,000 sequences: how soon it answers. */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Frame } from 'playwright-core';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import { startProgram } from '../tests/program/program.ts';
import type { BenchRow } from './row.ts';
import { longestSteps, median, MeasuredWindow, pause } from './window.ts';

/**
 * Builds a file of 1,000 terms, starts the program with it and takes the tools window through its
 * pages in turn: search, terms, then sequences. Opening the terms is measured by the window's own
 * busy time, a key or click by the delay until its frame, and the import by its longest blocking
 * step. A click is measured only after the window has come to rest, since work left over from the
 * step before would count as part of it. The sequences are imported last, because their rows use
 * the same selectors as those of the terms.
 */
const WINDOWS = '/application/authoring/invention';
const TEMPLATE = join(import.meta.dirname, '../bundle-assets/kv-templates/01 - Kelvo Default.kv');
const COUNT = 1000;

async function writeTerms(path: string): Promise<void> {
  const archive = await ZipArchive.open(readFileSync(TEMPLATE));
  // Numbers run from 1000 to 1999, so all have four digits and no term's text is contained in
  // another's.
  for (let i = 0; i < COUNT; i++) {
    const term = {
      html: `spring ${i + 1000}`,
      definition: '<p>a part</p>',
      plural: `springs ${i + 1000}`,
      isCustomPlural: false,
      flagKeys: [],
    };
    archive.file(`term/00000001-0000-4000-8000-${String(i).padStart(12, '0')}.json`, JSON.stringify(term));
  }
  writeFileSync(path, await archive.generateAsync());
}

/** Milliseconds from an input to the frame that shows its effect, in steps of 8. */
async function answer(page: Frame, act: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    // The 0 is the answer when no event lasts long enough to be reported; without it `Math.max()`
    // of nothing would be -Infinity. Each call sets a fresh array: observers of earlier calls go
    // on, but push into their own.
    const all: number[] = ((globalThis as any).answers = [0]);
    new PerformanceObserver((list) => all.push(...list.getEntries().map(({ duration }) => duration))).observe({
      type: 'event',
      durationThreshold: 16,
    } as PerformanceObserverInit);
  });
  await act();
  // Entries reach the observer only after the frame is painted, so reading at once would miss
  // them.
  await pause(700);
  return page.evaluate(() => Math.max(...(globalThis as any).answers));
}

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  const path = join(folder, 'terms.kv');
  try {
    await writeTerms(path);
    await using program = await startProgram({ args: [path] });
    const document = await program.page(`${WINDOWS}/document`);
    await program.menu(document, 'Tools', 'Terms Manager...');
    const tools = await program.page(`${WINDOWS}/tools`);
    const window = await MeasuredWindow.of(tools);
    const { keyboard } = tools.page();
    const go = (name: string) => tools.locator('.zq-rail button', { hasText: name }).click();
    const row = (index: number) => tools.locator('.zq-list > .zq-item').nth(index);
    // The index counts rows from 0. Moving the pointer there may scroll the row into view and
    // restyle it, so that is done and over before the press is timed.
    const click = async (index: number) => {
      await row(index).hover(); // the pointer is there before anybody presses
      await window.rest();
      return answer(tools, async () => {
        await tools.page().mouse.down();
        await tools.page().mouse.up();
      });
    };

    // The last row stands for the whole list: `nth(999)` exists only once 1,000 rows do.
    await row(COUNT - 1).waitFor();
    await go('Search');
    await window.rest();
    // Starts from the search page, so that the click on "Terms" has a page to build.
    const opened = await window.busy(async () => {
      await go('Terms');
      await row(COUNT - 1).waitFor();
    });
    const clicks: number[] = [];
    for (const index of [10, 400, 990, 500, 700]) clicks.push(await click(index));
    const arrows: number[] = [];
    for (let i = 0; i < 5; i++) arrows.push(await answer(tools, () => keyboard.press('ArrowDown')));
    await tools.locator('.zq-search-field input').first().click();
    const letters: number[] = [];
    // Two letters are too few for a median, so the slower one is reported.
    for (const letter of '19') letters.push(await answer(tools, () => keyboard.type(letter)));

    await go('Sequences');
    await program.menu(tools, 'Sequences', 'Import Sequences...');
    // 20 residues times 15 make 300 for each sequence.
    const residues = 'MYRMQLLSCIALSLALVTNS'.repeat(15);
    const fasta = Array.from({ length: COUNT }, (_, i) => `>Protein ${i + 1}\n${residues}\n`).join('');
    // One page is watched, so the list of results has one entry.
    const [step] = await longestSteps([tools], async () => {
      await tools.locator('input[type=file]').setInputFiles({ name: 'all.faa', mimeType: 'text/plain', buffer: Buffer.from(fasta) });
      await tools.getByRole('button', { name: 'Import sequences' }).click();
      await row(COUNT - 1).waitFor();
    });
    const sequences: number[] = [];
    for (const index of [10, 400, 990, 500, 700]) sequences.push(await click(index));

    return [
      { work: 'the page of 1,000 terms', ours: opened, limit: 500 },
      { work: 'a click on a term', ours: median(clicks), limit: 50 },
      { work: 'an arrow key in their list', ours: median(arrows), limit: 50 },
      { work: 'a letter in their filter', ours: Math.max(...letters), limit: 100 },
      { work: 'the longest step of an import of 1,000 sequences', ours: step!, limit: 100 },
      { work: 'a click on a sequence', ours: median(sequences), limit: 50 },
    ];
  } finally {
    // `await using` disposes of the program when the try block ends, which is before this removes
    // the folder with its file.
    rmSync(folder, { recursive: true, force: true });
  }
}
