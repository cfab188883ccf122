/** One search as a screen shows it: hits by file, kept up to date while files are still being read. */
import { tracked } from '@glimmer/tracking';
import { restartableTask, timeout } from 'ember-concurrency';
import type { SearchResult } from './search-blocks.ts';
import type { ContentRepoSearchEngine } from './search-engine.ts';
import type { DocumentFile } from './stored-contents.ts';

type File = Pick<DocumentFile, 'path'>;
type ResultFilter = (result: SearchResult) => boolean;
/** By path; most hits first. */
type Results = ReadonlyMap<string, readonly SearchResult[]>;

const QUIET_MS = 100;
/** While the index changes all the time, hits are renewed once in so many changes. */
const CHANGES_A_SEARCH = 100;

export class SearchSession {
  private readonly searchEngine: ContentRepoSearchEngine;
  @tracked query = '';
  @tracked searchInProgress = false;
  @tracked results: Results = new Map();
  /** What the results belong to. */
  @tracked private answered = '';
  private section: string | undefined;
  private updates = 0;

  constructor(searchEngine: ContentRepoSearchEngine) {
    this.searchEngine = searchEngine;
  }

  async search(query: string, section?: string): Promise<void> {
    this.query = query;
    this.section = section;
    this.searchInProgress = true;
    try {
      await timeout(1); // the screen shows first that it searches
      if (this.query === query) Object.assign(this, { results: this.find(), answered: query });
    } finally {
      this.searchInProgress = false;
    }
  }

  reset(): void {
    this.query = this.answered = '';
    this.searchInProgress = false;
    this.results = new Map();
  }

  updateSearchOnIndexUpdate = (): void => {
    const isPatient = this.updates++ % CHANGES_A_SEARCH !== 0;
    if (this.query) void this.searchAgainTask.perform(isPatient);
  };
  /** Restartable: of many changes only the last is waited for. */
  private readonly searchAgainTask = restartableTask(async (isPatient: boolean) => {
    if (isPatient) await timeout(QUIET_MS);
    await this.search(this.query, this.section);
  });

  /** Not while the user types, nor in the pause after it. */
  get hasAnswer(): boolean {
    return this.query !== '' && this.answered === this.query;
  }
  resultsForFile({ path }: File, filter?: ResultFilter): readonly SearchResult[] {
    const results = this.results.get(path) ?? [];
    return filter ? results.filter(filter) : results;
  }

  private find(): Results {
    if (!this.query) return new Map();
    const found = this.searchEngine.search(this.query, this.section ? { metaSection: [this.section] } : {});
    const byFile = [...Map.groupBy(found, ({ locator }) => locator.filePath)];
    for (const [, results] of byFile) results.sort((one, other) => one.displaySortKey - other.displaySortKey);
    return new Map(byFile.sort(([, one], [, other]) => other.length - one.length));
  }
}
