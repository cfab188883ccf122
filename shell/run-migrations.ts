/** Changes that a user's data need once, after an update of the program. */
import type { AppSettings } from './app-settings.ts';
import { createLogger } from './logger.ts';
import { getWebappLoadOrigin } from './webapp-location.ts';

const log = createLogger('run-migrations');

export interface MigrationOptions {
  /** Pages of an earlier start may have stored something. */
  readonly hasPageData: boolean;
  /** Answers the value of an expression in a page that nobody sees. */
  readonly runInHiddenPage: (address: string, expression: string) => Promise<unknown>;
}

/** A failed step is tried again at the next start. */
export async function runMigrations(settings: AppSettings, { hasPageData, runInHiddenPage }: MigrationOptions): Promise<void> {
  const migrations = { ...settings.get('migrations') };
  if (!migrations.fileToAppProtocol) {
    try {
      if (hasPageData) await copyLocalStorage(runInHiddenPage);
      migrations.fileToAppProtocol = true;
    } catch (error) {
      log.error('Failed to migrate local storage values from serve: to file:', error);
    }
  }
  settings.set('migrations', migrations);
}

async function copyLocalStorage(runInHiddenPage: MigrationOptions['runInHiddenPage']): Promise<void> {
  log.info('Migrating data from file: to app: protocol');
  const stored = await runInHiddenPage('file://empty', 'JSON.stringify(localStorage)');
  // URI-encoded, so that nothing in the data can end the literal
  const data = encodeURIComponent(String(stored));
  await runInHiddenPage(`${getWebappLoadOrigin()}/empty`, `void Object.assign(localStorage, JSON.parse(decodeURIComponent("${data}")))`);
}
