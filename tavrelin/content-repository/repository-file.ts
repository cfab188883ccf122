/** One stored document that is read without opening it, each version once. */
import { tracked } from '@glimmer/tracking';
import { didCancel, enqueueTask, task } from 'ember-concurrency';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { captureException } from '../common/report.ts';
import shellBridge, { deserializeError } from '../common/shell-bridge.ts';
import { cacheKey, type Cache } from './file-cache.ts';

export interface FileSearchIndexer {
  load(): Promise<void>;
  destroy(): Promise<void>;
}

export interface FileReader<Contents extends object, Stored> {
  /** Only JSON values. */
  loadFileContents(archive: ZipArchive): Promise<Stored>;
  hydrateFileContents(stored: Stored): Contents;
}

/** `mtime`: when the file had been changed last before it was read. */
type LoadedContents<Contents> = Contents & { readonly mtime: Date };

/** A version of the file, and what the cache has of it. */
interface FoundVersion<Stored> {
  readonly mtime: Date;
  readonly stored: Stored | undefined;
}

export class RepositoryFile<Contents extends object = object, Stored = unknown> {
  readonly path: string;
  readonly searchDbManager: FileSearchIndexer | undefined;
  private readonly reader: FileReader<Contents, Stored>;
  private readonly cache: Cache | undefined;
  @tracked private loadData: 'loading' | Error | LoadedContents<Contents> | undefined;

  constructor(
    path: string,
    reader: FileReader<Contents, Stored>,
    cache?: Cache,
    searchFactory?: (file: RepositoryFile<Contents, Stored>) => FileSearchIndexer,
  ) {
    this.path = path;
    this.reader = reader;
    this.cache = cache;
    this.searchDbManager = searchFactory?.(this);
  }

  get loadState(): 'idle' | 'loading' | 'error' | 'loaded' {
    if (!this.loadData) return 'idle';
    if (this.loadData === 'loading') return 'loading';
    return this.contents ? 'loaded' : 'error';
  }
  get contents(): LoadedContents<Contents> | undefined {
    return typeof this.loadData === 'object' && !(this.loadData instanceof Error) ? this.loadData : undefined;
  }

  /** Starts to look for what an earlier run has kept. Without it, a start would wait for the disk and the shell at each file. */
  lookAhead(): void {
    if (this.loadData) return;
    this.ahead ??= this.findStored();
    this.ahead.catch(() => {}); // whoever loads the file hears of it
  }
  private ahead: Promise<FoundVersion<Stored>> | undefined;

  private async findStored(): Promise<FoundVersion<Stored>> {
    const { mtime } = await shellBridge.system.files.promises.stat(this.path);
    return { mtime, stored: (await this.cache?.get(cacheKey(this.path, mtime))) as Stored | undefined };
  }

  private readonly readTask = task(async (): Promise<LoadedContents<Contents>> => {
    const found = this.ahead ?? this.findStored();
    this.ahead = undefined;
    const { mtime, stored } = await found;
    return { ...this.reader.hydrateFileContents(stored ?? (await this.readDocument(mtime))), mtime };
  });

  private async readDocument(mtime: Date): Promise<Stored> {
    const contents = await this.reader.loadFileContents(await ZipArchive.open(await shellBridge.system.files.promises.readFile(this.path)));
    await this.cache?.set(cacheKey(this.path, mtime), contents).catch(captureException); // a full disk costs the next run some time
    return contents;
  }

  /** A file that cannot be read gets the state "error". Only who waits for a load that was running already hears of the failure. */
  async load(): Promise<void> {
    if (this.readTask.isRunning) await this.readTask.last;
    else if (!this.loadData) {
      this.loadData = 'loading';
      try {
        this.loadData = await this.readTask.perform();
      } catch (error) {
        if (didCancel(error)) return; // by `reload`, which loads again
        this.loadData = deserializeError(error);
      }
    }
    this.searchDbManager?.load().catch(captureException);
  }

  /** Whether the file was read anew: it had changed, or there was nothing of it. */
  async reload(): Promise<boolean> {
    await this.readTask.cancelAll();
    this.ahead = undefined;
    const { contents } = this;
    const status = contents && (await shellBridge.system.files.promises.stat(this.path).catch(() => undefined));
    const isCurrent = !!status && status.mtime <= contents!.mtime;
    if (!isCurrent) this.loadData = undefined;
    await this.load();
    return !isCurrent;
  }

  /** The action changes the entry in place; without a cache it gets none. One after another, since each saves the whole entry. */
  updateCache<Result>(action: (entry: Stored | undefined, save: () => Promise<void>) => Result | Promise<Result>): Promise<Result> {
    return this.updateTask.perform(action as Parameters<typeof this.updateTask.perform>[0]) as Promise<Result>;
  }
  private readonly updateTask = enqueueTask(
    async (action: (entry: Stored | undefined, save: () => Promise<void>) => unknown): Promise<unknown> => {
      const { cache, contents } = this;
      if (!contents) throw new Error('Can only update the cache for loaded files');
      if (!cache) return action(undefined, async () => {});
      return cache.withMutex(async () => {
        const key = cacheKey(this.path, contents.mtime);
        const entry = (await cache.get(key)) as Stored | undefined;
        let saved: Promise<void> | undefined;
        const result = await action(entry, async () => entry && (saved = cache.set(key, entry)));
        await saved;
        return result;
      });
    },
  );
}
