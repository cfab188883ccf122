/** The tree in a zip archive. */
import { ZipArchive, type ZipEntry } from '../../../lib/zip-archive/zip-archive.ts';
import { StoredTree } from './stored-tree.ts';

export class ZipFilesystem extends StoredTree {
  /** For writing the archive out. */
  readonly zipObj: ZipArchive;

  /**
   * A given archive is used itself and not copied, so writes and deletions show in it at once.
   */
  constructor(archive = new ZipArchive()) {
    super();
    this.zipObj = archive;
  }

  protected override paths() {
    return this.zipObj.entries.map((entry) => entry.path);
  }
  /**
   * With a path alone, `file` looks an entry up; with content, as in `write`, it stores one.
   */
  protected override has(path: string) {
    return !!this.zipObj.file(path);
  }
  override async read(path: string) {
    return this.#get(path).bytes();
  }
  override write(path: string, content: Uint8Array) {
    this.zipObj.file(path, content);
  }
  override remove(path: string) {
    this.zipObj.remove(path);
  }
  override modified(path: string) {
    return this.#get(path).date.getTime();
  }

  /**
   * Turns a missing entry into an error that names the path, as the other kinds of tree do.
   */
  #get(path: string): ZipEntry {
    const entry = this.zipObj.file(path);
    if (!entry) throw new Error(`File not found: ${path}`);
    return entry;
  }
}
