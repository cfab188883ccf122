/** Typing in a patent of 160 paragraphs with 300 tags, and beside hundreds of tracked changes; making editors; many small fields at once. */
import { openBenchPage } from './page.ts';
import type { BenchRow } from './row.ts';

/** Typed in one run. */
const KEYS = 60;

export async function run(): Promise<BenchRow[]> {
  const page = await openBenchPage('editor.ts', { asApplication: true });
  // The four functions take turns within one call, so that a slower spell of the machine meets all
  // of them. The times come back in the order of the names, on which the destructuring below
  // relies.
  const typing = await page.busy('typeInBareEngine', 'typeInSection', 'typeInShortSection', 'typeInField');
  // One call types a whole run, so 240 ms become 4 ms a key. `KEYS` must be the number that the
  // functions in the page type.
  const [bare, section, short, field] = typing.map((time) => time / KEYS) as [number, number, number, number];
  const changes = await page.busy('typeWithoutChanges', 'typeWithChanges', 'typeInMarkedEngine', 'typeWithManyChanges');
  const [unchanged, changed, marked, many] = changes.map((time) => time / KEYS) as [number, number, number, number];
  // These times stay whole, as no keys are typed here.
  const [bareEditor, editor] = (await page.busy('makeBareEngine', 'makeSection')) as [number, number];
  // Unlike `busy`, `median` takes the time by the clock, so whatever the function waits for counts
  // as well.
  const fields = await page.median('loadFields', new Uint8Array());
  await page.close();
  return [
    { work: 'a key in a patent, until it is shown', ours: section, rival: { name: 'engine alone', value: bare }, limit: 1.3 },
    { work: 'the same with the cards of its changes beside it', ours: field, rival: { name: 'without them', value: section }, limit: 1.3 },
    { work: 'a key in a patent', ours: section, rival: { name: 'in one paragraph', value: short }, limit: 1.3 },
    { work: 'a key beside 500 tracked changes', ours: changed, rival: { name: 'without them', value: unchanged }, limit: 1.3 },
    { work: 'a key beside 3,000 in 600 paragraphs', ours: many, rival: { name: 'engine that only marks', value: marked }, limit: 1.1 },
    { work: 'an editor of a section', ours: editor, rival: { name: 'engine alone', value: bareEditor }, limit: 2 },
    { work: '200 hidden fields', ours: fields, limit: 500 },
  ];
}
