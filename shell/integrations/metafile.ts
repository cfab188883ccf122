/** Windows metafile pictures (EMF, WMF) as PNG, through a helper program that only Windows can run. */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { reportError } from '../crash-reports.ts';
import { extrasFolder } from '../program-info.ts';
import { runProgram } from '../run-program.ts';
import type { HelperOptions } from './biovia.ts';
import { temporaryFile } from './temporary-file.ts';

export async function convertEmfToPng(
  bytes: Uint8Array,
  suffix: string,
  { platform = process.platform, run = runProgram }: HelperOptions = {},
): Promise<Uint8Array | null> {
  if (platform !== 'win32') return null;
  const files: string[] = [];
  try {
    // The output file is created empty beforehand. The helper gets its path as second argument,
    // and a length of zero afterwards shows that nothing was written.
    files.push(await temporaryFile(bytes, suffix), await temporaryFile('', '.png'));
    await run(join(extrasFolder, 'EmfConvert.exe'), files);
    const png = await readFile(files[1]!);
    // Caught just below, so it is reported and the caller gets null, as when the helper itself
    // fails.
    if (!png.length) throw new Error('The metafile was not converted');
    return png;
  } catch (error) {
    reportError(error);
    return null;
  } finally {
    // Runs after success and failure alike; a deletion that fails is ignored so that it cannot
    // replace the picture.
    await Promise.all(files.map((file) => rm(file, { force: true }).catch(() => {})));
  }
}
