/** A folder of JSON files that keeps what was read out of documents, from one run of the program to the next. */
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';

/** Another window may hold it. */
export interface CacheMutex {
  acquire(requestId: string): Promise<void>;
  release(requestId: string): void;
}

const INDEX = 'index.json';

/** One version of one file. */
export const cacheKey = (path: string, modified: Date): string => `${path}:${modified.getTime()}`;

/** Load the index first. Other windows write to the same folder: take the mutex for whatever belongs together. */
export class Cache {
  readonly dirPath: string;
  private readonly mutex: CacheMutex | undefined;
  /** File names by key, in the order added. */
  private index: Map<string, string> | undefined;

  constructor(dirPath: string, mutex?: CacheMutex) {
    this.dirPath = dirPath;
    this.mutex = mutex;
  }

  get isLoaded(): boolean {
    return !!this.index;
  }
  private get loadedIndex(): Map<string, string> {
    if (!this.index) throw new Error('Index not loaded');
    return this.index;
  }

  /** One that cannot be read counts as empty: every document is read again. */
  async loadIndex(): Promise<void> {
    try {
      this.index = new Map((await this.readJson(INDEX)) as [string, string][]);
    } catch {
      this.index = new Map();
    }
  }

  /** With keys, everything else is deleted. */
  async saveIndex(keysToKeep?: readonly string[]): Promise<void> {
    const index = this.loadedIndex;
    if (keysToKeep) {
      const wanted = new Set(keysToKeep);
      for (const key of index.keys()) if (!wanted.has(key)) index.delete(key);
      const kept = new Set([INDEX, ...index.values()]);
      const { promises: files } = shellBridge.system.files;
      for (const name of await files.readdir(this.dirPath).catch(() => []))
        if (!kept.has(name)) await files.unlink(this.pathOf(name)).catch(captureException); // another program may hold it
    }
    await this.writeFile(INDEX, JSON.stringify([...index]));
  }

  /** Nothing also for an entry that cannot be read; another window may have deleted it. */
  async get(key: string): Promise<unknown> {
    const name = this.loadedIndex.get(key);
    if (!name) return undefined;
    try {
      return await this.readJson(name);
    } catch (error) {
      captureException(new Error('Failed to read/parse cache entry', { cause: error }));
      return undefined;
    }
  }

  /** The new index is not written before `saveIndex`. */
  async set(key: string, value: unknown): Promise<void> {
    const index = this.loadedIndex;
    const name = index.get(key) ?? crypto.randomUUID();
    index.set(key, name);
    await this.writeFile(name, JSON.stringify(value));
  }

  async withMutex<Result>(action: () => Promise<Result>): Promise<Result> {
    const requestId = crypto.randomUUID();
    await this.mutex?.acquire(requestId);
    try {
      return await action();
    } finally {
      this.mutex?.release(requestId);
    }
  }

  private async writeFile(name: string, text: string): Promise<void> {
    const { promises: files } = shellBridge.system.files;
    await files.mkdir(this.dirPath, { recursive: true }).catch(() => {}); // writing says what is wrong
    await files.writeFile(this.pathOf(name), new TextEncoder().encode(text));
  }
  /** As bytes: a long text would pass through the browser as part of a message. */
  private async readJson(name: string): Promise<unknown> {
    const bytes = await shellBridge.system.files.promises.readFile(this.pathOf(name));
    return JSON.parse(new TextDecoder().decode(bytes));
  }
  private pathOf(name: string): string {
    return shellBridge.system.path.join(this.dirPath, name);
  }
}
