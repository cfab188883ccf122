/**
 * A document's folder as it was when the lock was granted. Changes stay in the page until `flush` hands them to the shell at once,
 * so that no other window and no crash ever sees half of them.
 */
import type { FolderChanges, FolderSnapshot } from '../../../shell/ipc/document-folder.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { StoredTree, type CleanTexts } from './stored-tree.ts';

interface FolderFile {
  readonly lastModified: number;
  /** undefined for a large file, which is fetched when it is read. */
  readonly content: Uint8Array | undefined;
}

export class FolderFilesystem extends StoredTree {
  readonly rootDir: string;
  readonly isReadOnly: boolean;
  readonly #now: number;
  readonly #files = new Map<string, FolderFile>();
  /** By path; null for a deleted file. */
  readonly #changes = new Map<string, Uint8Array | null>();

  constructor(
    rootDir: string,
    { now, entries, content }: FolderSnapshot,
    { isReadOnly = false, cleanTexts }: { readonly isReadOnly?: boolean; readonly cleanTexts?: CleanTexts } = {},
  ) {
    super(cleanTexts);
    this.rootDir = rootDir;
    this.isReadOnly = isReadOnly;
    this.#now = now;
    for (const { path, lastModified, offset, size } of entries)
      this.#files.set(path, { lastModified, content: offset === null ? undefined : content.subarray(offset, offset + size) });
  }

  /** Only then is anything on disk. */
  async flush(): Promise<void> {
    if (!this.#changes.size) return;
    await shellBridge.invokeIpcCommand('writeDocumentFolder', packChanges(this.#changes));
    this.#changes.clear();
  }

  /** Makes the changes of a write that failed once more: nobody else remembers them. */
  redo(failed: FolderFilesystem): void {
    for (const [path, content] of failed.#changes) {
      if (content) this.write(path, content);
      else this.remove(path);
    }
  }

  /** What is written later than the snapshot counts as newer. */
  override now() {
    return this.#now;
  }
  protected override paths() {
    return this.#files.keys();
  }
  protected override has(path: string) {
    return this.#files.has(path);
  }

  override async read(path: string) {
    return this.#get(path).content ?? shellBridge.system.files.promises.readFile(`${this.rootDir}/${path}`);
  }
  override modified(path: string) {
    return this.#get(path).lastModified;
  }

  override createFile(path: string) {
    if (this.isReadOnly) throw new Error('Cannot create file in read-only filesystem');
    return super.createFile(path);
  }
  override write(path: string, content: Uint8Array) {
    if (this.isReadOnly) throw new Error('Cannot write to file in read-only filesystem');
    this.#files.set(path, { lastModified: Date.now(), content });
    this.#changes.set(path, content);
  }
  override remove(path: string) {
    if (this.isReadOnly) throw new Error('Cannot delete file in read-only filesystem');
    this.#files.delete(path);
    this.#changes.set(path, null);
  }

  #get(path: string): FolderFile {
    const file = this.#files.get(path);
    if (!file) throw new Error(`File not found: ${path}`);
    return file;
  }
}

/** Many small files in one buffer. */
function packChanges(changes: ReadonlyMap<string, Uint8Array | null>): FolderChanges {
  const all = [...changes];
  let length = 0;
  const written = all.flatMap(([path, bytes]) => {
    if (!bytes) return [];
    length += bytes.length;
    return [{ path, offset: length - bytes.length, size: bytes.length }];
  });
  const content = new Uint8Array(length);
  for (const { path, offset } of written) content.set(changes.get(path)!, offset);
  return { written, content, deleted: all.flatMap(([path, bytes]) => (bytes ? [] : path)) };
}
