/** A service whose entries are few: they are read and written whole, and never merged. */
import { trackedObject } from '@ember/reactive/collections';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { DocumentService, DocumentServiceEvents } from '../base/document-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';

export abstract class WholeService<Values extends object, Stored = Partial<Values>>
  extends EventEmitter<DocumentServiceEvents>
  implements DocumentService
{
  /** What is set here, and not by its property, does not mark the document changed. */
  protected readonly values: Values;

  constructor(values: Values) {
    super();
    this.values = trackedObject(values);
  }

  protected abstract read(filesystem: Filesystem): Promise<Stored>;
  protected abstract takeOver(stored: Stored, isReload: boolean): void;
  abstract writeToFilesystem(filesystem: Filesystem): void;

  prepareLoadFromFilesystem(filesystem: Filesystem): Promise<Stored> {
    return this.read(filesystem);
  }
  loadFromFilesystem(stored: Stored): void {
    this.takeOver(stored, false);
  }
  prepareReloadFromFilesystem(filesystem: Filesystem): Promise<Stored> {
    return this.read(filesystem);
  }
  reloadFromFilesystem(stored: Stored): void {
    this.takeOver(stored, true);
  }
  async prepareMergeFromFilesystem(): Promise<void> {}
  mergeFromFilesystem(): void {}

  setDirty(): void {
    this.fire('dirty');
  }
}
