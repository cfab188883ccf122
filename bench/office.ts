/** LibreOffice beside us: one that runs already and is given many files. */
import { execFile } from 'node:child_process';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { promisify } from 'node:util';
import type { BenchRow } from './row.ts';

/** Where LibreOffice is not installed, only our own time counts: a second. */
export async function officeRow(work: string, ours: number, files: readonly string[], format: 'svg' | 'html' | 'docx'): Promise<BenchRow> {
  const value = await officeTime(files, format);
  if (value === undefined) return { work, ours, limit: 1000 };
  return { work, ours, rival: { name: `LibreOffice to ${format.toUpperCase()}`, value }, limit: 1 };
}

/** Without its start, which one file more or less does not change. */
async function officeTime(files: readonly string[], format: string): Promise<number | undefined> {
  const COPIES = 6;
  const work = mkdtempSync(join(tmpdir(), 'bench-'));
  const convert = async (copies: number) => {
    const names = files.flatMap((file, index) =>
      Array.from({ length: copies }, (_, copy) => {
        const name = join(work, `${copy}-${index}-${basename(file)}`);
        cpSync(file, name);
        return name;
      }),
    );
    const start = performance.now();
    const profile = `-env:UserInstallation=file://${work}/profile`;
    await promisify(execFile)('soffice', [profile, '--headless', '--convert-to', format, '--outdir', join(work, 'converted'), ...names]);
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
