/** Edits and converts chemical sketches with BIOVIA Draw on Windows, through the helper program that drives it. */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { reportError } from '../crash-reports.ts';
import type { SketchFailure, SketchResult } from '../ipc/command-data.ts';
import { extrasFolder } from '../program-info.ts';
import { runProgram, type RunProgram } from '../run-program.ts';
import { temporaryFile } from './temporary-file.ts';

export interface HelperOptions {
  readonly platform?: NodeJS.Platform;
  readonly run?: RunProgram;
}

/**
 * The start of the message that the helper fails with when the editor is not installed. The quote
 * stays open because the name goes on with details such as a version, so it is looked for inside
 * the error text and not compared as a whole.
 */
const MISSING_EDITOR = "Could not load file or assembly 'MDL.Draw.Editor";

export async function editWithBiovia(
  sketch: Uint8Array,
  { platform = process.platform, run = runProgram }: HelperOptions = {},
): Promise<SketchResult | SketchFailure> {
  if (platform !== 'win32') return 'os-not-supported';
  try {
    // null stands for a cancelled edit here; a failed one arrives as an exception.
    return (await runBridge(run, sketch, 'skc', ['--edit'])) ?? 'user-cancelled';
  } catch (error) {
    if (String(error).includes(MISSING_EDITOR)) return 'not-installed';
    reportError(error);
    return 'unknown-error';
  }
}

/**
 * Runs the same helper without --edit. Another system and a failed run both give null, but the
 * failure is also reported.
 */
export async function convertWithBiovia(
  bytes: Uint8Array,
  extension = 'skc',
  { platform = process.platform, run = runProgram }: HelperOptions = {},
): Promise<SketchResult | null> {
  if (platform !== 'win32') return null;
  try {
    return await runBridge(run, bytes, extension, []);
  } catch (error) {
    reportError(error);
    return null;
  }
}

/** null: the user cancelled. */
async function runBridge(run: RunProgram, bytes: Uint8Array, extension: string, options: readonly string[]): Promise<SketchResult | null> {
  const input = await temporaryFile(bytes, `.${extension}`);
  try {
    const output = await run(join(extrasFolder, 'KelvoBridge.exe'), [input, ...options]);
    // Output before the last line that is not blank is ignored: "Starting\r\nresult.txt\r\n \r\n"
    // gives "result.txt".
    const lastLine =
      output
        .split('\r\n')
        .findLast((line) => line.trim())
        ?.trim() ?? '';
    // Awaited here so that the input file stays until the results are read.
    return lastLine.toLowerCase() === 'cancelled' ? null : await readResult(lastLine);
  } finally {
    // A file that cannot be deleted must not replace the result or the real error.
    await rm(input, { force: true }).catch(() => {});
  }
}

/** The helper lists where it put its results, as lines of KEY=VALUE. */
async function readResult(path: string): Promise<SketchResult> {
  const lines = (await readFile(path, 'utf8')).split('\n');
  // Trimming also takes off the "\r" that a Windows line end leaves. The Map uses the first two
  // parts of a line, so "Width=12=3" gives "12".
  const values = new Map(lines.map((line) => line.split('=').map((part) => part.trim()) as [string, string]));
  const bytesOf = (key: string) => readFile(values.get(key) ?? '');
  const [img, data, mol] = await Promise.all([bytesOf('PngPath'), bytesOf('SkcPath'), bytesOf('MolPath')]);
  return { img, data, mol, width: values.get('Width') ?? '', height: values.get('Height') ?? '' };
}
