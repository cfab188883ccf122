/** Saves a document's folder over the user's file; answers what that is now. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { fileVersion, type FileVersion } from './file-version.ts';
import { safeWriteFile, type WriteFile } from './safe-write-file.ts';
import { zipFolder } from './zip-folder.ts';

export async function saveFolder(folder: string, path: string, writeFile: WriteFile): Promise<FileVersion> {
  const zip = new ZipArchive();
  try {
    // what is in "graveyard" is kept for undo only; pictures are compressed already
    zipFolder(zip, folder, { excludeDir: 'graveyard', isCompressed: (file) => file.startsWith('media/') && !file.endsWith('.json') });
  } catch (error) {
    throw new Error('The temporary folder cannot be read', { cause: error }); // its code must not count for the user's folder
  }
  const content = await zip.generateAsync();
  await safeWriteFile(path, content, writeFile);
  return fileVersion(path, content);
}
