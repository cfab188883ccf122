/** A tree in memory, for the clipboard, for drag and drop and for conversions. */
import { bytesToBase64 } from '../../common/files/base64.ts';
import type { FilesystemJson } from './filesystem.ts';
import { StoredTree } from './stored-tree.ts';

interface MemoryFile {
  readonly content: Uint8Array;
  readonly lastModified: number;
}

export class MemoryFilesystem extends StoredTree {
  readonly #files: Map<string, MemoryFile>;

  /** Without `lastModified`, a file is as old as the tree. */
  constructor(files: ReadonlyMap<string, { readonly content: Uint8Array; readonly lastModified?: number }> = new Map()) {
    super();
    // Taken once, so that all files without a date get the same one.
    const now = this.now();
    this.#files = new Map(Array.from(files, ([path, { content, lastModified = now }]) => [path, { content, lastModified }]));
  }

  /**
   * The same form as `toJson`, for callers that cannot wait: the bytes are at hand here, while
   * `read` has to be asynchronous for other kinds.
   */
  toJsonSync(): FilesystemJson {
    return Object.fromEntries(Array.from(this.#files, ([path, { content }]) => [path, bytesToBase64(content)]));
  }

  protected override paths() {
    return this.#files.keys();
  }
  protected override has(path: string) {
    return this.#files.has(path);
  }
  /**
   * Gives the stored array itself; the copy for callers is made in `getArrayBuffer`.
   */
  override async read(path: string) {
    return this.#get(path).content;
  }
  /**
   * A path that exists keeps its place in the order of files.
   */
  override write(path: string, content: Uint8Array) {
    this.#files.set(path, { content, lastModified: this.now() });
  }
  override remove(path: string) {
    this.#files.delete(path);
  }
  override modified(path: string) {
    return this.#get(path).lastModified;
  }

  /**
   * Reached with an unknown path when a file object is read after its entry was deleted.
   */
  #get(path: string): MemoryFile {
    const file = this.#files.get(path);
    if (!file) throw new Error(`File not found: ${path}`);
    return file;
  }
}
