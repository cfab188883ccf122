/**
 * The folder in which an open document lies unzipped. It is read as one snapshot and changed as a whole, both in one piece on the shell's thread.
 * After a crash or a power cut, changes are either all there or none.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname, join, sep } from 'node:path';
import { safePath } from '../../lib/zip-archive/zip-directory.ts';
import { reportError } from '../crash-reports.ts';
import { flush, flushNames } from '../flush-to-disk.ts';
import { INLINE_LIMIT, type FolderChanges, type FolderEntry, type FolderSnapshot, type SnapshotOptions } from '../ipc/document-folder.ts';
import { ChangeLog } from './change-log.ts';
import { listFolder } from './folder-tree.ts';

/** File systems stamp files by a clock that runs some milliseconds behind. What is written after a snapshot must count as newer. */
const CLOCK_STEP = 20;
/** Bytes of changes that wait in the log before the folder is flushed. */
const LARGEST_LOG = 16 * 1024 * 1024;

/** Beside the document's folder: its changes until they are on the disk. */
export const changesFolder = (folder: string): string => `${folder}.changes`;

export class DocumentFolder {
  readonly path: string;
  readonly #log: ChangeLog;
  readonly #drafts: string;
  /** Exists once all of the folder has been on the disk. Before, only the user's file can mend it. */
  readonly #mark: string;
  /** Prepared and logged; a virus scanner may hold some file for a moment. */
  #unfinished: Pick<FolderChanges, 'written' | 'deleted'> | undefined;
  /** Paths that were written since the last flush began. */
  #changed = new Set<string>();
  #logged = 0;
  #flushing: Promise<void> | undefined;
  #isDeleted = false;

  constructor(path: string) {
    this.path = path;
    this.#log = new ChangeLog(changesFolder(path));
    this.#drafts = join(changesFolder(path), 'drafts');
    this.#mark = join(changesFolder(path), 'flushed');
  }

  read({ since = 0, inlineLimit = INLINE_LIMIT }: SnapshotOptions = {}): FolderSnapshot {
    this.#finish();
    const content: Uint8Array[] = [];
    let length = 0;
    const entries: FolderEntry[] = [];
    for (const { path, status } of listFolder(this.path)) {
      if (!status.isFile()) continue;
      const { size } = status;
      const lastModified = Math.floor(status.mtimeMs);
      const isLeftOut = size > inlineLimit || lastModified < since;
      entries.push({ path, lastModified, size, offset: isLeftOut ? null : length });
      if (isLeftOut) continue;
      content.push(readFileSync(join(this.path, path)));
      length += size;
    }
    return { now: Date.now() - CLOCK_STEP, entries, content: Buffer.concat(content, length) };
  }

  /** On the disk when it returns; after a failure the folder is as it was. */
  write(changes: FolderChanges): void {
    this.#finish();
    // else the next save would replace the user's file by the few files that were changed since
    if (!existsSync(this.path)) throw new Error('Somebody has deleted the folder of the open document');
    const { written, content, deleted } = changes;
    rmSync(this.#drafts, { recursive: true, force: true });
    mkdirSync(this.#drafts, { recursive: true });
    try {
      const folders = new Set(written.flatMap(({ path }) => foldersOf(path)));
      for (const [index, { path, offset, size }] of written.entries()) {
        // also fails below a file; once the changes are logged, nothing may
        const status = statSync(this.#fileOf(path), { throwIfNoEntry: false });
        if (status?.isDirectory() || folders.has(path)) throw new Error(`${path} is a folder`);
        if (offset + size > content.length) throw new RangeError(`The content of ${path} is missing`);
        writeFileSync(join(this.#drafts, String(index)), content.subarray(offset, offset + size));
      }
      deleted.forEach((path) => this.#fileOf(path));
      this.#log.add(changes);
    } catch (error) {
      rmSync(this.#drafts, { recursive: true, force: true });
      throw error;
    }
    this.#unfinished = { written, deleted };
    this.#logged += content.length;
    this.#finish();
    if (this.#logged > LARGEST_LOG || !existsSync(this.#mark)) void this.flush().catch(reportError);
  }

  /** Renames need no room on the disk. Safe to repeat. */
  #finish(): void {
    if (!this.#unfinished) return;
    const { written, deleted } = this.#unfinished;
    for (const [index, { path }] of written.entries()) {
      this.#changed.add(path);
      const draft = join(this.#drafts, String(index));
      if (!existsSync(draft)) continue;
      mkdirSync(dirname(this.#fileOf(path)), { recursive: true });
      renameSync(draft, this.#fileOf(path));
    }
    this.#delete(deleted);
    this.#unfinished = undefined;
    rmSync(this.#drafts, { recursive: true, force: true });
  }

  /** Brings the folder itself to the disk, after which the log can go. It may take seconds, in which the document can be used. */
  flush(): Promise<void> {
    return (this.#flushing ??= this.#flush().finally(() => (this.#flushing = undefined)));
  }
  async #flush(): Promise<void> {
    this.#finish();
    const { last } = this.#log;
    const isFirst = !existsSync(this.#mark);
    const changed = this.#changed;
    this.#changed = new Set();
    this.#logged = 0;
    mkdirSync(changesFolder(this.path), { recursive: true });
    try {
      const paths = isFirst ? listFolder(this.path).map(({ path }) => path) : [...changed];
      const all = new Set([...paths, ...paths.flatMap(foldersOf)]);
      await flush(Array.from(all, (path) => this.#fileOf(path)));
      await flush([this.path, dirname(this.path)]);
    } catch (error) {
      this.#changed = this.#changed.union(changed);
      throw error;
    }
    if (this.#isDeleted) return;
    if (isFirst) {
      writeFileSync(this.#mark, '');
      flushNames(changesFolder(this.path));
    }
    this.#log.forget(last);
  }

  /** After a crash. `refill` puts into the folder what the user's file has: a power cut may have torn what was never flushed. */
  async recover(refill: () => Promise<void>): Promise<void> {
    if (!existsSync(this.#mark)) await refill();
    mkdirSync(this.path, { recursive: true });
    for (const { written, content, deleted } of this.#log.read()) {
      for (const { path, offset, size } of written) {
        this.#changed.add(path);
        mkdirSync(dirname(this.#fileOf(path)), { recursive: true });
        writeFileSync(this.#fileOf(path), content.subarray(offset, offset + size));
      }
      this.#delete(deleted);
    }
    await this.flush();
  }

  async delete(): Promise<void> {
    this.#isDeleted = true;
    for (const folder of [this.path, changesFolder(this.path)]) await rm(folder, { recursive: true, force: true });
  }

  #delete(paths: readonly string[]): void {
    for (const path of paths) {
      this.#changed.add(path);
      rmSync(this.#fileOf(path), { force: true });
    }
  }

  /** Throws for a path that would lead out of the folder. */
  #fileOf(path: string): string {
    return join(this.path, safePath(path).replaceAll('/', sep));
  }
}

/** For "a/b/c" these are "a" and "a/b". */
function foldersOf(path: string): string[] {
  const names = path.split('/');
  return names.slice(1).map((_, index) => names.slice(0, index + 1).join('/'));
}
