/** Keeps the texts of one document in the search index, as they are in its present version. */
import { didCancel, restartableTask } from 'ember-concurrency';
import type { FileSearchIndexer } from '../repository-file.ts';
import { cutSearchTexts, metaBlocks, toSearchBlocks, type SearchBlock } from './search-blocks.ts';
import type { ContentRepoSearchEngine } from './search-engine.ts';
import type { DocumentFile } from './stored-contents.ts';
import { WordLister, type IndexedTexts } from './word-index.ts';

export class FileSearchManager implements FileSearchIndexer {
  private readonly file: DocumentFile;
  private readonly searchEngine: ContentRepoSearchEngine;
  /** What was indexed last, and as what. */
  private contents: DocumentFile['contents'];
  private indexed: readonly IndexedTexts<SearchBlock>[] = [];

  constructor(file: DocumentFile, searchEngine: ContentRepoSearchEngine) {
    this.file = file;
    this.searchEngine = searchEngine;
  }

  async load(): Promise<void> {
    try {
      if (this.file.contents !== this.contents) await this.loadTask.perform();
    } catch (error) {
      if (!didCancel(error)) throw error;
    }
  }

  async destroy(): Promise<void> {
    await this.loadTask.cancelAll();
    this.replace([]);
  }

  /** Restartable: only the newest contents count. */
  private readonly loadTask = restartableTask(async () => {
    this.replace([]);
    const { path, contents } = this.file;
    if (!contents) return;
    const { texts, list } = contents.takeIndexedTexts() ?? (await cutSearchTexts(contents));
    this.replace([listNames(metaBlocks(path, contents)), { entries: toSearchBlocks(path, contents, texts), ...list }], contents);
  });

  private replace(texts: readonly IndexedTexts<SearchBlock>[], contents?: DocumentFile['contents']): void {
    for (const old of this.indexed) this.searchEngine.removeDoc(old);
    for (const added of texts) this.searchEngine.insertDoc(added);
    if (this.indexed.length || texts.length) this.searchEngine.fire('searchIndexUpdated');
    this.indexed = texts;
    this.contents = contents;
  }
}

function listNames(entries: readonly SearchBlock[]): IndexedTexts<SearchBlock> {
  const lister = new WordLister();
  for (const { textContent } of entries) lister.add(textContent);
  return { entries, ...lister.finish() };
}
