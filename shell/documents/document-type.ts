/** Which type of document a file is: by its extension, and for prosecution documents by what is in it. */
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { fileTypes, type FileType } from '../file-types.ts';

/** Bytes. A small file can hold an entry that fills the memory. */
const LARGEST_CASE_DATA = 1024 * 1024;

/** undefined for a file that is no document. */
export async function documentType(path: string): Promise<FileType | undefined> {
  const extension = extname(path).slice(1).toLowerCase();
  if (extension === 'kvr') return fileTypes[(await isEpProsecutionFile(path)) ? 'ep-prosecution' : 'us-prosecution'];
  return Object.values(fileTypes).find((type) => (type.readableFileExtensions as readonly string[]).includes(extension));
}

/** False also for a file that can't be read: opening it will say so. */
export async function isEpProsecutionFile(path: string): Promise<boolean> {
  try {
    const entry = (await ZipArchive.open(await readFile(path))).file('casedata.json');
    if (!entry || entry.size > LARGEST_CASE_DATA) return false;
    const caseData = JSON.parse((await entry.text()) || '{}') as { contentMode?: unknown };
    return caseData.contentMode === 'ep-office-action';
  } catch {
    return false;
  }
}
