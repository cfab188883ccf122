/*
 * Starts the migrations three times on one settings file, with plain objects in place of the
 * pages' storage. The first start fails, the second copies and the third must find the step done.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { AppSettings } from './app-settings.ts';
import { runMigrations } from './run-migrations.ts';

test('what pages stored under their old address is copied once', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'migrations-'));
  // Unless encoded, the quote would end the literal in the script and the backslash would change
  // it.
  const text = '"); throw "\u2028\\';
  // `b` is in both stores: the old address's value wins, while `c` stays.
  const stores: Record<string, Record<string, string>> = {
    'file://empty': { a: text, b: '2' },
    'app://renderer/empty': { b: 'old', c: '3' },
  };
  let isBroken = true;
  const loaded: string[] = [];
  // New settings each time, so that the finished step must be read from the file.
  const start = () =>
    runMigrations(new AppSettings(join(folder, 'config.json')), {
      hasPageData: true,
      async runInHiddenPage(address, expression) {
        loaded.push(address);
        if (isBroken) throw new Error('no window');
        return runInNewContext(expression, { localStorage: stores[address], decodeURIComponent });
      },
    });
  await start();
  isBroken = false;
  await start();
  await start();
  expect(stores['app://renderer/empty']).toEqual({ a: text, b: '2', c: '3' });
  // One load from the failed start, two from the copy, none from the third.
  expect(loaded).toEqual(['file://empty', 'file://empty', 'app://renderer/empty']);
  rmSync(folder, { recursive: true });
});
