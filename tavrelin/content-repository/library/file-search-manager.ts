/** Keeps the texts of one document in the search index, as they are in its present version. */
import { didCancel, restartableTask } from 'ember-concurrency';
import type { FileSearchIndexer } from '../repository-file.ts';
import { cutSearchTexts, metaBlocks, toSearchBlocks } from './search-blocks.ts';
import type { ContentRepoSearchEngine } from './search-engine.ts';
import type { DocumentFile } from './stored-contents.ts';
import { TextIndexer } from './word-index.ts';

export class FileSearchManager implements FileSearchIndexer {
  private readonly file: DocumentFile;
  private readonly searchEngine: ContentRepoSearchEngine;
  /** What was indexed last, and where it stands in the index. */
  private contents: DocumentFile['contents'];
  private places: number[] = [];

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
    await this.removeBlocks();
  }

  /** Restartable: only the newest contents count. */
  private readonly loadTask = restartableTask(async () => {
    await this.removeBlocks();
    const { path, contents } = this.file;
    if (!contents) return;
    const { texts, words } = contents.takeSearchTexts() ?? (await cutSearchTexts(contents));
    const names = metaBlocks(path, contents);
    const indexer = new TextIndexer();
    for (const { textContent } of names) indexer.add(textContent);
    this.places = [
      ...this.searchEngine.insertDoc(names, indexer.finish()),
      ...this.searchEngine.insertDoc(toSearchBlocks(path, contents, texts), words),
    ];
    this.contents = contents;
    this.searchEngine.fire('searchIndexUpdated');
  });

  private async removeBlocks(): Promise<void> {
    const { places } = this;
    this.places = [];
    this.contents = undefined;
    if (places.length) await this.searchEngine.removeDocs(places);
  }
}
