/** The documents that were opened or saved last, newest first. */
import { constants } from 'node:fs';
import { access } from 'node:fs/promises';
import type { AppSettings } from './app-settings.ts';
import { RECENT_DOCUMENTS, type RecentFilesKey } from './ipc/shell-settings.ts';
import { TaskQueue } from './task-queue.ts';

export class RecentFiles {
  readonly #settings: AppSettings;
  /** Two documents may open at once; each must find the other's path in the list. */
  readonly #additions = new TaskQueue();

  constructor(settings: AppSettings) {
    this.#settings = settings;
  }

  /** Without those that can't be read now. */
  async get(key: RecentFilesKey = 'recentDocs'): Promise<string[]> {
    const paths = this.#settings.get(key) ?? [];
    const canRead = await Promise.all(
      paths.map((path) =>
        access(path, constants.R_OK).then(
          () => true,
          () => false,
        ),
      ),
    );
    return paths.filter((_, index) => canRead[index]);
  }

  add(path: string, key: RecentFilesKey = 'recentDocs'): Promise<void> {
    return this.#additions.run(async () => {
      const others = (await this.get(key)).filter((other) => other !== path);
      this.#settings.set(key, [path, ...others].slice(0, RECENT_DOCUMENTS));
    });
  }
}
