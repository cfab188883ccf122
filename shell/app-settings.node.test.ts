/*
 * Runs `AppSettings` on real files, in a new folder for each test. A restart is played by making a
 * second instance on the same path, which can only know what was written. Log lines are collected
 * in `lines`, so that tests can tell a quiet success from a failure that was survived.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AppSettings } from './app-settings.ts';
import { logTo } from './logger.ts';

let folder: string;
let lines: string[];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
  lines = [];
  // `logTo` hands back the receiver it replaces. Vitest runs the function returned from
  // `beforeEach` after the test, which puts that receiver back.
  const previous = logTo((_, line) => lines.push(line));
  return () => void logTo(previous);
});
afterEach(() => rmSync(folder, { recursive: true }));

test('a value is there after a restart, beside what another part of the program stored', () => {
  const path = join(folder, 'config.json');
  const settings = new AppSettings(path);
  settings.set('recentDocs', ['/a.kv']);
  settings.set('migrations', { fileToAppProtocol: true });
  expect(readFileSync(path, 'utf8')).toBe('{"recentDocs":["/a.kv"],"migrations":{"fileToAppProtocol":true}}');
  expect(new AppSettings(path).get('recentDocs')).toEqual(['/a.kv']);
  expect(lines).toEqual([]);
});

// The first text fails in `JSON.parse`; `null` parses well but is no object, and must be refused
// by the check after it.
test.each(['{"recentDocs": [', 'null'])('unreadable settings (%s) are logged and kept; the program begins anew', (text) => {
  const path = join(folder, 'config.json');
  writeFileSync(path, text);
  const settings = new AppSettings(path);
  expect(settings.get('recentDocs')).toBeUndefined();
  expect(lines.join()).toMatch(/^\[app-settings\] Failed to load settings .*config\.json/);
  settings.set('recentDocs', []);
  expect(readFileSync(path, 'utf8')).toBe('{"recentDocs":[]}');
  // The name of the kept file ends in the time, so it is looked up by its fixed part.
  const kept = readdirSync(folder).find((name) => name.includes('damaged'))!;
  expect(readFileSync(join(folder, kept), 'utf8')).toBe(text);
});

test('a value that cannot be written counts, and is written as soon as that is possible', () => {
  // Has to come before `set`, which starts the retry timer when its write fails.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The folder does not exist, so writing fails, while loading takes the absent file for empty
  // settings and logs nothing.
  const path = join(folder, 'missing', 'config.json');
  const settings = new AppSettings(path);
  settings.set('recentDocs', ['/a.kv']);
  expect(settings.get('recentDocs')).toEqual(['/a.kv']);
  expect(lines.join()).toMatch('[app-settings] Failed to write settings');
  mkdirSync(join(folder, 'missing'));
  // Just the delay of the retry, which now runs within this call and finds the folder.
  vi.advanceTimersByTime(10_000);
  vi.useRealTimers();
  expect(new AppSettings(path).get('recentDocs')).toEqual(['/a.kv']);
});
