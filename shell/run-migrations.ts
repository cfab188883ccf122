/** Changes that a user's data need once, after an update of the program. */
import type { AppSettings } from './app-settings.ts';
import { createLogger } from './logger.ts';
import { LOAD_ORIGIN } from './page-policy.ts';

const log = createLogger('run-migrations');

/** Runs an expression in a page that nobody sees, and answers its value. */
export type RunInHiddenPage = (address: string, expression: string) => Promise<unknown>;

/** A failed step is tried again at the next start. */
export async function runMigrations(settings: AppSettings, runInHiddenPage: RunInHiddenPage): Promise<void> {
  const migrations = { ...settings.get('migrations') };
  if (!migrations.fileToAppProtocol) {
    log.info('Migrating data from file: to app: protocol');
    try {
      const stored = await runInHiddenPage('file://empty', 'JSON.stringify(localStorage)');
      // URI-encoded, so that nothing in the data can end the literal
      const data = encodeURIComponent(String(stored));
      await runInHiddenPage(`${LOAD_ORIGIN}/empty`, `void Object.assign(localStorage, JSON.parse(decodeURIComponent("${data}")))`);
      migrations.fileToAppProtocol = true;
    } catch (error) {
      log.error('Failed to migrate local storage values from serve: to file:', error);
    }
  }
  settings.set('migrations', migrations);
}
