/** Word files to HTML, beside mammoth in Node.js, where it is fastest (in a page it waits between its steps). */
import { readFileSync } from 'node:fs';
import mammoth from 'mammoth';
import { openBenchPage } from './page.ts';
import { listWordFiles, makeWordFile } from './word-file.ts';
import { median, type BenchRow } from './row.ts';

/**
 * Converts the collected Word files in a bench page and with mammoth in this process, and compares
 * the two sums. Two more pairs, made here, test how the time grows: a reviewed text with tracked
 * changes, and an amended set of claims whose first claim is full of short deletions. In each pair
 * the large file has ten times the counts of the small one and is set beside ten times its time.
 */
export async function run(): Promise<BenchRow[]> {
  const page = await openBenchPage('word.ts');
  // Read before anything is timed, so that neither side pays for the disk.
  const files = listWordFiles().map((file) => readFileSync(file));
  let [ours, theirs] = [0, 0];
  for (const buffer of files) {
    ours += await page.median('convert', buffer);
    theirs += await median(() => mammoth.convertToHtml({ buffer }));
  }
  const [small, large] = [await page.median('convert', await makeReviewed(500)), await page.median('convert', await makeReviewed(5000))];
  // The claims and the deletions in the first both grow tenfold. Going through all deletions again
  // for each claim would therefore take about a hundred times as long, not ten.
  const [few, many] = [await page.median('relateClaims', await makeAmended(20)), await page.median('relateClaims', await makeAmended(200))];
  await page.close();
  return [
    { work: `${files.length} Word files to HTML`, ours, rival: { name: 'mammoth', value: theirs }, limit: 1 },
    {
      work: '5,000 tracked changes on 300 pages',
      ours: large,
      rival: { name: 'ten times 500 changes on 30 pages', value: small * 10 },
      limit: 1.2,
    },
    {
      work: '200 claims with 1,000 short deletions in one',
      ours: many,
      rival: { name: 'ten times 20 claims with 100', value: few * 10 },
      limit: 1.5,
    },
  ];
}

const textRun = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;

/** About ten paragraphs and 17 changes a page. */
function makeReviewed(changes: number): Promise<Uint8Array> {
  const sentence = 'The widget has a hinge that bends in the direction of the frame. '.repeat(4);
  const who = 'w:author="A" w:date="2024-01-01T00:00:00Z"';
  // Every paragraph carries one insertion and one deletion, so 500 changes need 250 paragraphs.
  // `changes` must be even to be met exactly.
  const paragraphs = Array.from({ length: changes / 2 }, (_, index) => {
    // Insertions take the even ids and deletions the odd ones, so no id occurs twice.
    const inserted = `<w:ins w:id="${2 * index}" ${who}>${textRun('new ')}</w:ins>`;
    const deleted = `<w:del w:id="${2 * index + 1}" ${who}><w:r><w:delText>old</w:delText></w:r></w:del>`;
    return `<w:p>${textRun(sentence)}${inserted}${deleted}${textRun(' and so on.')}</w:p>`;
  });
  return makeWordFile(paragraphs);
}

/** Each claim refers to the first, which has five deletions for every claim. */
function makeAmended(claims: number): Promise<Uint8Array> {
  // Only the second template is repeated, so the claim's opening stands once. 20 claims give 100
  // deletions, 200 give 1,000. The double brackets are plain text, not tracked changes.
  const first =
    textRun('1. (Currently Amended) A widget with ') + `${textRun('a ')}${textRun('[[big]]')}${textRun(' hinge, ')}`.repeat(5 * claims);
  // The first claim is made above, so index 0 is claim 2.
  const others = Array.from({ length: claims - 1 }, (_, index) =>
    textRun(`${index + 2}. (Original) The widget of claim 1, having a frame.`),
  );
  return makeWordFile([textRun('CLAIMS'), first, ...others].map((runs) => `<w:p>${runs}</w:p>`));
}
