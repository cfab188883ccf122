/** Puts a document's folder back into a container. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { listFolder } from './folder-tree.ts';

export interface ZipFolderOptions {
  /** Top-level folder that is left out. */
  readonly excludeDir?: string;
  /** Files that compression can't make smaller; they are stored. */
  readonly isCompressed?: (path: string) => boolean;
}

/** Reads everything in one piece, so that no write can come between. */
export function zipFolder(zip: ZipArchive, folder: string, { excludeDir, isCompressed }: ZipFolderOptions = {}): void {
  for (const { path, status } of listFolder(folder, excludeDir)) {
    const date = status.mtime;
    if (status.isDirectory()) zip.file(`${path}/`, '', { date });
    else zip.file(path, readFileSync(join(folder, path)), { date, compression: isCompressed?.(path) ? 'STORE' : 'DEFLATE' });
  }
}
