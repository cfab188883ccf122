/** Lets page tests ask LibreOffice how it reads a file. It need not be there; `.ci/run` installs it. */
import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { BrowserCommand } from 'vitest/node';

declare module 'vitest/internal/browser' {
  interface BrowserCommands {
    /** Gives the file in the other format, or null where LibreOffice is not installed. */
    convertWithOffice(base64: string, extension: string, format: string): Promise<string | null>;
  }
}

export const convertWithOffice: BrowserCommand<[base64: string, extension: string, format: string]> = async (
  _context,
  base64,
  extension,
  format,
) => {
  const folder = await mkdtemp(join(tmpdir(), 'office-'));
  try {
    const file = join(folder, `file.${extension}`);
    await writeFile(file, base64, 'base64');
    // a profile of its own: another LibreOffice may be running
    const profile = `-env:UserInstallation=file://${folder}/profile`;
    const program = extension === 'vsdx' ? 'lodraw' : 'soffice'; // Draw is a package of its own
    await promisify(execFile)(program, [profile, '--headless', '--convert-to', format, '--outdir', folder, file], { timeout: 60_000 });
    return await readFile(join(folder, `file.${format.split(':')[0]}`), 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT' && (error as { syscall?: string }).syscall?.startsWith('spawn')) return null;
    throw error;
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
};
