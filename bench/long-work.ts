/** Work over whole documents: how long it takes, and for how long the window answers nothing meanwhile. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { officeRow } from './office.ts';
import { openBenchPage } from './page.ts';
import { longPatent, makePatent } from './patent.ts';
import type { BenchRow } from './row.ts';
import { makeWordFile } from './word-file.ts';

/** Ten paragraphs a page; every tenth rejects claims. */
function makeOfficeAction(pages: number): Promise<Uint8Array> {
  // The remainder is 0 at 0, 10, 20 and so on, which gives the rejections. They name claims 1-20
  // and 11-20 in turns, as `index % 20` is 0 or 10 there.
  const text = (index: number) =>
    index % 10
      ? `Alder teaches a sleeve ${index} that is received in a housing (col. ${1 + (index % 30)}, lines 5-${10 + (index % 40)}; Fig. ${1 + (index % 9)}), which turns with its lever and meets the limitation as a whole.`
      : `Claims ${1 + (index % 20)}-20 are rejected under 35 U.S.C. 102(a)(1) as being anticipated by Alder et al. (US 2019/0123456 A1).`;
  // 300 pages make 3,000 paragraphs, 300 of them rejections. The text goes into the XML as it is,
  // so it must not contain `&` or `<`.
  return makeWordFile(Array.from({ length: 10 * pages }, (_, index) => `<w:p><w:r><w:t>${text(index)}</w:t></w:r></w:p>`));
}

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  const page = await openBenchPage('long-work.ts', { asApplication: true });
  try {
    // The patent stays in the page: the three functions called next get no bytes and work on what
    // was opened here.
    await page.once('open', await makePatent(longPatent));
    const [word, pdf, checks] = [await page.once('writeWord'), await page.once('writePdf'), await page.once('check')];
    const officeAction = await page.once('readOfficeAction', await makeOfficeAction(300));
    const path = join(folder, 'patent.docx');
    // The file just written by the page is also the one that LibreOffice converts below, so
    // `writeWord` has to give its bytes back.
    writeFileSync(path, word.result!);
    // The browser reports only tasks longer than 50 ms, and `longestStep` is 0 if there were none.
    // A limit of 50 therefore allows no reported task at all.
    const step = (work: string, { longestStep }: { longestStep: number }, limit: number): BenchRow => ({
      work: `${work}, the longest step`,
      ours: longestStep,
      limit,
    });
    return [
      await officeRow('a patent with 500 tracked changes as a Word file', word.time, [path], 'docx'),
      step('its Word file', word, 100),
      step('its PDF', pdf, 100),
      step('its checks', checks, 50),
      step('an office action of 300 pages', officeAction, 100),
    ];
  } finally {
    // The rows are awaited inside `try`, so LibreOffice has finished with the Word file before the
    // folder goes.
    await page.close();
    rmSync(folder, { recursive: true, force: true });
  }
}
