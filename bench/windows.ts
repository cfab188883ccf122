/** Several windows of one long patent: what a change in one of them costs the others. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expectText, longestSteps, median, MeasuredWindow } from './window.ts';
import { startProgram } from '../tests/program/program.ts';
import { longPatent, makePatent } from './patent.ts';
import type { BenchRow } from './row.ts';

/**
 * Opens one patent in two document windows and later a tools window beside them, and measures what
 * an edit in one costs another. Three things are measured in turn in the same program: a claim
 * typed in the second window and taken over by the first, a term renamed in the tools window, and
 * the memory that adding and deleting claims leaves behind. Each part ends by waiting until the
 * first window rests, so that the next one starts from quiet.
 */
const WINDOWS = '/application/authoring/invention';

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  const path = join(folder, 'patent.kv');
  try {
    writeFileSync(path, await makePatent({ ...longPatent, tags: 500 }));
    await using program = await startProgram({ args: [path] });
    const text = await program.page(`${WINDOWS}/document`);
    await program.menu(text, 'File', 'New Window');
    const other = await program.page(`${WINDOWS}/document`, 1);
    const [window, second] = [await MeasuredWindow.of(text), await MeasuredWindow.of(other)];
    // Without `exact`, "Claim 1" would also match "Claim 10".
    const claim = (page: typeof text, number: number) => page.getByRole('textbox', { name: `Claim ${number}`, exact: true });
    const enter = async (page: typeof text, number: number) => {
      await claim(page, number).click();
      // Waits for the focus, selects the text of the claim, and the arrow key then drops the
      // selection with the caret at its end, so that typing appends.
      await claim(page, number).and(page.locator(':focus')).press('Control+a');
      await page.page().keyboard.press('ArrowRight');
    };

    const takenOver: number[] = [];
    // One claim, six times: the first round is left out of the median below, which leaves five.
    for (const number of [3, 3, 3, 3, 3, 3]) {
      await enter(other, number);
      // Both windows must be quiet, or the end of the round before would be counted in this one.
      await second.rest();
      await window.rest();
      // " now 0", " now 1" and so on: text of an earlier round cannot pass for this one's.
      const words = ` now ${takenOver.length}`;
      takenOver.push(
        await window.busy(async () => {
          await other.page().keyboard.type(words);
          await expectText(claim(text, number), words);
          // Inside the measured action, so that work which follows after the text is shown counts
          // too.
          await window.rest();
        }),
      );
    }

    await program.menu(text, 'Tools', 'Terms Manager...');
    const tools = await program.page(`${WINDOWS}/tools/terms`);
    const toolsWindow = await MeasuredWindow.of(tools);
    await toolsWindow.rest();
    await tools.getByText('valve', { exact: true }).first().click();
    // Both windows are watched, and the row below reports the worse of the two.
    const steps = await longestSteps([text, tools], async () => {
      await tools.getByRole('button', { name: 'Edit term' }).click();
      await tools.getByRole('dialog').getByRole('textbox').first().fill('gate');
      await tools.getByRole('button', { name: 'Save' }).click();
      await expectText(text.locator('.zq-page'), 'against a gate');
      await window.rest();
    });

    await enter(text, 1);
    const addAndDelete = async (times: number) => {
      for (let time = 0; time < times; time++) {
        await text.page().keyboard.press('Enter');
        // Each key waits until the focus has followed the one before; otherwise Backspace could
        // land in the wrong claim.
        await claim(text, 2).and(text.locator(':focus')).waitFor();
        await text.page().keyboard.press('Backspace');
        await claim(text, 1).and(text.locator(':focus')).waitFor();
      }
      await window.rest();
      return window.memory();
    };
    // Ten rounds first, so that what is allocated once and kept belongs to the baseline. The row
    // below subtracts it from the memory after 100 more rounds.
    const before = await addAndDelete(10);
    return [
      { work: "another window's change of a claim taken over, busy", ours: median(takenOver.slice(1)), limit: 80 },
      { work: 'a term with 500 uses renamed, the longest step of a window', ours: Math.max(...steps), limit: 300 },
      { work: 'a claim added and deleted 100 times', ours: (await addAndDelete(100)) - before, limit: 5, unit: 'MB' },
    ];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
