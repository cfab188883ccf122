/** Word files become documents, beside LibreOffice, and reviewed ones are merged: the time must grow with the text, and no faster. */
import { readFileSync } from 'node:fs';
import { officeRow } from './office.ts';
import { listWordFiles, makeWordFile } from './word-file.ts';
import { openBenchPage } from './page.ts';
import type { BenchRow } from './row.ts';

/**
 * Runs the import and the merge in a bench page, first on the collected Word files and then on
 * patents made here in two sizes. The larger patent has four times the paragraphs and changes of
 * the smaller, and its time is set beside four times the smaller one's, so growth faster than the
 * text shows as a ratio above 1. The patents are built from indexes alone, so each run gets the
 * same text.
 */
export async function run(): Promise<BenchRow[]> {
  const page = await openBenchPage('word-import.ts', { asApplication: true });
  const files = listWordFiles();
  let importing = 0;
  // Adds up the medians of the single files, so a large file weighs more than a small one.
  for (const file of files) importing += await page.median('importFile', readFileSync(file));
  const [short, long] = [
    await page.median('importFile', await makePatent(500, 0)),
    await page.median('importFile', await makePatent(2000, 0)),
  ];
  // Both have two changes for every five paragraphs; only the length differs.
  const [few, many] = [
    await page.median('mergeFile', await makePatent(375, 150)),
    await page.median('mergeFile', await makePatent(1500, 600)),
  ];
  await page.close();
  return [
    await officeRow(`${files.length} Word files imported`, importing, files, 'html'),
    { work: 'a patent of 2,000 paragraphs imported', ours: long, rival: { name: 'four of 500', value: short * 4 }, limit: 1.2 },
    {
      work: '600 changes merged into 1,500 paragraphs',
      ours: many,
      rival: { name: 'four times 150 into 375', value: few * 4 },
      limit: 1.2,
    },
  ];
}

const things = ['valve body', 'poppet', 'spring', 'seal', 'sleeve', 'housing', 'lever', 'piston', 'gasket', 'rod'];
const textRun = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;

/** With figures, reference signs and 20 claims. The tracked changes are spread over it. */
function makePatent(paragraphs: number, changes: number): Promise<Uint8Array> {
  // A name always gets the same sign: 13 gives "seal 106", and so does 3. The two parts of a
  // sentence below never coincide, as `index` and `index * 7 + 3` always differ in their last
  // digit.
  const part = (number: number) => `${things[number % 10]} ${100 + 2 * (number % 10)}`;
  const body = Array.from({ length: paragraphs }, (_, index) => {
    const text = `In example ${index}, the ${part(index)} is received in the ${part(index * 7 + 3)} of FIG. ${1 + (index % 9)}, so that oil flows while the pressure rises, and turns freely until the lid is closed again`;
    // True where the running share of changes passes a whole number. With 150 changes in 375
    // paragraphs the share grows by 0.4: 0.4, 0.8, 1.2, 1.6, 2.0, so the third and the fifth
    // paragraph get one. The sum is exactly `changes`, as long as there are no more of them than
    // paragraphs.
    const isChanged = Math.floor(((index + 1) * changes) / paragraphs) > Math.floor((index * changes) / paragraphs);
    const change = `<w:ins w:id="${index}" w:author="Ann" w:date="2026-12-01T10:00:00Z">${textRun(' by its weight')}</w:ins>`;
    return `${textRun(text)}${isChanged ? change : ''}${textRun('.')}`;
  });
  // Each claim after the first depends on the one before it, which makes a chain of 20.
  const claims = Array.from({ length: 20 }, (_, index) =>
    index
      ? `${index + 1}. The coupling of claim ${index}, wherein the ${things[index % 10]} moves.`
      : '1. A coupling comprising a valve body.',
  );
  const views = Array.from({ length: 9 }, (_, index) => `FIG. ${index + 1} is a view of a coupling.`);
  const before = ['Self-sealing coupling', 'BRIEF DESCRIPTION OF THE DRAWINGS', ...views, 'DETAILED DESCRIPTION'];
  // The body's paragraphs are already runs; the headings, views and claims become runs here.
  const runs = [...before.map(textRun), ...body, ...['CLAIMS', ...claims].map(textRun)];
  return makeWordFile(runs.map((content) => `<w:p>${content}</w:p>`));
}
