import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { logTo, type LogWriter } from './logger.ts';
import { OpenFileManager } from './open-file-manager.ts';

let folder: string;
let lines: string[];
let previous: LogWriter;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'kelvo-open-'));
  mkdirSync(join(folder, 'cases'));
  for (const name of ['a.kv', 'b.kvr', 'c.KV', 'cases/d.kvx']) writeFileSync(join(folder, name), '');
  lines = [];
  previous = logTo((_, line) => lines.push(line));
});
afterEach(() => {
  logTo(previous);
  rmSync(folder, { recursive: true });
});

async function start(...args: string[]) {
  const done: string[] = [];
  let secondStart: (argv: readonly string[], workingFolder: string) => void = () => {};
  const manager = new OpenFileManager({
    instance: { acquire: () => true, onSecondInstance: (listener) => void (secondStart = listener) },
    bringToFront: () => void done.push('to front'),
  });
  await manager.setup(['kelvo', ...args]);
  const windows = {
    hasWindows: true,
    restoreFileViews: async () => void done.push('restored'),
    openSavedFileView: async (type: { type: string }, path: string) => void done.push(`${type.type} ${path.slice(folder.length + 1)}`),
    openNewFileView: async (type: string, _: unknown, options: unknown) => void done.push(`new ${type} ${JSON.stringify(options)}`),
  };
  const boot = () => manager.setBooted(windows as never);
  return { manager, done, boot, windows, secondStart: (...argv: string[]) => secondStart(['kelvo', ...argv], join(folder, 'cases')) };
}
const turn = () => new Promise((next) => setTimeout(next, 5));

test('what is asked for during the start opens after it, in order, behind what was unsaved', async () => {
  const { boot, done, secondStart } = await start(join(folder, 'b.kvr'), join(folder, 'a.kv'));
  secondStart('kelvo://prosecution?a=1&a=2');
  secondStart('d.kvx'); // relative to where it was typed
  expect(done).toEqual([]);
  expect(await boot()).toBe(true);
  expect(done).toEqual(['restored', 'us-prosecution b.kvr', 'review cases/d.kvx', 'new us-prosecution {"launchParams":{"a":"2"}}']);
});

test('a later start opens its document, or brings the program to the front', async () => {
  const { boot, done, secondStart } = await start();
  expect(await boot()).toBe(false);
  for (const args of [[], ['../a.kv'], ['../c.KV'], ['kelvo://settings'], ['--flag'], ['missing.kv']]) {
    secondStart(...args);
    await turn();
  }
  expect(done).toEqual(['restored', 'to front', 'drafting a.kv', 'to front', 'drafting cases/missing.kv']);
});

test('the landing window opens when nothing that was asked for did', async () => {
  const { boot, windows } = await start(join(folder, 'a.kv'));
  windows.hasWindows = false;
  expect(await boot()).toBe(false);
});

test('what a launch address carries stays out of the log', async () => {
  const { boot, secondStart } = await start('kelvo://drafting?token=secret');
  secondStart('kelvo://drafting?token=secret');
  await boot();
  expect(lines.join('\n')).toContain('kelvo://drafting?token');
  expect(lines.join('\n')).not.toContain('secret');
});
