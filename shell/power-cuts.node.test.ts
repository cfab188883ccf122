/*
 * Lets two documents be typed into, one saved and one new, and takes the state of the disk at
 * random moments, as a power cut would leave it. Each state is then laid out as the root folder
 * and the program started on it. Every edit is a number in sequence, so a text shows by itself
 * whether something is missing. For each cut a typist's counters give the bounds: at least what
 * was written, at most what was typed. The seeds repeat the random choices, but real timers run
 * between them.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import { AppSettings } from './app-settings.ts';
import type { FileView } from './documents/base-file-view.ts';
import { FakePage, TEXT } from './documents/testing/fake-page.ts';
import { PowerCuts } from './documents/testing/power-cuts.ts';
import { randomFrom } from './documents/testing/random-from.ts';
import { fileTypes } from './file-types.ts';
import { resourcesFolder } from './program-info.ts';
import { testApp } from './testing/test-app.ts';

const RUNS = 20;
const CUTS = 5;
const EMPTY = readFileSync(join(resourcesFolder, 'empty-files/drafting/casedata.json'), 'utf8');
const TERM = 'a valve seat '.repeat(50);
const TERMS = ['term/1.json', 'term/2.json', 'term/3.json'];

let root: string;
// The test itself empties and refills this folder for each seed and each cut.
beforeEach(() => void (root = mkdtempSync(join(tmpdir(), 'kelvo-power-'))));
afterEach(() => rmSync(root, { recursive: true, force: true }));

const userFile = () => join(root, 'cases/a.kv');
/**
 * Each start uses the same folder and settings file, so a later one finds what an earlier one left
 * there.
 */
const startApp = () => testApp([], { userData: join(root, 'data'), settings: new AppSettings(join(root, 'data/config.json')) });

/** A text is the numbers of its edits: "0 1 2". Answers how many, and fails when one is missing. */
function countEdits(text: string): number {
  // Splitting an empty text would give one empty edit instead of none.
  const edits = text ? text.split(' ') : [];
  // "0 2" fails here, because the edit at index 1 must be "1".
  expect(edits).toEqual(edits.map((_, index) => String(index)));
  return edits.length;
}

/** Types into a document and saves it now and then. `kept` is how many edits a cut may not take. */
class Typist {
  readonly view: FileView;
  kept = 0;
  typed = 0;
  readonly #page: FakePage;

  constructor(view: FileView, page: FakePage) {
    this.view = view;
    this.#page = page;
    const write = view.writeFolder.bind(view);
    // `kept` rises only after the real write has returned. A cut in the middle of it is still
    // measured against the older, lower count.
    view.writeFolder = (windowId, changes) => {
      write(windowId, changes);
      this.kept = countEdits(Buffer.from(changes.content).toString());
    };
  }
  async work(random: () => number): Promise<void> {
    await pause(random() * 8);
    this.#page.window.focus();
    // `typed` goes up before `edit` runs, so a cut during the edit already allows for it.
    if (this.#page.isLoaded) this.#page.edit(String(this.typed++));
    // The new document has no path and is never saved here; the other one is saved in about one
    // round of five.
    if (!this.view.path || random() > 0.2) return;
    await this.view.save();
    await pause(30); // else there would always be something new
  }
}

interface Cut {
  readonly found: ReturnType<PowerCuts['cut']>;
  /** One writes in the saved document, one in the new one. */
  readonly typists: readonly Pick<Typist, 'kept' | 'typed'>[];
}

/** A saved document and a new one, with some cuts on the way. */
async function workUntilCut(random: () => number): Promise<Cut[]> {
  using power = new PowerCuts(root);
  const cuts: Cut[] = [];
  const typists: Typist[] = [];
  const { app, desktop, [Symbol.dispose]: dispose } = await startApp();
  // Half of the moments just after a save become cuts, otherwise one in fifty, so that the short
  // time around a finished save is hit often. After the last cut, moments still come while the
  // views close, and are ignored.
  power.onMoment = () => {
    const wasJustSaved = typists[0]?.kept && !typists[0].view.isDirty;
    if (cuts.length === CUTS || random() > (wasJustSaved ? 0.5 : 0.02)) return;
    // The counters are copied, as the typists go on after the cut.
    cuts.push({ found: power.cut(random), typists: typists.map(({ kept, typed }) => ({ kept, typed })) });
  };
  // The newest window is taken for the view's own, so one opening must be finished before the next
  // begins.
  const begin = async (opening: Promise<FileView | undefined>) => {
    const view = (await opening)!;
    const options = { writeDelay: 12, latency: () => random() * 2 };
    typists.push(new Typist(view, new FakePage(view, desktop.windows.at(-1)!, options)));
  };
  // The order matters: the test takes index 0 for the saved document and 1 for the new one.
  await begin(app.windowManager.openSavedFileView(fileTypes.drafting, userFile()));
  await begin(app.windowManager.openNewFileView('drafting'));
  while (cuts.length < CUTS) for (const typist of typists) await typist.work(random);
  // Each view must have ended before the program under it is disposed of.
  for (const { view } of typists) {
    view.destroy();
    await view.ended;
  }
  dispose();
  return cuts;
}

/** Starts the program on what a cut left. Answers the text of each document that came back, by the name of its file. */
async function recover(found: Cut['found']): Promise<Map<string | undefined, string>> {
  rmSync(root, { recursive: true });
  // Neither call makes parent folders, so a folder must come before what lies in it, beginning
  // with the root. An entry without content is a folder.
  for (const [path, content] of found) {
    if (content) writeFileSync(join(root, path), content);
    else mkdirSync(join(root, path));
  }
  using own = await startApp();
  const { windowManager } = own.app;
  await windowManager.restoreFileViews();
  const texts = new Map<string | undefined, string>();
  // The new document has no `recoveredPath`, so its text is kept under undefined.
  for (const { recoveredPath, tempPath } of windowManager.fileViews) {
    const read = (path: string) => readFileSync(join(tempPath, path), 'utf8');
    if (recoveredPath) expect(TERMS.map(read)).toEqual(TERMS.map(() => TERM));
    else expect(read('casedata.json')).toBe(EMPTY);
    texts.set(recoveredPath, existsSync(join(tempPath, TEXT)) ? read(TEXT) : ''); // nothing was typed yet
  }
  return texts;
}

/**
 * Before the first save the archive holds the terms and no text, which counts as no edits.
 */
async function textOfUserFile(): Promise<string> {
  const zip = await ZipArchive.open(readFileSync(userFile()));
  expect(await Promise.all(TERMS.map((path) => zip.file(path)!.text()))).toEqual(TERMS.map(() => TERM));
  return (await zip.file(TEXT)?.text()) ?? '';
}

test(`after ${RUNS * CUTS} power cuts every text is whole, nothing that was written is missing, and the user's file is whole`, async () => {
  const zip = TERMS.reduce((made, path) => made.file(path, TERM), new ZipArchive());
  const empty = await zip.generateAsync();
  let recovered = 0;
  for (let seed = 1; seed <= RUNS; seed++) {
    rmSync(root, { recursive: true });
    for (const folder of ['cases', 'data']) mkdirSync(join(root, folder), { recursive: true });
    writeFileSync(userFile(), empty);
    // All cuts of a seed are made before the first is recovered, since recovery deletes the folder
    // that the typists work in.
    for (const [index, { found, typists }] of (await workUntilCut(randomFrom(seed))).entries()) {
      const texts = await recover(found);
      // Must follow `recover`, which has put the user's file back as the cut left it.
      const saved = countEdits(await textOfUserFile());
      for (const [at, { kept, typed }] of typists.entries()) {
        const text = texts.get(at ? undefined : userFile());
        // A saved document that did not come back is judged by the user's file, a new one as
        // having no edits. With 3 kept and 5 typed, 3 to 5 edits pass; 2 would be a loss.
        const edits = text === undefined ? (at ? 0 : saved) : countEdits(text);
        expect(edits >= kept && edits <= typed, `seed ${seed}, cut ${index}, document ${at}: ${kept} <= ${edits} <= ${typed}`).toBe(true);
        if (text !== undefined) recovered++;
      }
    }
  }
  // 100 cuts with two documents could bring back 200 texts. More than 100 must come, or the
  // fallbacks above could pass the test without any recovery.
  expect(recovered).toBeGreaterThan(RUNS * CUTS);
}, 120_000);
