/** Drawings in and out: Visio files read beside LibreOffice, and a long PDF beside the pictures in it. */
import { execFile } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { openBenchPage } from './page.ts';
import type { BenchRow } from './row.ts';

const folder = join(import.meta.dirname, '../tavrelin/drawings/exchange/visio/fixtures');
const files = readdirSync(folder).filter((name) => name.endsWith('.vsdx'));

export async function run(): Promise<BenchRow[]> {
  const page = await openBenchPage('exchange.ts', { asApplication: true });
  let reading = 0;
  for (const name of files) reading += await page.median('readVisio', readFileSync(join(folder, name)));
  const [pdf, pictures] = [await page.median('writePdf', new Uint8Array()), await page.median('drawPictures', new Uint8Array())];
  await page.close();
  const office = await officeTime();
  return [
    {
      work: `${files.length} Visio files read`,
      ours: reading,
      ...(office === undefined ? { limit: 1000 } : { rival: { name: 'LibreOffice to SVG', value: office }, limit: 1 }),
    },
    { work: '60 sheets as a PDF', ours: pdf, rival: { name: 'their pictures alone', value: pictures }, limit: 1.3 },
  ];
}

/** Without its start, which one file more or less does not change. Undefined where LibreOffice is not installed. */
async function officeTime(): Promise<number | undefined> {
  const COPIES = 6;
  const work = mkdtempSync(join(tmpdir(), 'bench-'));
  const convert = async (copies: number) => {
    const names = files.flatMap((name) =>
      Array.from({ length: copies }, (_, copy) => {
        cpSync(join(folder, name), join(work, `${copy}-${name}`));
        return join(work, `${copy}-${name}`);
      }),
    );
    const start = performance.now();
    const profile = `-env:UserInstallation=file://${work}/profile`;
    await promisify(execFile)('lodraw', [profile, '--headless', '--convert-to', 'svg', '--outdir', work, ...names]);
    return performance.now() - start;
  };
  try {
    await convert(1); // makes its profile
    const once = await convert(1);
    return ((await convert(COPIES)) - once) / (COPIES - 1);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  } finally {
    rmSync(work, { recursive: true, force: true });
  }
}
