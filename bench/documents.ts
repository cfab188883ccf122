/** A document of 42 MB: saved with read-back and opened by the shell, and what the shell holds in memory with ten of them open. */
import { randomFillSync } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unzipSync, zipSync, type Zippable } from 'fflate';
import { saveFolder } from '../shell/documents/save-folder.ts';
import { unzipFile } from '../shell/documents/unzip-file.ts';
import { startProgram } from '../tests/program/program.ts';
import { median, type BenchRow } from './row.ts';

const MB = 2 ** 20;
const DOCUMENTS = 10;

/** 38 MB of pictures and 4 MB of texts and records in 800 files. */
function makeDocument(folder: string): void {
  const put = (path: string, content: string | Uint8Array) => {
    // Joining with `..` gives the folder of the file: `media/3/original` becomes `media/3`, which
    // is made if it is missing.
    mkdirSync(join(folder, path, '..'), { recursive: true });
    writeFileSync(join(folder, path), content);
  };
  for (let i = 0; i < 38; i++) {
    // Random bytes do not get smaller by compression, much like pictures that are compressed
    // already.
    put(`media/${i}/original`, randomFillSync(new Uint8Array(MB)));
    put(`media/${i}/index.json`, '{"contentType":"image/png","filename":"figure.png"}');
  }
  const words = 'the valve seat of claim comprising a housing wherein said sleeve is arranged between first and second'.split(' ');
  // The 17 words have 5 letters on average, so with the blanks 900 of them make about 5.4 kB, and
  // the 800 files about 4.3 MB.
  const text = () => Array.from({ length: 900 }, () => words[Math.floor(Math.random() * words.length)]).join(' ');
  for (let i = 0; i < 400; i++) {
    put(`claims/${i}.html`, `<p>${text()}</p>`);
    put(`parts/${i}.json`, JSON.stringify({ name: text(), number: i }));
  }
}

function zipWithFflate(folder: string, path: string): void {
  const files: Zippable = {};
  for (const name of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    // The recursive listing names folders too, and these are left out. Pictures are stored as they
    // are with level 0, the rest is compressed.
    if (statSync(join(folder, name)).isFile())
      files[name] = [readFileSync(join(folder, name)), { level: name.endsWith('original') ? 0 : 6 }];
  }
  writeFileSync(path, zipSync(files));
}

export async function run(): Promise<BenchRow[]> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-bench-'));
  const [source, path] = [join(folder, 'source'), join(folder, 'a.kv')];
  makeDocument(source);
  // With `flush` the data is forced to the disk before the call returns, so the time of saving
  // includes the disk's.
  const write = async (target: string, data: Uint8Array) => writeFileSync(target, data, { flush: true });
  // A dialog would wait for an answer that nobody gives. The rejected promise ends the benchmark
  // with an error instead.
  const noDialogs = { showMessageBox: () => Promise.reject(new Error('The document cannot be opened')) };
  try {
    // Every round unpacks into a new folder, `open 1`, `open 2` and so on, and so never meets the
    // files of the round before.
    let opened = 0;
    // The order of the rows matters: saving in the first one writes `a.kv`, which the second one
    // and `shellMemory` read.
    const rows: BenchRow[] = [
      {
        work: 'save 42 MB, with read-back',
        rival: { name: 'fflate writing it', value: await median(() => zipWithFflate(source, join(folder, 'b.kv'))) },
        ours: await median(() => saveFolder(source, path, write)),
        limit: 1.5,
      },
      {
        work: 'open it',
        rival: { name: 'fflate reading it', value: await median(() => unzipSync(readFileSync(path))) },
        ours: await median(() => unzipFile(noDialogs, path, join(folder, `open ${++opened}`))),
        limit: 2,
      },
    ];
    return [...rows, { work: `shell with ${DOCUMENTS} documents open`, ours: await shellMemory(path), limit: 250, unit: 'MB' }];
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Resident memory in MB, after ten copies of the document were opened one after the other. */
async function shellMemory(path: string): Promise<number> {
  await using program = await startProgram();
  const landing = await program.page('/landing');
  // `evaluate` hands over a single argument, so the command and its parameters travel as one array
  // and are spread again in the page.
  const call = (...command: string[]) => landing.evaluate((all) => (globalThis as any).ShellBridge.invokeIpcCommand(...all), command);
  for (let i = 0; i < DOCUMENTS; i++) {
    // Each window gets a file of its own, as the same path ten times would not be ten documents.
    const copy = join(program.userData, `${i}.kv`);
    writeFileSync(copy, readFileSync(path));
    await call('openApplicationFile', copy);
    // The next document is opened only when this one shows its text ending in "words". So index
    // `i` belongs to the file just opened, and the memory is read with all ten loaded.
    await (await program.page('/application/authoring/invention/document', i)).getByText(/words$/).waitFor();
  }
  return (await call('getPerfStats')).shell.rss / MB;
}
