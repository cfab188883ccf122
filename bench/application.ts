/** The document window with a long patent, beside the same window with an empty document or one of 20 claims. */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import { startProgram, type Program } from '../tests/program/program.ts';
import type { BenchRow } from './row.ts';
import { MeasuredWindow, pause } from './window.ts';

const DOCUMENT = '/application/authoring/invention/document';
const TEMPLATE = join(import.meta.dirname, '../bundle-assets/kv-templates/01 - Kelvo Default.kv');

interface Size {
  readonly claims: number;
  readonly sections: number;
  readonly paragraphs: number;
  /** Each has two texts. */
  readonly figures: number;
  readonly tags: number;
  readonly changes: number;
}
const none: Size = { claims: 0, sections: 0, paragraphs: 0, figures: 0, tags: 0, changes: 0 };
const long: Size = { claims: 250, sections: 12, paragraphs: 160, figures: 40, tags: 300, changes: 500 };

const id = (kind: number, index: number) => `${String(kind).padStart(8, '0')}-0000-4000-8000-${String(index).padStart(12, '0')}`;

async function writeDocument(path: string, size: Size): Promise<void> {
  const archive = await ZipArchive.open(readFileSync(TEMPLATE));
  const read = async (name: string) => JSON.parse(await archive.file(name)!.text());
  const author = { uuid: id(9, 0), name: 'A' };
  const suggestions: object[] = [];
  const [term, texts] = [id(1, 0), size.claims + size.paragraphs];
  let count = 0;
  const paragraph = (place: string) => {
    const share = (all: number) => Math.floor(((count + 1) * all) / texts) - Math.floor((count * all) / texts);
    const tags = Array.from(
      { length: share(size.tags) },
      (_, i) =>
        ` against a <span data-role="tag" id="id${id(2, count * 10 + i)}" data-type="term" data-value="${term}" data-rendering="default">valve</span>`,
    );
    const changes = Array.from({ length: share(size.changes) }, (_, i) => {
      const guid = `e${id(3, count * 10 + i).replaceAll('-', '')}`;
      const name = `insertion:${guid}:${author.uuid}`;
      suggestions.push({
        guid,
        locator: { path: place },
        author,
        timestamp: '2027-01-01T00:00:00.000Z',
        type: 'insertion',
        hasComments: false,
        attributes: {},
      });
      return ` pressed <suggestion-start name="${name}"></suggestion-start>again<suggestion-end name="${name}"></suggestion-end>`;
    });
    count++;
    return `<p>A sleeve ${count} that is received in a housing and turned by its lever${tags.join('')}${changes.join('')}.</p>`;
  };

  const spec = await read('spec/index.json');
  for (let i = 0; i < size.sections; i++) {
    const file = `spec/${id(4, i)}.html`;
    const own = Math.floor(((i + 1) * size.paragraphs) / size.sections) - Math.floor((i * size.paragraphs) / size.sections);
    archive.file(file, Array.from({ length: own }, () => paragraph(file)).join(''));
    spec.sections.splice(5 + i, 0, { featureConfigName: 'description', path: file, title: `Example ${i + 1}`, options: {} });
  }
  archive.file('spec/index.json', JSON.stringify(spec));

  const claims = { claims: [] as object[], numIndependent: size.claims };
  for (let i = 0; i < size.claims; i++) {
    claims.claims.push({ filename: `${id(5, i)}.html` });
    archive.file(`claims/${id(5, i)}.html`, paragraph(`claims/${id(5, i)}.html`));
  }
  if (size.claims) archive.file('claims/index.json', JSON.stringify(claims));

  const drawings = await read('drawings/index.json');
  drawings.drawings = Array.from({ length: size.figures }, (_, i) => {
    const [figure, sheet] = [id(6, i), `drawings/sheets/${id(7, i)}.json`];
    const cell = {
      type: 'qv.FigureLabelElement',
      shape: 'figureLabel',
      id: figure,
      position: { x: 292, y: 900 },
      size: { width: 80, height: 24 },
      angle: 0,
    };
    const migrations = { briefDescriptionFigureTag: true, paragraphNumbers: true };
    archive.file(
      sheet,
      JSON.stringify({ isLandscape: false, drawingData: { cells: [cell], qvVersion: 14 }, figures: [figure], migrations }),
    );
    for (const name of ['brief', 'detailed']) archive.file(`drawings/${figure}/${name}-description.html`, '<p>It shows the sleeve.</p>');
    return sheet;
  });
  if (size.figures) archive.file('drawings/index.json', JSON.stringify(drawings));
  archive.file(
    `term/${term}.json`,
    JSON.stringify({ html: 'valve', definition: '', plural: 'valves', isCustomPlural: false, flagKeys: [] }),
  );
  archive.file('suggestions.json', JSON.stringify({ suggestions }));
  writeFileSync(path, await archive.generateAsync());
}

const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1]!;

/** Milliseconds until a claim that was far away takes keys. */
async function enterClaim({ frame }: MeasuredWindow, number: number): Promise<number> {
  const text = frame.locator('.zq-claim [data-text]').nth(number - 1);
  await text.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  await pause(50); // nobody clicks sooner
  const { x, y } = (await text.boundingBox())!;
  await text.evaluate((element) => {
    addEventListener('pointerdown', ({ timeStamp }) => void ((globalThis as any).pressed = timeStamp), { capture: true, once: true });
    element.addEventListener('focusin', () => void ((globalThis as any).focused = performance.now()), { once: true });
  });
  await frame.page().mouse.click(x + 100, y + 15);
  await text.locator(':focus').waitFor();
  return frame.evaluate(() => (globalThis as any).focused - (globalThis as any).pressed);
}

/** For each new window: notes when its first text is painted. Asked from outside, it would answer when all is drawn. */
function noteReadable(): void {
  const observer = new MutationObserver(() => {
    if (!document.querySelector('.zq-page .ck-content')) return;
    observer.disconnect();
    requestAnimationFrame(() => ((globalThis as any).readable = performance.now()));
  });
  observer.observe(document, { subtree: true, childList: true });
}

/** From the window's start until its text can be read. */
async function open(program: Program, path: string, index: number): Promise<{ window: MeasuredWindow; readable: number }> {
  const landing = await program.page('/landing');
  await landing.evaluate((file) => (globalThis as any).ShellBridge.invokeIpcCommand('openApplicationFile', file), path);
  const frame = await program.page(DOCUMENT, index);
  await frame.locator('.zq-page .ck-content').first().waitFor();
  const readable = await frame.evaluate(() => (globalThis as any).readable);
  await pause(4000); // for what follows in idle time
  return { window: await MeasuredWindow.of(frame), readable };
}

/** A key's share of ten, in the middle of five such words. The places take turns, since others may use the machine for a while. */
async function keyTimes(places: readonly [window: MeasuredWindow, claim: number][]): Promise<number[]> {
  const keys = 'abcdefghi ';
  const words = places.map((): number[] => []);
  for (let i = 0; i < 5; i++)
    for (const [place, [window, claim]] of places.entries()) {
      await enterClaim(window, claim);
      await window.rest(); // the texts around it wake, and lists follow what was written
      words[place]!.push((await window.busy(() => window.frame.page().keyboard.type(keys, { delay: 60 }))) / keys.length);
    }
  return words.map(median);
}

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  const sizes = {
    first: none,
    empty: none,
    long,
    'empty 2': none,
    'long 2': long,
    'empty 3': none,
    'long 3': long,
    short: { ...none, claims: 20 },
  };
  const path = (name: string) => join(folder, `${name}.kv`);
  try {
    for (const [name, size] of Object.entries(sizes)) await writeDocument(path(name), size);
    await using program = await startProgram();
    await (await program.page('/landing')).page().context().addInitScript(noteReadable);
    let count = 0;
    const openNext = (name: string) => open(program, path(name), count++);
    await openNext('first'); // reads the code from disk
    const [empty, short, patent] = [await openNext('empty'), await openNext('short'), await openNext('long')];
    const memory = { ours: await patent.window.memory(), rival: { name: 'of an empty document', value: await empty.window.memory() } };
    const clicks: number[] = [];
    for (const claim of [5, 125, 250, 60]) clicks.push(await enterClaim(patent.window, claim));
    const [ours, shorter] = await keyTimes([
      [patent.window, 125],
      [short.window, 10],
    ]);

    const readable = { empty: [empty.readable], long: [patent.readable] };
    for (const again of [2, 3])
      for (const size of ['empty', 'long'] as const) readable[size].push((await openNext(`${size} ${again}`)).readable);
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
