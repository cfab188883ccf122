/**
 * One stored file for each object of a service. An incremental write leaves out what has not changed since the last one:
 * such files keep their times, by which other windows tell what to read again.
 */
import type { Filesystem, FilesystemFile } from '../storage/filesystem.ts';
import type { WriteOptions } from './document-service.ts';

export interface ObjectFilesOptions<Item> {
  pathOf(item: Item): string;
  /** Whether the file may belong to an object of this service. Without one, it is deleted. */
  isOwn(file: FilesystemFile): boolean;
  write(file: FilesystemFile, item: Item): void;
}

export class ObjectFiles<Item extends object> {
  /** Since the last incremental write. Owners add to it. */
  readonly changed = new Set<Item>();
  private readonly options: ObjectFilesOptions<Item>;

  constructor(options: ObjectFilesOptions<Item>) {
    this.options = options;
  }

  write(filesystem: Filesystem, items: readonly Item[], { incremental = false }: WriteOptions = {}): void {
    const { pathOf, isOwn, write } = this.options;
    const paths = new Set(items.map(pathOf));
    for (const file of filesystem.getFiles()) if (isOwn(file) && !paths.has(file.path)) file.delete();
    for (const item of items) {
      const path = pathOf(item);
      if (!incremental || this.changed.has(item) || !filesystem.getFile(path)) write(filesystem.createFile(path), item);
    }
    if (incremental) this.changed.clear();
  }
}
