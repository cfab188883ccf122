/** Drawings in and out: Visio files read beside LibreOffice, and a long PDF beside the pictures in it. */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { officeRow } from './office.ts';
import { openBenchPage } from './page.ts';
import type { BenchRow } from './row.ts';

const folder = join(import.meta.dirname, '../tavrelin/drawings/exchange/visio/fixtures');
/**
 * The list is read when the module loads, and its length goes into the name of the row.
 */
const files = readdirSync(folder)
  .filter((name) => name.endsWith('.vsdx'))
  .map((name) => join(folder, name));

export async function run(): Promise<BenchRow[]> {
  const page = await openBenchPage('exchange.ts', { asApplication: true });
  let reading = 0;
  // The medians of the single files are added up, because LibreOffice is timed with all the files
  // together.
  for (const file of files) reading += await page.median('readVisio', readFileSync(file));
  const [pdf, pictures] = [await page.median('writePdf', new Uint8Array()), await page.median('drawPictures', new Uint8Array())];
  // The browser is closed before LibreOffice is started below, so that the two do not share the
  // machine.
  await page.close();
  return [
    await officeRow(`${files.length} Visio files read`, reading, files, 'svg'),
    { work: '60 sheets as a PDF', ours: pdf, rival: { name: 'their pictures alone', value: pictures }, limit: 1.3 },
  ];
}
