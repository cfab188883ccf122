import { mkdtempSync, readFileSync, rmSync, statSync, truncateSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createLogger, logTo, MAX_LOG_BYTES, startLog } from './logger.ts';

test('each wrapping adds its label after the component', () => {
  const lines: string[] = [];
  const previous = logTo((level, line) => lines.push(`${level}: ${line}`));
  const log = createLogger('ipc/commands')
    .wrap((own) => `${own} 7 (pd)`)
    .wrap((own) => `${own} tools`);
  log.warn('Saved', { size: 3 }, '/a.kv');
  logTo(previous);
  expect(lines).toEqual(['warn: [commands] 7 (pd) tools Saved { size: 3 } /a.kv']);
});

test('the file takes lines down to the chosen level, and a full one is put aside', () => {
  const folder = mkdtempSync(join(tmpdir(), 'log-'));
  const file = join(folder, 'logs', 'program.log');
  const shown = vi.spyOn(console, 'info').mockImplementation(() => {});
  const previous = logTo(() => {});
  startLog(file, 'verbose');
  const log = createLogger('index');
  log.verbose('first');
  log.debug('not this one');
  expect(readFileSync(file, 'utf8')).toMatch(/^\S+Z verbose \[index\] first\n$/);
  expect(shown.mock.calls).toEqual([['[index] first']]);

  truncateSync(file, MAX_LOG_BYTES);
  startLog(file);
  log.info('second');
  logTo(previous);
  expect(statSync(join(folder, 'logs', 'program.old.log')).size).toBe(MAX_LOG_BYTES);
  expect(readFileSync(file, 'utf8')).toMatch(/^\S+Z info {4}\[index\] second\n$/);
  rmSync(folder, { recursive: true });
});
