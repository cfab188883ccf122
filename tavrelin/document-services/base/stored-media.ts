/** Embedded files: a folder for each content hash, with the bytes and what they are. Written once and never changed. */
import { captureException } from '../../common/report.ts';
import { mediaOriginalPath } from '../storage/entry-paths.ts';
import type { Filesystem, FilesystemFile } from '../storage/filesystem.ts';

/** `index.json` of the folder. */
export interface StoredMediaIndex {
  readonly contentType: string;
  readonly filename: string;
}

export interface MediaEntry {
  readonly hash: string;
  readonly indexFile: FilesystemFile;
  readonly originalFile: FilesystemFile;
}

/** The complete entries of a folder; one without its bytes is reported and left out. */
export function findMediaEntries(filesystem: Filesystem, folder: string): MediaEntry[] {
  return filesystem.getFiles().flatMap((indexFile) => {
    const { path } = indexFile;
    const [hash, filename, more] = path.startsWith(`${folder}/`) ? path.slice(folder.length + 1).split('/') : [];
    if (!hash || filename !== 'index.json' || more !== undefined) return [];
    const originalPath = mediaOriginalPath(hash, folder);
    const originalFile = filesystem.getFile(originalPath);
    if (originalFile) return [{ hash, indexFile, originalFile }];
    captureException('Original file not found', { path: originalPath });
    return [];
  });
}

/** Usable as the name of a folder. */
export async function computeMediaHash(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
