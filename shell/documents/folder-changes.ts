/**
 * Reads a document's folder as one snapshot and changes it as a whole. Both run in one piece on the shell's thread.
 * Changes are first written beside the folder; a small record then commits them. After a crash they are either all there or none.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { safePath } from '../../lib/zip-archive/zip-directory.ts';
import { INLINE_LIMIT, type FolderChanges, type FolderEntry, type FolderSnapshot, type SnapshotOptions } from '../ipc/document-folder.ts';
import { listFolder } from './folder-tree.ts';

/** File systems stamp files by a clock that runs some milliseconds behind. What is written after a snapshot must count as newer. */
const CLOCK_STEP = 20;

/** Where changes of a document's folder are prepared. */
export const stagingFolder = (folder: string): string => `${folder}.changes`;
const recordOf = (folder: string) => join(stagingFolder(folder), 'commit.json');

export function readFolder(folder: string, { since = 0, inlineLimit = INLINE_LIMIT }: SnapshotOptions = {}): FolderSnapshot {
  finishChanges(folder);
  const content: Uint8Array[] = [];
  let length = 0;
  const entries: FolderEntry[] = [];
  for (const { path, status } of listFolder(folder)) {
    if (!status.isFile()) continue;
    const { size } = status;
    const lastModified = Math.floor(status.mtimeMs);
    const isLeftOut = size > inlineLimit || lastModified < since;
    entries.push({ path, lastModified, size, offset: isLeftOut ? null : length });
    if (isLeftOut) continue;
    content.push(readFileSync(join(folder, path)));
    length += size;
  }
  return { now: Date.now() - CLOCK_STEP, entries, content: Buffer.concat(content, length) };
}

export function writeFolder(folder: string, { written, content, deleted }: FolderChanges): void {
  finishChanges(folder);
  const staging = stagingFolder(folder);
  rmSync(staging, { recursive: true, force: true });
  mkdirSync(staging);
  try {
    const folders = new Set(written.flatMap(({ path }) => foldersOf(path)));
    const paths = written.map(({ path, offset, size }, index) => {
      // also fails below a file; once the record is written, nothing may
      const status = statSync(targetOf(folder, path), { throwIfNoEntry: false });
      if (status?.isDirectory() || folders.has(path)) throw new Error(`${path} is a folder`);
      if (offset + size > content.length) throw new RangeError(`The content of ${path} is missing`);
      writeFileSync(join(staging, String(index)), content.subarray(offset, offset + size));
      return path;
    });
    deleted.forEach((path) => targetOf(folder, path));
    writeFileSync(`${recordOf(folder)}.new`, JSON.stringify({ written: paths, deleted }));
    renameSync(`${recordOf(folder)}.new`, recordOf(folder));
  } catch (error) {
    rmSync(staging, { recursive: true, force: true });
    throw error;
  }
  finishChanges(folder);
}

/** Carries out changes that were committed and not finished. Safe to repeat. */
export function finishChanges(folder: string): void {
  if (!existsSync(recordOf(folder))) return;
  const staging = stagingFolder(folder);
  const { written, deleted } = JSON.parse(readFileSync(recordOf(folder), 'utf8')) as Record<'written' | 'deleted', string[]>;
  written.forEach((path, index) => {
    const draft = join(staging, String(index));
    if (!existsSync(draft)) return;
    mkdirSync(dirname(targetOf(folder, path)), { recursive: true });
    renameSync(draft, targetOf(folder, path));
  });
  for (const path of deleted) rmSync(targetOf(folder, path), { force: true });
  rmSync(recordOf(folder));
  rmSync(staging, { recursive: true, force: true });
}

/** Throws for a path that would lead out of the folder. */
function targetOf(folder: string, path: string): string {
  return join(folder, safePath(path).replaceAll('/', sep));
}

/** Of "a/b/c": "a" and "a/b". */
function foldersOf(path: string): string[] {
  const names = path.split('/');
  return names.slice(1).map((_, index) => names.slice(0, index + 1).join('/'));
}
