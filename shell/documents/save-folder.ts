/** Saves a document's folder over the user's file. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { safeWriteFile, type WriteFile } from './safe-write-file.ts';
import { zipFolder } from './zip-folder.ts';

export async function saveFolder(folder: string, path: string, writeFile: WriteFile): Promise<void> {
  const zip = new ZipArchive();
  try {
    // what is in "graveyard" is kept for undo only; pictures are compressed already
    zipFolder(zip, folder, { excludeDir: 'graveyard', isCompressed: (file) => file.startsWith('media/') && !file.endsWith('.json') });
  } catch (error) {
    throw new Error('The temporary folder cannot be read', { cause: error }); // its code must not count for the user's folder
  }
  await safeWriteFile(path, await zip.generateAsync(), writeFile);
}
