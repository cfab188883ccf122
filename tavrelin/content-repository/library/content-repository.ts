/** The drafting library: earlier documents, read without opening them, and found by their words. All windows share one cache. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { Cache } from '../file-cache.ts';
import { FileRepository } from '../file-repository.ts';
import { FileSearchManager } from './file-search-manager.ts';
import { cutSearchTexts } from './search-blocks.ts';
import { ContentRepoSearchEngine } from './search-engine.ts';
import { hydrateContents, readStoredContents, type RepositoryContents, type StoredContents } from './stored-contents.ts';

/** Below the user-data folder, and the name of its mutex. */
const LIBRARY_CACHE = 'drafting-library-cache';

export class ContentRepository extends FileRepository<RepositoryContents, StoredContents> {
  readonly searchEngine: ContentRepoSearchEngine;

  static async create(): Promise<ContentRepository> {
    const folder = shellBridge.system.path.join(await shellBridge.invokeIpcCommand('getSystemPath', 'userData'), LIBRARY_CACHE);
    const mutex = {
      acquire: (requestId: string) => shellBridge.invokeIpcCommand('mutex:acquire', LIBRARY_CACHE, requestId),
      release: (requestId: string) => void shellBridge.invokeIpcCommand('mutex:release', requestId).catch(captureException),
    };
    return new ContentRepository(new Cache(folder, mutex));
  }

  constructor(cache?: Cache) {
    const searchEngine = new ContentRepoSearchEngine();
    super((file) => new FileSearchManager(file, searchEngine), cache);
    this.searchEngine = searchEngine;
  }

  override async loadFileContents(archive: ZipArchive): Promise<StoredContents> {
    const contents = await readStoredContents(archive);
    return { ...contents, indexedTexts: await cutSearchTexts(hydrateContents(contents)) };
  }
  override hydrateFileContents(stored: StoredContents): RepositoryContents {
    return hydrateContents(stored);
  }
}
