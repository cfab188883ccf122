/** What all kinds of `Filesystem` share. A kind only keeps bytes by path. */
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';
import { bytesFromBase64, bytesToBase64 } from '../../common/files/base64.ts';
import { isEntryPath, parseEntryPath, type Filesystem, type FilesystemFile, type FilesystemJson } from './filesystem.ts';

/** What cleaning made of the texts that were read last, by path. */
export type CleanTexts = Map<string, { readonly text: string; readonly html: string }>;

/**
 * Files handed out by a tree hold only their path and come back to `read`, `write`, `remove` and
 * `modified` for everything else. Paths are checked in `createFile` and `getFile`, so the kinds
 * need not do it.
 */
export abstract class StoredTree implements Filesystem {
  /** Given by who reads the same folder again and again: cleaning takes most of the time, and most texts are still the same. */
  readonly cleanTexts: CleanTexts | undefined;

  constructor(cleanTexts?: CleanTexts) {
    this.cleanTexts = cleanTexts;
  }

  /** In the order that the storage gives. */
  protected abstract paths(): Iterable<string>;
  protected abstract has(path: string): boolean;
  /** @internal For the tree's files, as the three below. */
  abstract read(path: string): Promise<Uint8Array>;
  abstract write(path: string, content: Uint8Array): void;
  abstract remove(path: string): void;
  abstract modified(path: string): number;

  /**
   * Writes at once, so an existing entry is emptied even if nothing is set afterwards.
   */
  createFile(path: string): FilesystemFile {
    if (!isEntryPath(path)) throw new RangeError(`"${path}" is no path of a document's entry`);
    this.write(path, new Uint8Array());
    return new StoredFile(this, path);
  }

  /**
   * A path that is not allowed counts as missing here, while `createFile` throws for it.
   */
  getFile(path: string): FilesystemFile | null {
    return isEntryPath(path) && this.has(path) ? new StoredFile(this, path) : null;
  }

  /**
   * A finished array, so entries can be deleted while a caller goes through it.
   */
  getFiles(): FilesystemFile[] {
    return Array.from(this.paths(), (path) => new StoredFile(this, path));
  }

  now(): number {
    return Date.now();
  }

  /**
   * Each file is read before its target is created, so a failed read does not empty the target.
   * Deleting comes last: if a read fails, files that only the target has are still there, though
   * earlier ones are already overwritten.
   */
  async copyTo(other: Filesystem): Promise<void> {
    for (const file of this.getFiles()) {
      const content = await file.getArrayBuffer();
      other.createFile(file.path).setArrayBuffer(content);
    }
    for (const file of other.getFiles()) if (!this.getFile(file.path)) file.delete();
  }

  async toJson(): Promise<FilesystemJson> {
    const json: Record<string, string> = {};
    for (const file of this.getFiles()) json[file.path] = bytesToBase64(await file.getArrayBuffer());
    return json;
  }

  /**
   * Adds to what is there and overwrites equal paths. A path that is not allowed throws, with the
   * entries before it already loaded.
   */
  loadJson(json: FilesystemJson): void {
    for (const [path, content] of Object.entries(json)) this.createFile(path).setArrayBuffer(bytesFromBase64(content));
  }
}

/**
 * Keeps no content, so two objects for one path see the same bytes. After a delete, reading fails,
 * but setting something creates the entry again.
 */
class StoredFile implements FilesystemFile {
  readonly path: string;
  readonly directory: string;
  readonly filename: string;
  readonly basename: string;
  readonly extension: string;
  readonly #tree: StoredTree;

  constructor(tree: StoredTree, path: string) {
    this.#tree = tree;
    this.path = path;
    ({ directory: this.directory, filename: this.filename, basename: this.basename, extension: this.extension } = parseEntryPath(path));
  }

  getLastModified(): number {
    return this.#tree.modified(this.path);
  }
  delete(): void {
    this.#tree.remove(this.path);
  }

  /** A copy, which the caller may change. */
  async getArrayBuffer(): Promise<Uint8Array> {
    return (await this.#tree.read(this.path)).slice();
  }
  setArrayBuffer(bytes: Uint8Array): void {
    // Copied, so the caller may go on using its array without changing the stored bytes.
    this.#tree.write(this.path, bytes.slice());
  }

  async getText(): Promise<string> {
    return new TextDecoder().decode(await this.#tree.read(this.path));
  }
  setText(text: string): void {
    this.#tree.write(this.path, new TextEncoder().encode(text));
  }

  async getJson(): Promise<unknown> {
    // An empty file gives an empty record. Damaged text throws a SyntaxError, by which
    // `readFileJson` tells it from a failed read.
    return JSON.parse((await this.getText()) || '{}');
  }
  setJson(value: unknown): void {
    this.setText(value === null || value === undefined ? '' : JSON.stringify(value));
  }

  async getHtml(): Promise<string> {
    const text = await this.getText();
    // The text is read each time and compared in full, so a result from before a change is not
    // used for the new text.
    const known = this.#tree.cleanTexts?.get(this.path);
    if (known?.text === text) return known.html;
    const html = sanitizeHtml(text);
    // When cleaning changed nothing, the same string is kept twice and not a second equal one.
    this.#tree.cleanTexts?.set(this.path, { text, html: html === text ? text : html });
    return html;
  }
  /**
   * Stored as given; `getHtml` cleans it on reading.
   */
  setHtml(html: string): void {
    this.setText(html);
  }
}
