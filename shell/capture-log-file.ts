/** "Capture Log File": the program's logs, and on Windows the installer's, in one zip for the support. */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';
import type { Desktop } from '../runtime/desktop.ts';
import { reportError } from './crash-reports.ts';
import { dialogFilters } from './file-types.ts';

/**
 * Names both the suggested zip and the folder inside it.
 */
const FOLDER = 'Kelvo Variraz logs';

/**
 * Gathers files from each place separately, so that one missing folder does not cost the user the
 * rest. The last parameter replaces the process's own values, such as the platform.
 */
export async function captureLogFile(
  desktop: Pick<Desktop, 'showSaveDialog'>,
  logFolder: string,
  { platform = process.platform, executable = process.execPath, localAppData = process.env.LOCALAPPDATA ?? '' } = {},
): Promise<void> {
  const path = await desktop.showSaveDialog({ defaultPath: `${FOLDER}.zip`, filters: dialogFilters(['zip']) });
  // No path means nothing was chosen, so no logs are read.
  if (!path) return;
  const zip = new ZipArchive();
  await addFiles(zip, logFolder, FOLDER).catch(() => {});
  if (platform === 'win32') {
    // Two levels up: for "root/app-1/program.exe" this is "root", whose other subfolders are
    // searched as well.
    const root = dirname(dirname(executable));
    const isInstallerLog = (name: string) => name.startsWith('Squirrel');
    await addFiles(zip, root, FOLDER, isInstallerLog).catch(reportError);
    // If the folder cannot be listed, the error is reported and the loop runs over an empty list.
    for (const version of await subfolders(root).catch((error) => (reportError(error), [])))
      await addFiles(zip, join(root, version), `${FOLDER}/${version}`, isInstallerLog).catch(reportError);
    await addFiles(zip, join(localAppData, 'SquirrelTemp'), FOLDER).catch(reportError);
  }
  await writeFile(path, await zip.generateAsync({ compression: 'DEFLATE' }));
}

/** Regular files at the top of the folder. One that can't be read is left out. */
async function addFiles(zip: ZipArchive, folder: string, target: string, isWanted: (name: string) => boolean = () => true): Promise<void> {
  // A folder that cannot be listed rejects, and the caller decides whether to report that.
  const entries = await readdir(folder, { withFileTypes: true });
  for (const entry of entries.filter((candidate) => candidate.isFile() && isWanted(candidate.name))) {
    const content = await readFile(join(folder, entry.name)).catch(reportError);
    // After a failed read `content` is undefined; an empty file still gives a buffer, which is
    // truthy, and is included.
    if (content) zip.file(`${target}/${basename(entry.name)}`, content);
  }
}

async function subfolders(folder: string): Promise<string[]> {
  return (await readdir(folder, { withFileTypes: true })).filter((entry) => entry.isDirectory()).map(({ name }) => name);
}
